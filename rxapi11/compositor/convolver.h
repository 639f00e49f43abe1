// Weighted sums of the captured pixels under a kernel.
//
// Most blurs weigh by a column of factors times a row of factors. They are summed down the columns
// first and then along the row, so that 61 by 61 pixels cost two sums of 61. Where only some
// weights differ from such products, like the centre of an unsharp mask, the difference is added
// one by one. Kernels that are their own mirror image add the pixels that they weigh alike before
// they multiply.
#pragma once

#include "rxapi11/compositor/capture.h"

// 3 for a kernel that is its own mirror image both ways, 2 left to right only, 1 top to bottom
// only, 0 neither.
int swdil_kernel_symmetry(const sur_filter& filter);

// Sums in another order differ by less than this. Without such noise halves stay halves, and are
// rounded alike however they were summed.
inline double swdil_without_noise(double sum) {
    constexpr double coarse = 0x1.8p28; // numbers of this size are 2^-24 apart
    return (sum + coarse) - coarse;
}

// Two rows of numbers that are weighed alike.
template <typename Sample>
struct swdil_pair {
    const Sample* first;
    const Sample* second;
    double factor;
};

class swdil_convolver {
public:
    using Rows = std::span<const swdil_capture_ring::Row* const>;

    // For one of the filter's kernels; the filter must outlive this.
    explicit swdil_convolver(const sur_filter& filter, int32_t kernel = 0);

    // The sums for `width` pixels from column x on, each beginning with `bias`. `rows` are those
    // under the kernel from top to bottom; beyond them there is nothing. Valid until the next call.
    std::span<const double> sum(Rows rows, size_t plane, int32_t x, int32_t width, double bias);

private:
    void find_factors();
    void sum_row(Rows rows, size_t plane, int32_t row);

    const double* const kernel;
    const int32_t rows;
    const int32_t columns;
    const int symmetry;
    pool_vector<double> down, across; // factors of the rows and columns; empty when there are none
    pool_vector<double> rest;         // what they lack to the kernel; empty when it is nothing

    // What is summed now: the columns that hold anything, counted from the first under the kernel.
    int32_t first_column = 0;
    int32_t begin = 0;
    int32_t end = 0;

    pool_vector<double> totals;
    pool_vector<double> column_sums;
    pool_vector<uint16_t> samples;
    pool_vector<swdil_pair<uint8_t>> row_pairs;
    pool_vector<swdil_pair<uint16_t>> sample_pairs;
    pool_vector<swdil_pair<double>> sum_pairs;
};
