#include "rxapi11/rip/filter.h"

#include "rxapi11/rip/compose.h"
#include "rxapi11/rip/filter_kernel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int32_t opacity_channel = 1;

// A kernel of one weight multiplies the channels, which a colour matrix does for less.
rip_node_ref scale_channels(Core& core, rip_node_ref input, double weight,
                            const rip_filter_scope& scope) {
    constexpr double unnoticed = 1.0 / 512;
    if (std::fabs(weight - 1) <= unnoticed)
        return input;
    const bool opacity = scope.channels & opacity_channel;
    if (std::fabs(weight) <= unnoticed) {
        if (opacity) {
            rip_paint nothing;
            nothing.opacity = 0;
            return rip_node_new_page_fill(rip_intern_paint(core, nothing), false);
        }
        weight = 0;
    }
    const double opacity_scale = opacity ? weight : 1;
    sur_matrix matrix{};
    for (size_t channel = 0; channel < 3; channel++) {
        const double scale = scope.channels & (8 >> channel) ? weight : 1;
        matrix[channel * 6] = float(scope.premultiplied ? scale / opacity_scale : scale);
    }
    matrix[18] = float(opacity_scale);
    return rip_matrix_cmap(core, std::move(input), matrix, false, scope.colour_space);
}

rip_node_ref convolve(Core& core, rip_node_ref input, rip_kernel kernel,
                      const rip_filter_scope& scope, const sur_matrix* threshold = nullptr) {
    rip_trim_kernel(kernel);
    if (kernel.weights.size() == 1)
        return scale_channels(core, std::move(input), kernel.centre(), scope);

    Ref<rip_filter> filter = make_counted<rip_filter>();
    sur_filter& made = filter->kernel;
    made.coefficients = std::move(kernel.weights);
    made.rows = kernel.rows;
    made.columns = kernel.columns;
    made.channels = uint8_t(scope.channels);
    made.premultiplied = scope.premultiplied;
    if (threshold) {
        made.threshold = *threshold;
    } else if (!scope.premultiplied) {
        const auto zeros = rip_channel_zeros(scope.colour_space);
        std::copy_n(zeros.begin(), 3, made.bias.begin());
    }
    input = rip_from_render_space(core, std::move(input), scope.colour_space);
    if (!input)
        return nullptr;
    return rip_to_render_space(core,
                               rip_node_new_filter(std::move(input),
                                                   threshold ? sur_unsharp_mask : sur_convolution,
                                                   std::move(filter)),
                               scope.colour_space);
}

// How much of the sharpening shows: a weight that grows with the mean difference of the channels
// that are sharpened.
sur_matrix threshold_of(const rip_sharpness& sharpness, int32_t channels) {
    constexpr double steepest = 255 * 10 / 9.0; // from nothing to everything in less than one step
    const double low = sharpness.low, high = sharpness.high;
    double slope = steepest;
    double offset = -(std::floor(low * 255) + 0.05) * 10 / 9;
    if (std::fabs(high - low) >= 0.9 / 255) {
        slope = 1 / (high - low);
        offset = -low * slope;
    } else if (high < low) {
        slope = -steepest;
        offset = (std::floor(high * 255) + 0.95) * 10 / 9;
    }
    const int count = __builtin_popcount(unsigned(channels) & 15);
    sur_matrix threshold{};
    for (size_t channel = 0; channel < 4; channel++)
        if (channels & (8 >> channel))
            threshold[15 + channel] = float(slope / count);
    threshold[19] = float(offset);
    return threshold;
}

} // namespace

bool rip_can_filter(Core& core, const rip_node& input, const rip_filter_scope& scope,
                    int32_t refusal) {
    if (scope.colour_space == csc_cmyk_image_setter)
        return error_issue(core, refusal);
    return !input.not_colour_data || error_issue(core, 1301038);
}

rip_node_ref rip_convolve_func(Core& core, rip_node_ref input, const rip_kernel_function& function,
                               const rip_kernel_size& size, const rip_filter_scope& scope) {
    if (!rip_can_filter(core, *input, scope, 1301206))
        return nullptr;
    if (!(scope.channels & 15))
        return input;
    rip_kernel kernel;
    if (!rip_sample_kernel(core, scope.matrix, function, size, kernel))
        return nullptr;
    rip_normalize_kernel(kernel, size.total);
    return convolve(core, std::move(input), std::move(kernel), scope);
}

rip_node_ref rip_convolve_integral_func(Core& core, rip_node_ref input,
                                        const rip_integral_function& function,
                                        const rip_kernel_size& size,
                                        const rip_filter_scope& scope) {
    if (!rip_can_filter(core, *input, scope, 1301209))
        return nullptr;
    if (!(scope.channels & 15))
        return input;
    rip_kernel kernel;
    if (!rip_integrate_kernel(core, scope.matrix, function, size, kernel))
        return nullptr;
    rip_normalize_kernel(kernel, size.total);
    return convolve(core, std::move(input), std::move(kernel), scope);
}

rip_node_ref rip_unsharp_mask(Core& core, rip_node_ref input, const rip_sharpness& sharpness,
                              const rip_filter_scope& scope) {
    if (!rip_can_filter(core, *input, scope, 1301210))
        return nullptr;
    const auto [radius, amount, low, high] = sharpness;
    const bool everywhere = !(low > 0 || high > 0);
    if (!(scope.channels & 15) || (low >= 1 && high >= 1))
        return input;

    // The picture less a blurred copy of it, added to the picture.
    const double twice_variance = 2 * radius * radius;
    const double peak = -amount / (std::numbers::pi * twice_variance);
    const auto blur = [=](double x, double y, double& weight) {
        const double exponent = (x * x + y * y) / twice_variance;
        weight = exponent <= 4.5 ? peak * std::exp(-exponent) : 0;
        return true;
    };
    rip_kernel kernel;
    if (!rip_sample_kernel(core, scope.matrix, blur, {3 * radius, -amount, true}, kernel))
        return nullptr;
    rip_normalize_kernel(kernel, -amount);
    kernel.centre() += amount + 1;
    const sur_matrix threshold = threshold_of(sharpness, scope.channels);
    return convolve(core, std::move(input), std::move(kernel), scope,
                    everywhere ? nullptr : &threshold);
}

namespace {

constexpr double neighbours[] = {
    0, -1, 0, 0,  1, 0,  0, 0,  0, // above
    0, 0,  0, 0,  1, -1, 0, 0,  0, // right
    0, 0,  0, 0,  1, 0,  0, -1, 0, // below
    0, 0,  0, -1, 1, 0,  0, 0,  0, // left
};

// What the signs along a row or a column tell.
struct Signs {
    bool positive = false, negative = false;
    void add(double value) {
        positive |= value > 1e-6;
        negative |= value < -1e-6;
    }
    bool mixed() const { return positive && negative; }
    bool single() const { return positive != negative; }
};

// Whether a kernel measures how fast the picture changes along x, or along y.
struct Derivative {
    explicit Derivative(std::span<const double> kernel, size_t size) {
        bool mixed_rows = false, single_rows = false, mixed_columns = false, single_columns = false;
        for (size_t i = 0; i < size; i++) {
            Signs row, column;
            for (size_t j = 0; j < size; j++) {
                row.add(kernel[i * size + j]);
                column.add(kernel[j * size + i]);
            }
            mixed_rows |= row.mixed();
            single_rows |= row.single();
            mixed_columns |= column.mixed();
            single_columns |= column.single();
        }
        along_x = mixed_rows && !mixed_columns && !single_rows;
        along_y = mixed_columns && !mixed_rows && !single_columns;
    }
    bool along_x, along_y;
};

// Kernels measure on the page, so a turned page turns a pair of them too.
void fit_to_matrix(const rip_gradient_kernels& kernels, double scale, const rip_matrix& m,
                   std::span<double> values) {
    const size_t size = size_t(kernels.size), area = size * size;
    if (kernels.count == 2) {
        const Derivative first(values.first(area), size), second(values.last(area), size);
        if ((first.along_x && second.along_y) || (first.along_y && second.along_x)) {
            double* x = values.data() + (first.along_x ? 0 : area);
            double* y = values.data() + (first.along_x ? area : 0);
            for (size_t i = 0; i < area; i++) {
                const double along_x = x[i], along_y = y[i];
                x[i] = scale * (m.a * along_x + m.b * along_y);
                y[i] = scale * (m.c * along_x + m.d * along_y);
            }
            return;
        }
    }
    const double zoom = std::sqrt((m.a * m.a + m.b * m.b + m.c * m.c + m.d * m.d) / 2);
    for (double& value : values)
        value *= scale * zoom;
}

} // namespace

rip_node_ref rip_gradient(Core& core, rip_node_ref input, const rip_gradient_kernels& given,
                          double scale, const rip_filter_scope& scope) {
    if (!rip_can_filter(core, *input, scope, 1301211))
        return nullptr;
    const rip_gradient_kernels kernels =
        given.count ? given : rip_gradient_kernels{4, 3, neighbours};
    Ref<rip_filter> filter = make_counted<rip_filter>();
    sur_filter& made = filter->kernel;
    made.coefficients.assign(kernels.values.begin(), kernels.values.end());
    made.kernels = kernels.count;
    made.rows = made.columns = kernels.size;
    made.channels = uint8_t(scope.channels);
    made.premultiplied = scope.premultiplied;
    fit_to_matrix(kernels, scale, scope.matrix, made.coefficients);

    input = rip_from_render_space(core, std::move(input), scope.colour_space);
    return input ? rip_node_new_filter(std::move(input), sur_gradient, std::move(filter)) : nullptr;
}
