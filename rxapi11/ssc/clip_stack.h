// The levels of the clip stack, as scanners see them.
#pragma once

#include "rxapi11/ssc/clip.h"
#include "rxapi11/ssc/crossing.h"

struct ssc_clip_level {
    pool_vector<ssc_clip_list> lists; // one for each line of samples
    bool inside = true;               // lets through left of a list's first position
};

// Levels stay allocated after they were popped, so that steady rows allocate nothing.
struct ssc_clip_stack : PoolObject {
    explicit ssc_clip_stack(size_t samples) : samples(samples), levels(1) {
        levels[0].lists.resize(samples);
    }

    const ssc_clip_level& top_level() const { return levels[top]; }

    size_t samples;
    pool_vector<ssc_clip_level> levels;
    size_t top = 0;
};

// What both lists let through. `clip` is a clip's row, of which only the positions count.
void ssc_clip_list_intersect(const ssc_clip_list& below, bool below_inside,
                             const ssc_span_list& clip, bool clip_inside, ssc_clip_list& both);
