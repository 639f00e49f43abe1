// How much each sample of a pixel counts.
#pragma once

#include "rxapi11/sqm/pool.h"

#include <cstdint>

// Whole numbers, one grid row after the other, so that sums of them are exact.
struct rot_kernel {
    pool_vector<double> weights;
    double sum = 0;
    bool unit = true; // all weights are 1
};

// Filters: 0 box, 1 triangular, 2 gaussian, 3 gaussian_2; others count as box.
inline constexpr int32_t rot_filter_count = 4;
rot_kernel rot_kernel_new(int32_t filter, int32_t columns, int32_t rows);
