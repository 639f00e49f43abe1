#include "rxapi11/compositor/convolver.h"

#include "rxapi11/general/wide.h"

#include <algorithm>
#include <cmath>

static constexpr int32_t block = 16; // pixels whose sums are kept in registers

int swdil_kernel_symmetry(const sur_filter& filter) {
    const int32_t rows = filter.rows;
    const int32_t columns = filter.columns;
    const auto differ = [&](int32_t row, int32_t column, int32_t other_row, int32_t other_column) {
        return !(std::fabs(filter.coefficients[size_t(row * columns + column)] -
                           filter.coefficients[size_t(other_row * columns + other_column)]) <=
                 1e-7);
    };
    bool left_right = true;
    bool top_bottom = true;
    for (int32_t row = 0; row < rows; ++row)
        for (int32_t column = 0; column < columns; ++column) {
            left_right &= !differ(row, column, row, columns - 1 - column);
            top_bottom &= !differ(row, column, rows - 1 - row, column);
        }
    return (left_right ? 2 : 0) + (top_bottom ? 1 : 0);
}

swdil_convolver::swdil_convolver(const sur_filter& filter, int32_t index)
    : kernel(filter.coefficients.data() + int64_t(index) * filter.rows * filter.columns),
      rows(filter.rows), columns(filter.columns),
      symmetry(filter.kernels == 1 ? swdil_kernel_symmetry(filter) : 0) {
    find_factors();
}

// When there are factors, every row is a multiple of the one with the greatest weight.
void swdil_convolver::find_factors() {
    const int32_t count = rows * columns;
    const auto smaller = [](double a, double b) { return std::fabs(a) < std::fabs(b); };
    const auto greatest = int32_t(std::max_element(kernel, kernel + count, smaller) - kernel);
    if (!(std::fabs(kernel[greatest]) > 0))
        return;
    const double* row = kernel + greatest / columns * columns;
    double error = 0;
    for (int32_t r = 0; r < rows; ++r) {
        const double factor = kernel[r * columns + greatest % columns] / kernel[greatest];
        down.push_back(factor);
        for (int32_t c = 0; c < columns; ++c)
            error += std::fabs(kernel[r * columns + c] - factor * row[c]);
    }
    if (error < 1e-10)
        across.assign(row, row + columns);
    else
        down.clear();
}

// Lists what is weighed: `at(i)` are the numbers for factor i. One that stands alone is added to
// itself and weighed by half.
template <typename Sample, typename At>
static void list_pairs(pool_vector<swdil_pair<Sample>>& pairs, const double* factors, int32_t count,
                       bool mirrored, const At& at) {
    pairs.clear();
    for (int32_t i = 0; i < (mirrored ? (count + 1) / 2 : count); ++i) {
        const int32_t other = mirrored ? count - 1 - i : i;
        if (factors[i] != 0)
            pairs.push_back({at(i), at(other), i == other ? factors[i] / 2 : factors[i]});
    }
}

template <typename Sum, typename Sample>
[[gnu::always_inline]] static inline void
add_pairs_as(double* __restrict sums, const pool_vector<swdil_pair<Sample>>& pairs, int32_t width) {
    for (int32_t i = 0; i < width; i += block) {
        double kept[block];
        for (int32_t k = 0; k < block; ++k)
            kept[k] = sums[i + k];
        for (const swdil_pair<Sample>& pair : pairs) {
            const Sample* first = pair.first + i;
            const Sample* second = pair.second + i;
            for (int32_t k = 0; k < block; ++k)
                kept[k] += pair.factor * double(Sum(first[k]) + Sum(second[k]));
        }
        for (int32_t k = 0; k < block; ++k)
            sums[i + k] = kept[k];
    }
}

// These write whole blocks: a few sums after `width` change too.
GEN_WIDE static void add_pairs(double* sums, const pool_vector<swdil_pair<uint8_t>>& pairs,
                               int32_t width) {
    add_pairs_as<int32_t>(sums, pairs, width);
}
GEN_WIDE static void add_pairs(double* sums, const pool_vector<swdil_pair<uint16_t>>& pairs,
                               int32_t width) {
    add_pairs_as<int32_t>(sums, pairs, width);
}
GEN_WIDE static void add_pairs(double* sums, const pool_vector<swdil_pair<double>>& pairs,
                               int32_t width) {
    add_pairs_as<double>(sums, pairs, width);
}

std::span<const double> swdil_convolver::sum(Rows captured, size_t plane, int32_t x, int32_t width,
                                             double bias) {
    first_column = x - (columns - 1) / 2;
    const int32_t under_kernel = width + columns - 1;
    begin = under_kernel;
    end = 0;
    for (const auto* row : captured) {
        const auto& filled = row->filled[plane];
        if (filled.begin < filled.end) {
            begin = std::min(begin, filled.begin - first_column);
            end = std::max(end, filled.end - first_column);
        }
    }
    begin = std::max(begin, 0);
    end = std::min(end, under_kernel);
    totals.assign(size_t(width + block), bias);
    if (begin >= end)
        return {totals.data(), size_t(width)};

    // Only pixels near something are computed. The sums after them come out as the bias, because
    // there is nothing under their kernels.
    const int32_t first = std::max(begin - columns + 1, 0);
    const int32_t count = std::min(end, width) - first;
    const size_t room = size_t(under_kernel + 2 * block);
    if (!across.empty()) {
        column_sums.assign(room, 0);
        sum_columns(captured, plane);
        list_pairs(sum_pairs, across.data(), columns, symmetry & 2,
                   [&](int32_t c) { return &column_sums[size_t(first + c)]; });
        add_pairs(&totals[size_t(first)], sum_pairs, count);
        return {totals.data(), size_t(width)};
    }
    samples.assign(room, 0);
    for (int32_t row = 0; row < (symmetry & 1 ? (rows + 1) / 2 : rows); ++row) {
        sum_row(captured, plane, row);
        list_pairs(sample_pairs, kernel + row * columns, columns, symmetry & 2,
                   [&](int32_t c) { return &samples[size_t(first + c)]; });
        add_pairs(&totals[size_t(first)], sample_pairs, count);
    }
    return {totals.data(), size_t(width)};
}

void swdil_convolver::sum_columns(Rows captured, size_t plane) {
    list_pairs(row_pairs, down.data(), rows, symmetry & 1, [&](int32_t r) {
        return captured[size_t(r)]->planes.at(first_column + begin)[plane];
    });
    add_pairs(&column_sums[size_t(begin)], row_pairs, end - begin);
    std::fill_n(&column_sums[size_t(end)], block, 0);
}

// The pixels under one row of the kernel, or those under two that are alike.
void swdil_convolver::sum_row(Rows captured, size_t plane, int32_t row) {
    const int32_t other = symmetry & 1 ? rows - 1 - row : row;
    const uint8_t* first = captured[size_t(row)]->planes.at(first_column + begin)[plane];
    const uint8_t* second = captured[size_t(other)]->planes.at(first_column + begin)[plane];
    uint16_t* sums = &samples[size_t(begin)];
    for (int32_t i = 0; i < end - begin; ++i)
        sums[i] = uint16_t(first[i] + (row == other ? 0 : second[i]));
}
