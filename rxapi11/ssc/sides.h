// The walker behind sampled paths: follows every outline down the page and tells where it crosses
// the lines of samples.
//
// An outline is cut into chains that run down or up without turning. A chain's sides stand in one
// array and name their successor, so that a line of samples costs one addition a side.
#pragma once

#include "rxapi11/ssc/crossing.h"

// One straight piece of an outline, from its upper to its lower end.
struct ssc_side {
    rip_point top;
    rip_point bottom;
    int32_t end;  // the first line of samples below it
    int32_t next; // the side that goes on from its lower end in the same direction, or -1
};

// The part of an outline between two turns, before the walk reaches it.
struct ssc_chain {
    int32_t first; // line of samples
    int32_t side;
    int32_t direction; // 1 when the outline runs down here, -1 when it runs up
};

struct ssc_active_side {
    double x;    // on the current line of samples
    double step; // from one line to the next
    int32_t end;
    int32_t side;
    int32_t direction;
};

class ssc_sides {
public:
    // `samples` lines a row; the walk begins with `start_row`.
    ssc_sides(int32_t samples, int32_t start_row)
        : samples(samples), line(int64_t(samples) * start_row) {}

    // Adds a closed outline, whose points are finite. `sort_new` must follow before the next walk.
    void add(std::span<const rip_point> outline);
    void sort_new();
    // Writes the crossings of the next line of samples, each with its direction.
    void walk(ssc_span_list& crossings);

private:
    int32_t sample_line(float y) const { return ssc_floor(double(samples) * y + 0.5); }
    bool start_side(ssc_active_side& active) const;
    void activate();
    void advance();
    void sort_active(size_t added);

    int32_t samples;
    int64_t line; // of samples, counted from the top of row 0
    pool_vector<ssc_side> sides;
    pool_vector<ssc_chain> waiting; // sorted by their first line, the next one last
    size_t sorted = 0;
    pool_vector<ssc_active_side> active; // sorted by x
};
