// The sweep adds up the pieces of a row, from left to right, to the coverage of each pixel.
//
// Between pixels with pieces the coverage follows from the winding alone. A pixel with one piece is
// simple too. Where several outlines meet in a pixel, their places on its border are visited in the
// order of their keys: the winding there tells which areas are inside, and the stretches of border
// that two pieces share tell how far they overlap.
#pragma once

#include "rxapi11/ssc/run.h"
#include "rxapi11/ssc/tracer.h"

struct ssc_mask;

// A piece while its pixel is worked out.
struct ssc_open_piece {
    double area;
    uint32_t mask;
    bool met_outside; // its first place on the border lies outside the shape
    bool used;
};
struct ssc_cell {
    double key;
    ssc_open_piece* piece;
    int32_t direction; // 1 where the outline enters the pixel, -1 where it leaves
};

// The pixels of a row that have pieces, from the first painted column on. Both are empty between
// two rows.
struct ssc_touched_columns {
    pool_vector<uint64_t> bits;
    pool_vector<int32_t> first; // piece, or -1
};

struct ssc_sweep_work {
    // The rows that were swept, one after the other. Before its runs each has a run without
    // coverage that counts them.
    pool_vector<ssc_run> rows;
    size_t used = 0; // of that room

    ssc_touched_columns columns;

    // Room for the pieces of a pixel.
    pool_vector<ssc_open_piece> pieces;
    pool_vector<ssc_cell> cells;          // by key
    pool_vector<ssc_open_piece*> open[2]; // pieces that wait for their partner, by direction
};

// Adds the coverage of the painted columns to work.rows, zeros left out, from `row` on until
// `end_row` or until `enough` of that room is used, and answers the row after the last. With the
// winding rule coverage exceeds 1 where windings add up; it is cut at `most`.
int32_t ssc_sweep_rows(const ssc_tracer& tracer, int32_t row, int32_t end_row, size_t enough,
                       bool odd_even, float most, ssc_sweep_work& work);

// Writes the same as the rows of a mask, which holds zeros, from `row` to the last painted one.
void ssc_sweep_mask(const ssc_tracer& tracer, int32_t row, bool odd_even, ssc_sweep_work& work,
                    ssc_mask& mask);
