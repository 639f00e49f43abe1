// Arithmetic on runs of 32-bit pixels: three colour channels and the opacity, a byte each.
//
// Each function treats all four channels alike and then sets the bits of `opaque`, which is how
// pictures without opacity get theirs. Runs are worked on in groups of `rot_group` pixels: outputs
// have room for whole groups, and inputs can be read up to the end of their last one.
#pragma once

#include "rxapi11/ira/pixels.h"

inline constexpr uint32_t rot_grey = img_grey;
inline constexpr int32_t rot_group = 8;

constexpr int32_t rot_whole_groups(int32_t count) {
    return (count + rot_group - 1) / rot_group * rot_group;
}

// Pixels are found first and then fetched together, a block at a time: memory answers many requests
// at once.
inline constexpr int32_t rot_block = 64;

// How far a blend goes from one pixel to the next, twice in a word. There are 64 steps, from 1/255
// to 253/255.
using rot_weight = uint32_t;
inline rot_weight rot_weight_of(int32_t step) {
    return uint32_t(4 * step + 1) * 0x00010001;
}

// The average of four pixels each.
struct rot_quads {
    const uint32_t* samples[4][rot_block];
};
void rot_average(const rot_quads& quads, uint32_t* output, int32_t count, uint32_t opaque);
// The same where two come from each of two rows.
void rot_average_rows(const uint32_t* upper, const int32_t* upper_offsets, const uint32_t* lower,
                      const int32_t* lower_offsets, uint32_t* output, int32_t count,
                      uint32_t opaque);

// The samples of a row for a group of the output. They lie so close together that each group of
// pixels that is read holds four of them.
struct rot_cluster {
    int32_t offsets[4]; // of these groups
    // Which pixels the samples are: of the first and the third group, of the second and the fourth.
    uint32_t picks[2][rot_group];
};
// A row of the picture, and the one that the next row of the page needs in its place: it is called
// for early, since memory takes longer to answer than a group takes to average.
struct rot_clustered_row {
    const uint32_t* pixels;
    const uint32_t* next;
    const rot_cluster* clusters;
};
// As rot_average_rows.
void rot_average_clusters(const rot_clustered_row& upper, const rot_clustered_row& lower,
                          uint32_t* output, int32_t count, uint32_t opaque);
// Whether this machine picks pixels out of a group at once, which is what makes clusters pay.
bool rot_clusters_pay();

// Blends of four pixels each, which are two above two: first downwards, then to the right.
struct rot_cells {
    const uint32_t* upper[rot_block]; // the left one of two neighbours
    const uint32_t* lower[rot_block];
    rot_weight down[rot_block];
    rot_weight right[rot_block];
};
void rot_blend_cells(const rot_cells& cells, uint32_t* output, int32_t count, uint32_t opaque);
// The two steps apart, for cells that lie side by side.
void rot_blend_down(const uint32_t* upper, const uint32_t* lower, rot_weight weight,
                    uint32_t* output, int32_t count);
void rot_blend_right(const uint32_t* row, const int32_t* offsets, const rot_weight* weights,
                     uint32_t* output, int32_t count, uint32_t opaque);

// The pixels at these offsets as they are.
void rot_pick(const uint32_t* row, const int32_t* offsets, uint32_t* output, int32_t count,
              uint32_t opaque);

// Multiplies the colours by the opacity, and divides them by it again.
void rot_premultiply(uint32_t* pixels, int32_t count);
void rot_unpremultiply(uint32_t* pixels, int32_t count);
