// The sweep adds up the pieces of a row, from left to right, to the coverage of each pixel.
//
// Between pixels with pieces the coverage follows from the winding alone. A pixel with one piece is
// simple too. Where several outlines meet in a pixel, their places on its border are visited in the
// order of their keys: the winding there tells which areas are inside, and the stretches of border
// that two pieces share tell how far they overlap.
#pragma once

#include "rxapi11/ssc/run.h"
#include "rxapi11/ssc/tracer.h"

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

struct ssc_sweep_work {
    // The row's pieces by column: the first of each, -1 for none, and a bit for each column that
    // has any. Both are empty between rows.
    pool_vector<int32_t> columns;
    pool_vector<uint64_t> filled;

    // One pixel with several pieces.
    pool_vector<ssc_open_piece> pieces;
    pool_vector<ssc_cell> cells;          // by key
    pool_vector<ssc_open_piece*> open[2]; // pieces that wait for their partner, by direction
};

// Answers the coverage of a row's painted columns, zeros left out, and gives the row's pieces back
// to the tracer. With the winding rule coverage exceeds 1 where windings add up; it is cut at
// `most`. The runs lie in `room`, which grows to one more than there are columns.
ssc_runs ssc_sweep_row(ssc_tracer& tracer, int32_t row, bool odd_even, float most,
                       ssc_sweep_work& work, pool_vector<ssc_run>& room);
