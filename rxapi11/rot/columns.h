// Where the samples of a row lie in an upright picture: at the same columns on each row, so they
// are found only once.
#pragma once

#include "rxapi11/rot/footprint.h"
#include "rxapi11/rot/pixels.h"
#include "rxapi11/sqm/pool.h"

#include <limits>

struct rot_columns {
    double start = std::numeric_limits<double>::quiet_NaN(); // of the first sample
    int32_t count = 0;                                       // samples
    int32_t first = 0;                                       // column of the first sample's pixel
    pool_vector<int32_t> offsets;                            // of the others from it
    pool_vector<rot_cluster> clusters; // unless some samples lie too far apart
    pool_vector<rot_weight> weights;   // of each pixel's right neighbour, for smooth samples
    pool_vector<double> places;        // where the samples lie, and where the next one would

    // The columns that so many samples touch.
    rot_range touched(int32_t samples) const;
};

// At least `count` samples from `x` on, in equal steps: nearest pixels, or smooth samples.
void rot_find_columns(rot_columns& columns, double x, double step, int32_t count);
// The same, with their clusters.
void rot_find_clusters(rot_columns& columns, double x, double step, int32_t count);
void rot_find_neighbours(rot_columns& columns, double x, double step, int32_t count);
