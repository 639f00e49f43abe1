#include "rxapi11/rot/kernel.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

struct Filter {
    double (*value)(double x, double y, double radius);
    double radius;
};

constexpr Filter filters[] = {
    {[](double, double, double) { return 1.0; }, 0.5},
    {[](double x, double y, double r) {
         return std::max(0.0, 1 - std::sqrt(x * x + y * y) / std::sqrt(r * r + r * r));
     },
     1.0},
    {[](double x, double y, double) { return std::exp2(-2 * (x * x + y * y)); }, 1.4142},
    {[](double x, double y, double) { return std::exp2(-4 * (x * x + y * y)); }, 1.4142},
};
static_assert(std::size(filters) == rot_filter_count);

} // namespace

rot_kernel rot_kernel_new(int32_t filter, int32_t columns, int32_t rows) {
    const auto [value, radius] = filters[filter > 0 && filter < rot_filter_count ? filter : 0];
    rot_kernel kernel;
    kernel.weights.reserve(size_t(columns) * size_t(rows));
    const double step_x = 2 * radius / columns, step_y = 2 * radius / rows;
    double y = -radius + step_y * 0.5;
    for (int32_t j = 0; j < rows; j++, y += step_y) {
        double x = -radius + step_x * 0.5;
        for (int32_t i = 0; i < columns; i++, x += step_x)
            kernel.weights.push_back(value(x, y, radius));
    }

    // The least weight becomes 1.
    const double least = *std::min_element(kernel.weights.begin(), kernel.weights.end());
    for (double& weight : kernel.weights)
        weight = std::trunc(weight / least + 0.5);
    kernel.sum = std::accumulate(kernel.weights.begin(), kernel.weights.end(), 0.0);
    kernel.unit = kernel.sum == double(kernel.weights.size());
    return kernel;
}
