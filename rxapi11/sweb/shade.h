// Smooth shades: rows of pixels from the triangles of a mesh.
//
// The values at a triangle's left edge are known for the current row, as well as how they change
// from pixel to pixel and from row to row. All three are whole numbers of 1/128 of a byte's step,
// so a row costs one addition a pixel and channel.
#pragma once

#include "rxapi11/ira/buffer.h"

#include <array>

// Three colour channels and the opacity; sums wrap.
using sweb_values = std::array<int16_t, 4>;

struct sweb_edge {
    double x = 0; // on the current row
    double step = 0;
};

// A triangle that touches the current row. It has an upper and a lower section, which share one of
// the two long edges; `next_edge` replaces the other one when the upper section ends.
struct sweb_triangle {
    int32_t section_end = 0; // last row of the section
    int32_t last_row = 0;
    sweb_edge left;
    sweb_edge right;
    sweb_edge next_edge; // on the row after the section's end
    bool left_changes = false;

    sweb_values values{}; // at the left edge
    sweb_values row_increments{};
    sweb_values next_values{};
    sweb_values next_row_increments{};
    sweb_values pixel_increments{};
};

struct sweb_shade {
    pool_vector<sweb_triangle> triangles; // the newest last; it is drawn first
    int32_t row = 0;                      // the caller counts it up after each call
    int32_t width = 0;                    // pixels of a row
};

// Each draws the current row, moves the triangles on to the next one and drops those that end.
// Pixels that no triangle covers are transparent black.
img_buffer sweb_row_colour(sweb_shade& shade); // opacity 0 throughout
img_buffer sweb_row_opacity(sweb_shade& shade);
img_buffer sweb_row_colour_opacity(sweb_shade& shade);
