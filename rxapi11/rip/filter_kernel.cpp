#include "rxapi11/rip/filter_kernel.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int32_t most_pixels = 32767; // along a side

// The kernel's square on the device, and the way back from there.
class Grid {
public:
    explicit Grid(const rip_matrix& matrix)
        : m(matrix), determinant(m.a * m.d - m.b * m.c), pixel_area(std::fabs(1 / determinant)) {}

    bool usable(Core& core) const {
        return std::fabs(determinant) > 1e-14 || error_issue(core, 1301097, m.a, m.c, m.d, m.b);
    }

    bool make_room(Core& core, double radius, rip_kernel& kernel) const {
        const double half_width = std::ceil(radius * (std::fabs(m.a) + std::fabs(m.c)));
        const double half_height = std::ceil(radius * (std::fabs(m.b) + std::fabs(m.d)));
        if (!(half_width <= most_pixels / 2 && half_height <= most_pixels / 2))
            return error_no_memory(core);
        kernel.columns = 2 * int32_t(half_width) + 1;
        kernel.rows = 2 * int32_t(half_height) + 1;
        kernel.weights.assign(size_t(kernel.columns) * size_t(kernel.rows), 0);
        return true;
    }

    // A convolution turns its kernel round: the neighbour on the right is weighed with what the
    // kernel has on the left.
    rip_double_point page_point(double column, double row) const {
        return {(m.c * row - m.d * column) / determinant, (m.b * column - m.a * row) / determinant};
    }

    const rip_matrix& m;
    const double determinant;
    const double pixel_area; // on the page
};

// Samples the function around the centre, at places that are `step` pixels apart.
bool sample(const Grid& grid, const rip_kernel_function& function, double radius, double step,
            rip_kernel& samples) {
    const double half_width = (samples.columns - 1) / 2 * step;
    const double half_height = (samples.rows - 1) / 2 * step;
    for (int32_t row = 0; row < samples.rows; row++)
        for (int32_t column = 0; column < samples.columns; column++) {
            const auto [x, y] =
                grid.page_point(column * step - half_width, row * step - half_height);
            if (std::fabs(x) > radius || std::fabs(y) > radius)
                continue;
            double weight = 0;
            if (!function(x, y, weight))
                return false;
            samples.at(row, column) = weight * grid.pixel_area;
        }
    return true;
}

// Each pixel's mean by Simpson's rule, from samples at its corners, edges and centre.
void take_means(rip_kernel& samples, rip_kernel& kernel) {
    constexpr double parts[] = {1 / 6.0, 4 / 6.0, 1 / 6.0};
    for (int32_t row = 0; row < kernel.rows; row++)
        for (int32_t column = 0; column < kernel.columns; column++) {
            double mean = 0;
            for (int32_t i = 0; i < 3; i++)
                for (int32_t j = 0; j < 3; j++)
                    mean += parts[i] * parts[j] * samples.at(2 * row + i, 2 * column + j);
            kernel.at(row, column) = mean;
        }
}

bool is_beyond(const rip_pixel_shape& p, double radius) {
    const auto outside = [radius](double x, double y) {
        return std::fabs(x) > radius || std::fabs(y) > radius;
    };
    if (!(std::fabs(p.x) > radius && std::fabs(p.y) > radius))
        return false;
    const double sum_x = p.edge1_x + p.edge2_x, sum_y = p.edge1_y + p.edge2_y;
    const double difference_x = p.edge1_x - p.edge2_x, difference_y = p.edge1_y - p.edge2_y;
    return outside(p.x + sum_x, p.y + sum_y) && outside(p.x - sum_x, p.y - sum_y) &&
           outside(p.x + difference_x, p.y + difference_y) &&
           outside(p.x - difference_x, p.y - difference_y);
}

} // namespace

bool rip_sample_kernel(Core& core, const rip_matrix& matrix, const rip_kernel_function& function,
                       const rip_kernel_size& size, rip_kernel& kernel) {
    const Grid grid(matrix);
    if (!grid.usable(core) || !grid.make_room(core, size.radius, kernel))
        return false;
    if (!size.integrate)
        return sample(grid, function, size.radius, 1, kernel);
    rip_kernel samples;
    samples.columns = 2 * kernel.columns + 1;
    samples.rows = 2 * kernel.rows + 1;
    samples.weights.assign(size_t(samples.columns) * size_t(samples.rows), 0);
    if (!sample(grid, function, size.radius, 0.5, samples))
        return false;
    take_means(samples, kernel);
    return true;
}

bool rip_integrate_kernel(Core& core, const rip_matrix& matrix,
                          const rip_integral_function& function, const rip_kernel_size& size,
                          rip_kernel& kernel) {
    const Grid grid(matrix);
    if (!grid.usable(core) || !grid.make_room(core, size.radius, kernel))
        return false;
    const rip_matrix& m = matrix;
    const double twice = 2 * grid.determinant;
    rip_pixel_shape pixel = {
        0, 0, -m.d / twice, m.b / twice, m.c / twice, -m.a / twice, grid.pixel_area};
    const int32_t half_width = kernel.columns / 2, half_height = kernel.rows / 2;
    for (int32_t row = 0; row < kernel.rows; row++)
        for (int32_t column = 0; column < kernel.columns; column++) {
            const bool centre = column == half_width && row == half_height;
            const rip_double_point at = grid.page_point(column - half_width, row - half_height);
            pixel.x = centre ? 0 : at.x;
            pixel.y = centre ? 0 : at.y;
            if (!centre && is_beyond(pixel, size.radius))
                continue;
            if (!function(pixel, kernel.at(row, column)))
                return false;
        }
    return true;
}

void rip_normalize_kernel(rip_kernel& kernel, double total) {
    constexpr double least = 1.0 / 256; // sums below it say nothing about the kernel's shape
    double positive = 0, negative = 0;
    int64_t positives = 0, negatives = 0;
    for (double weight : kernel.weights) {
        if (weight > 0)
            positive += weight, positives++;
        else if (weight < 0)
            negative += weight, negatives++;
    }
    // Changes the weights of one sign only.
    const auto scale = [&](bool above, double factor) {
        for (double& weight : kernel.weights)
            if (above ? weight > 0 : weight < 0)
                weight *= factor;
    };
    const auto shift = [&](bool above, double distance) {
        for (double& weight : kernel.weights)
            if (above ? weight > 0 : weight < 0)
                weight += distance;
    };

    if (positives && negatives) {
        const double missing = total - positive - negative;
        if (missing < 0 && negative < -least)
            scale(false, (total - positive) / negative);
        else if (missing < 0)
            shift(false, missing / double(negatives));
        else if (positive > least)
            scale(true, (total - negative) / positive);
        else
            shift(true, missing / double(positives));
    } else if (positives && total > 0 && positive > least) {
        scale(true, total / positive);
    } else if (negatives && total < 0 && negative < -least) {
        scale(false, total / negative);
    } else {
        kernel = rip_kernel::single(total);
    }
}

void rip_trim_kernel(rip_kernel& kernel) {
    const auto is_nothing = [](double weight) { return std::fabs(weight) <= 1e-6; };
    const auto row_is_nothing = [&](int32_t row) {
        const auto first = kernel.weights.begin() + int64_t(row) * kernel.columns;
        return std::all_of(first, first + kernel.columns, is_nothing);
    };
    int32_t top = 0;
    while (top < kernel.rows / 2 && row_is_nothing(top) && row_is_nothing(kernel.rows - 1 - top))
        top++;
    const auto column_is_nothing = [&](int32_t column) {
        for (int32_t row = top; row < kernel.rows - top; row++)
            if (!is_nothing(kernel.at(row, column)))
                return false;
        return true;
    };
    int32_t left = 0;
    while (left < kernel.columns / 2 && column_is_nothing(left) &&
           column_is_nothing(kernel.columns - 1 - left))
        left++;
    if (top == 0 && left == 0)
        return;

    rip_kernel trimmed;
    trimmed.columns = kernel.columns - 2 * left;
    trimmed.rows = kernel.rows - 2 * top;
    trimmed.weights.clear();
    for (int32_t row = top; row < kernel.rows - top; row++)
        trimmed.weights.insert(trimmed.weights.end(), &kernel.at(row, left),
                               &kernel.at(row, left) + trimmed.columns);
    kernel = std::move(trimmed);
}
