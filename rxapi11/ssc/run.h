// What scan conversion hands to the renderer: the runs of pixels that a shape covers on one row.
#pragma once

#include "rxapi11/general/path.h"

#include <cstdint>

// Runs of a row go from left to right and do not overlap. Smooth shapes tell how much of each pixel
// is covered (above 0, up to 1), others their winding level (1 for rectangles).
struct ssc_run {
    int32_t x;
    int32_t count;
    union {
        float coverage;
        int32_t level;
    };
};

// The outlines of a shape in the order in which rows meet them, each with its first row.
struct ssc_sorted_edge {
    Ref<const rip_edge> edge;
    int32_t first_row;
};
using ssc_edge_table = pool_vector<ssc_sorted_edge>;
