// What the loops share that fill the rows of one picture.
//
// `cur_point` is the place of the first sample of pixel `cur_x`. A loop writes pixels from there on
// and moves both along. Loops may write up to a whole group of pixels past their end.
#pragma once

#include "rxapi11/rot/columns.h"
#include "rxapi11/rot/kernel.h"
#include "rxapi11/rot/mapping.h"
#include "rxapi11/rot/rows.h"

struct rot_scan;

// Fills pixels whose samples and their neighbours all lie inside the picture.
using rot_interior_loop = void (*)(rot_scan& scan, uint32_t* output, int32_t count);

// Fills pixels at the border: neighbours outside count as the ones at the border. Ends before the
// first pixel that has a sample outside and answers how many it filled. The leading loop also ends
// after the first pixel that lacked no neighbour, and tells it with `reached`.
int32_t rot_edge_loop(rot_scan& scan, uint32_t* output, int32_t count);
int32_t rot_lead_loop(rot_scan& scan, uint32_t* output, int32_t count, bool& reached);

struct rot_loop {
    const char* name;
    rot_interior_loop fill;
};

struct rot_scan : PoolObject {
    rot_mapping mapping;
    pixel_box band{};  // of the page
    int32_t width = 0; // of the picture
    int32_t height = 0;
    rot_kernel kernel;
    rot_rows rows;
    int32_t chunk_rows = 0; // rows of the page that share what is read of the picture

    uint32_t opaque = 0;        // bits that pictures without opacity get
    bool unpremultiply = false; // the loops work on colours multiplied by the opacity
    const rot_loop* interior = nullptr;
    rot_point down{}; // from a row of samples to the next, in the interior loop

    int32_t cur_row = 0;
    int32_t cur_x = 0;
    rot_point cur_point{};
    rot_point row_start{}; // the first and the last sample of the band's current row
    rot_point row_end{};
    int32_t chunk_end = 0;

    // Up to where the samples of the current row and their neighbours lie inside the picture.
    bool has_limits = false;
    int32_t safe_end_x = 0;

    rot_columns columns[2]; // of the upper and the lower row of samples in an upright picture
    pool_vector<uint32_t> blended;
    pool_vector<uint32_t> output;

    bool holds(const rot_point& sample) const {
        return sample.x >= 0 && sample.y >= 0 && sample.x < width && sample.y < height;
    }
};

// Makes the scan ready for the first row of its band, once mapping, band and sizes are set.
void rot_start_scan(rot_scan& scan);
// Goes down to a row of the page. False when it misses the picture.
bool rot_go_to_row(rot_scan& scan, int32_t row);

// Pixels of one row, valid until the next call for the same picture.
struct rot_span {
    const uint32_t* pixels = nullptr;
    int32_t x = 0;
    int32_t count = 0; // 0 when the picture does not cover any
};
// The pixels that the picture covers first among the `count` pixels from `x` on.
rot_span rot_produce_row(rot_scan& scan, int32_t x, int32_t count);
rot_span rot_grey_span(rot_scan& scan, int32_t x, int32_t count);

// Sets the interior loop that suits the mapping best.
void rot_pick_loops(rot_scan& scan);

// The interior loops, by how they sample.
void rot_fill_weighted(rot_scan& scan, uint32_t* output, int32_t count);
void rot_fill_single(rot_scan& scan, uint32_t* output, int32_t count);
void rot_fill_single_row(rot_scan& scan, uint32_t* output, int32_t count);
void rot_fill_box2(rot_scan& scan, uint32_t* output, int32_t count);
void rot_fill_box2_row(rot_scan& scan, uint32_t* output, int32_t count);
void rot_fill_bilinear_weighted(rot_scan& scan, uint32_t* output, int32_t count);
void rot_fill_bilinear_box(rot_scan& scan, uint32_t* output, int32_t count);
void rot_fill_bilinear(rot_scan& scan, uint32_t* output, int32_t count);
void rot_fill_bilinear_row(rot_scan& scan, uint32_t* output, int32_t count);
