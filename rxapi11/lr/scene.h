// What active objects share while a page is rendered.
#pragma once

#include "rxapi11/compositor/page.h"
#include "rxapi11/ssc/clip.h"

#include <vector>

struct lr_scene {
    Core& core;
    const pri_device& device;
    swdil_page& page;

    int32_t row = 0;                 // the scanline; above the page it is negative
    ssc_clip_stack_ptr clip_stack;   // none when the page has no clips
    std::vector<ssc_clip_ptr> clips; // by their numbers, while they are active
    lr_object eraser;                // clears any part of the current layer
    lr_object masked;                // paints a flat colour through a mask

    // Makes the columns from `begin` up to `end` transparent.
    bool clear(int32_t begin, int32_t end);
    // Does it where the runs of a row leave the columns uncovered.
    bool clear_gaps(int32_t begin, int32_t end, ssc_runs runs);
};
