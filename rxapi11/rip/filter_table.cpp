// Kernels that are given as tables.
#include "rxapi11/rip/filter.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double tolerance = 1e-6; // positions that are closer count as equal

// A place between two entries of a side: `part` of the way from the first to the second.
struct Place {
    size_t first, second;
    double part;
};

double interpolated(std::span<const double> weights, size_t columns, const Place& x,
                    const Place& y) {
    const auto along_x = [&](size_t row) {
        const double first = weights[row * columns + x.first];
        return x.part == 0 ? first : first + x.part * (weights[row * columns + x.second] - first);
    };
    const double first = along_x(y.first);
    return y.part == 0 ? first : first + y.part * (along_x(y.second) - first);
}

Place place_in_even(size_t count, double radius, double at) {
    if (count == 1)
        return {0, 0, 0};
    const double spacing = 2 * radius / double(count - 1);
    const double place = (std::clamp(at, -radius, radius) + radius) / spacing;
    const size_t first = std::min(size_t(place), count - 1);
    return first + 1 == count ? Place{first, first, 0}
                              : Place{first, first + 1, place - double(first)};
}

Place place_among(std::span<const double> positions, double at) {
    const auto begin = positions.begin(), end = positions.end();
    auto low = std::lower_bound(begin, end, at - tolerance);
    auto high = std::upper_bound(low, end, at + tolerance);
    if (low != high) {
        // The border itself only counts where nothing else lies on it. Of three equal positions the
        // one in the middle holds there, the others at its sides.
        low += low == begin && high - low > 1;
        high -= high == end && high - low > 1;
        const size_t index = size_t((low - begin) + (high - begin) - 1) / 2;
        return {index, index, 0};
    }
    if (low == begin || low == end) {
        const size_t index = low == begin ? 0 : positions.size() - 1;
        return {index, index, 0};
    }
    const size_t second = size_t(low - begin);
    return {second - 1, second, (at - low[-1]) / (low[0] - low[-1])};
}

} // namespace

rip_node_ref rip_convolve_regular_table(Core& core, rip_node_ref input, size_t count,
                                        std::span<const double> weights,
                                        const rip_kernel_size& size,
                                        const rip_filter_scope& scope) {
    if (!rip_can_filter(core, *input, scope, 1301207))
        return nullptr;
    const auto look_up = [&](double x, double y, double& weight) {
        weight = interpolated(weights, count, place_in_even(count, size.radius, x),
                              place_in_even(count, size.radius, y));
        return true;
    };
    return rip_convolve_func(core, std::move(input), look_up, size, scope);
}

rip_positions rip_frame_positions(std::span<const double> positions, double radius,
                                  std::vector<double>& framed) {
    framed.assign(1, -radius);
    int equal = 1;
    for (double position : positions) {
        const double before = framed.back();
        if (!(position >= before - tolerance))
            return rip_positions::falling;
        equal = position < before + tolerance ? equal + 1 : 1;
        if (equal > 3)
            return rip_positions::too_often_equal;
        framed.push_back(position);
    }
    if (!(radius >= framed.back() - tolerance))
        return rip_positions::falling;
    framed.push_back(radius);
    return rip_positions::good;
}

rip_node_ref rip_convolve_general_table(Core& core, rip_node_ref input,
                                        const rip_kernel_table& table, const rip_kernel_size& size,
                                        const rip_filter_scope& scope) {
    if (!rip_can_filter(core, *input, scope, 1301208))
        return nullptr;
    const size_t columns = table.x.size(), rows = table.y.size();
    std::vector<double> framed(columns * rows);
    for (size_t row = 1; row + 1 < rows; row++)
        std::copy_n(table.weights.begin() + ptrdiff_t((row - 1) * (columns - 2)), columns - 2,
                    framed.begin() + ptrdiff_t(row * columns + 1));
    const auto look_up = [&](double x, double y, double& weight) {
        weight = interpolated(framed, columns, place_among(table.x, x), place_among(table.y, y));
        return true;
    };
    return rip_convolve_func(core, std::move(input), look_up, size, scope);
}
