#include "rxapi11/compositor/convolver.h"

#include "platform/base/wide.h"

#include <algorithm>
#include <cmath>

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

void swdil_convolver::find_factors() {
    // The weight that gives the factors away. An unsharp mask's centre stands out of its blur, so
    // it is not taken from the middle.
    const double* greatest = nullptr;
    for (int32_t r = 0; r < rows; ++r)
        for (int32_t c = 0; c < columns; ++c)
            if ((rows == 1 || 2 * r + 1 != rows) && (columns == 1 || 2 * c + 1 != columns)) {
                const double* weight = kernel + r * columns + c;
                if (!greatest || std::fabs(*weight) > std::fabs(*greatest))
                    greatest = weight;
            }
    if (!greatest || !(std::fabs(*greatest) > 0)) {
        rest.assign(kernel, kernel + rows * columns);
        return;
    }

    const auto place = int32_t(greatest - kernel);
    const double* row = kernel + place / columns * columns;
    across.assign(row, row + columns);
    int32_t weights = 0, others = 0;
    for (int32_t r = 0; r < rows; ++r) {
        down.push_back(kernel[r * columns + place % columns] / *greatest);
        for (int32_t c = 0; c < columns; ++c) {
            const double weight = kernel[r * columns + c];
            const double other = weight - down.back() * across[size_t(c)];
            rest.push_back(std::fabs(other) < 1e-12 ? 0 : other);
            weights += weight != 0;
            others += rest.back() != 0;
        }
    }
    if (others == 0) {
        rest.clear();
    } else if (others > weights / 2) {
        down.clear();
        across.clear();
        rest.assign(kernel, kernel + rows * columns);
    }
}

// Lists what is weighed: `at(i)` are the numbers for factor i. One that stands alone is added to
// itself and weighed by half. The list is filled up to a multiple of four with what weighs nothing.
template <typename Sample, typename At>
static void list_pairs(pool_vector<swdil_pair<Sample>>& pairs, const double* factors, int32_t count,
                       bool mirrored, const At& at) {
    pairs.clear();
    for (int32_t i = 0; i < (mirrored ? (count + 1) / 2 : count); ++i) {
        const int32_t other = mirrored ? count - 1 - i : i;
        if (factors[i] != 0)
            pairs.push_back({at(i), at(other), i == other ? factors[i] / 2 : factors[i]});
    }
    while (pairs.size() % 4)
        pairs.push_back({at(0), at(0), 0});
}

// Adds four pairs at once: the sums are then loaded and stored less often.
template <typename Sum, typename Sample>
[[gnu::always_inline]] static inline void add_four(double* __restrict sums,
                                                   const swdil_pair<Sample>* pairs, int32_t width) {
    const auto [a, b, factor0] = pairs[0];
    const auto [c, d, factor1] = pairs[1];
    const auto [e, f, factor2] = pairs[2];
    const auto [g, h, factor3] = pairs[3];
    for (int32_t i = 0; i < width; ++i)
        sums[i] +=
            factor0 * double(Sum(a[i]) + Sum(b[i])) + factor1 * double(Sum(c[i]) + Sum(d[i])) +
            factor2 * double(Sum(e[i]) + Sum(f[i])) + factor3 * double(Sum(g[i]) + Sum(h[i]));
}

PLATFORM_WIDE static void add_pairs(double* sums, std::span<const swdil_pair<uint8_t>> pairs,
                                    int32_t width) {
    for (size_t i = 0; i < pairs.size(); i += 4)
        add_four<int32_t>(sums, &pairs[i], width);
}
PLATFORM_WIDE static void add_pairs(double* sums, std::span<const swdil_pair<uint16_t>> pairs,
                                    int32_t width) {
    for (size_t i = 0; i < pairs.size(); i += 4)
        add_four<int32_t>(sums, &pairs[i], width);
}
PLATFORM_WIDE static void add_pairs(double* sums, std::span<const swdil_pair<double>> pairs,
                                    int32_t width) {
    for (size_t i = 0; i < pairs.size(); i += 4)
        add_four<double>(sums, &pairs[i], width);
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
    totals.assign(size_t(width), bias);
    if (begin >= end)
        return totals;

    // Only pixels that see something are computed.
    const int32_t first = std::max(begin - columns + 1, 0);
    const int32_t count = std::min(end, width) - first;
    double* sums = &totals[size_t(first)];
    if (!across.empty()) {
        column_sums.assign(size_t(under_kernel), 0);
        list_pairs(row_pairs, down.data(), rows, symmetry & 1, [&](int32_t r) {
            return captured[size_t(r)]->planes.at(first_column + begin)[plane];
        });
        add_pairs(&column_sums[size_t(begin)], row_pairs, end - begin);
        list_pairs(sum_pairs, across.data(), columns, symmetry & 2,
                   [&](int32_t c) { return &column_sums[size_t(first + c)]; });
        add_pairs(sums, sum_pairs, count);
    }
    if (rest.empty())
        return totals;
    samples.assign(size_t(under_kernel), 0);
    for (int32_t row = 0; row < (symmetry & 1 ? (rows + 1) / 2 : rows); ++row) {
        list_pairs(sample_pairs, &rest[size_t(row * columns)], columns, symmetry & 2,
                   [&](int32_t c) { return &samples[size_t(first + c)]; });
        if (sample_pairs.empty())
            continue;
        sum_row(captured, plane, row);
        add_pairs(sums, sample_pairs, count);
    }
    return totals;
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
