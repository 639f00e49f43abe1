#include "rxapi11/compositor/filter.h"

#include "platform/base/wide.h"
#include "rxapi11/compositor/convolver.h"

#include <algorithm>
#include <cmath>

using State = swdil_plane_state;

namespace {

struct FilterWork final : swdil_capture_user {
    std::array<double, 4> bias{};
    double sum = 0; // of all weights
    pool_vector<swdil_convolver> kernels;

    // For one span.
    pool_vector<const swdil_capture_ring::Row*> rows; // under the kernel
    pool_vector<int32_t> strengths;
    std::array<pool_vector<uint8_t>, 4> differences;
};

// A filter with the rows and planes that it works on.
struct Filter {
    explicit Filter(lr_object& object)
        : object(object), filter(*object.object->filter),
          work(static_cast<FilterWork&>(*object.data)), planes(swdil_canvas_of(object).planes),
          target(planes.under(object)) {
        work.rows.clear();
        for (int32_t row = 0; row < filter.rows; ++row)
            work.rows.push_back(&captured(row));
    }

    // The opacity of both rings is the same, and with the opacity alone only one is filled.
    const swdil_capture_ring::Row& captured(int32_t kernel_row) const {
        return work.capture->row(filter.premultiplied || object.object->opacity_only, kernel_row);
    }
    const swdil_capture_ring::Row& centre() const { return captured((filter.rows - 1) / 2); }
    // Whether everything under the kernels of the span is opaque.
    bool sees_only_opaque() const {
        const int32_t begin = object.x - (filter.columns - 1) / 2;
        const swdil_planes& row = centre().planes;
        return begin >= row.x && begin + object.width + filter.columns - 1 <= row.x + row.width &&
               std::all_of(work.rows.begin(), work.rows.end(),
                           [](const swdil_capture_ring::Row* r) { return r->opaque; });
    }
    const uint8_t* centre(size_t plane) const { return centre().planes.at(object.x)[plane]; }
    std::span<const double> sum(swdil_convolver& kernel, size_t plane, double bias) const {
        return kernel.sum(work.rows, plane, object.x, object.width, bias);
    }
    bool selects(size_t plane) const { return filter.channels & (8 >> plane); }

    lr_object& object;
    const sur_filter& filter;
    FilterWork& work;
    swdil_planes& planes;
    swdil_rows target;
};

} // namespace

// Below 1 counts as 0; halves go to the even neighbour.
static inline uint8_t filtered_byte(double value, uint8_t limit) {
    constexpr double integers_only = 6755399441055744.0; // so large that fractions are rounded off
    value = swdil_without_noise(value);
    const double rounded = (value + integers_only) - integers_only;
    const double limited = value >= limit ? limit : rounded;
    return uint8_t(int32_t(value >= 1 ? limited : 0));
}

PLATFORM_WIDE static void store_totals(uint8_t* __restrict row, const double* __restrict totals,
                                       int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        row[i] = filtered_byte(totals[i], 255);
}

PLATFORM_WIDE static void store_totals_below(uint8_t* __restrict row,
                                             const double* __restrict totals,
                                             const uint8_t* __restrict limits, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        row[i] = filtered_byte(totals[i], limits[i]);
}

static void convolve_plane(const Filter& f, size_t plane) {
    const int32_t width = f.object.width;
    // Premultiplied colour cannot exceed the opacity that the pixel has now.
    const bool limited = f.filter.premultiplied && plane != 3;
    if (f.selects(plane)) {
        if (plane == 3 && f.sees_only_opaque()) {
            std::fill_n(f.target[3], width, filtered_byte(f.work.sum * 255, 255));
            return;
        }
        const auto totals = f.sum(f.work.kernels[0], plane, f.work.bias[plane]);
        if (limited)
            store_totals_below(f.target[plane], totals.data(), f.target[3], width);
        else
            store_totals(f.target[plane], totals.data(), width);
        return;
    }
    const uint8_t* centre = f.centre(plane);
    for (int32_t i = 0; i < width; ++i)
        f.target[plane][i] = limited ? std::min(centre[i], f.target[3][i]) : centre[i];
}

// The opacity comes first because it limits the colours.
static void convolve_planes(const Filter& f) {
    for (size_t plane = 4; plane-- > 0;)
        convolve_plane(f, plane);
}

// The filter leaves one form of colour under its span; the rest of the row may have the other.
static void swdil_filter_result_state(const Filter& f) {
    const State own = f.filter.premultiplied ? State::premultiplied : State::straight;
    const bool stays_opaque = !f.selects(3) && f.centre().opaque;
    State& state = f.planes.state;
    if (f.object.width == f.planes.width)
        state = stays_opaque ? State::opaque : own;
    else if (stays_opaque)
        return;
    else if (state == State::straight && f.filter.premultiplied)
        swdil_straighten_rows(f.target, f.object.width);
    else if (state == State::premultiplied && !f.filter.premultiplied)
        swdil_premultiply_rows(f.target, f.object.width);
    else
        state = own;
}

static bool swdil_convolve_span(lr_object& object) {
    const Filter f(object);
    convolve_planes(f);
    swdil_filter_result_state(f);
    return true;
}

static bool swdil_convolve_shape_span(lr_object& object) {
    const Filter f(object);
    convolve_plane(f, 3);
    if (f.planes.state != State::straight)
        f.planes.state = State::premultiplied;
    return true;
}

static void gradient_plane(const Filter& f, size_t plane) {
    const size_t width = size_t(f.object.width);
    if (!f.selects(plane)) {
        std::copy_n(f.centre(plane), width, f.target[plane]);
        return;
    }
    f.work.strengths.assign(width, 0);
    int32_t* const strengths = f.work.strengths.data();
    for (swdil_convolver& kernel : f.work.kernels) {
        const double* const totals = f.sum(kernel, plane, 0).data();
        for (size_t i = 0; i < width; ++i)
            strengths[i] += int32_t(std::min(255.0, std::fabs(swdil_without_noise(totals[i]))));
    }
    for (size_t i = 0; i < width; ++i)
        f.target[plane][i] = uint8_t(std::min(strengths[i], 255));
}

static bool swdil_gradient_span(lr_object& object) {
    const Filter f(object);
    for (size_t plane = object.object->opacity_only ? 3 : 0; plane < 4; ++plane)
        gradient_plane(f, plane);
    f.planes.state = State::straight;
    return true;
}

// How much of the convolved picture shows at each pixel.
static void swdil_threshold_weights(const Filter& f, uint8_t* weights) {
    const float* row = f.filter.threshold.data() + 15;
    const uint8_t* differences[4];
    for (size_t plane = 0; plane < 4; ++plane)
        differences[plane] = f.work.differences[plane].data();
    for (size_t i = 0; i < size_t(f.object.width); ++i) {
        double weight = row[4] * 255.0 + 0.5;
        for (size_t plane = 0; plane < 4; ++plane)
            weight += double(row[plane]) * differences[plane][i];
        weights[i] = uint8_t(std::clamp(weight, 0.0, 255.0));
    }
}

static bool swdil_threshold_span(lr_object& object) {
    const Filter f(object);
    const size_t width = size_t(object.width);
    convolve_planes(f);
    for (size_t plane = 0; plane < 4; ++plane) {
        f.work.differences[plane].assign(width, 0);
        uint8_t* const difference = f.work.differences[plane].data();
        if (!f.selects(plane))
            continue;
        const uint8_t* source = f.centre(plane);
        for (size_t i = 0; i < width; ++i)
            difference[i] = uint8_t(std::abs(f.target[plane][i] - source[i]));
    }
    uint8_t* weights = f.work.differences[3].data();
    swdil_threshold_weights(f, weights);
    for (size_t plane = object.object->opacity_only ? 3 : 0; plane < 4; ++plane) {
        if (!f.selects(plane))
            continue;
        const uint8_t* source = f.centre(plane);
        uint8_t* target = f.target[plane];
        for (size_t i = 0; i < width; ++i) {
            const int32_t mix = (255 - weights[i]) * source[i] + weights[i] * target[i] + 128;
            target[i] = uint8_t(((mix >> 8) + mix) >> 8);
        }
    }
    swdil_filter_result_state(f);
    return true;
}

static FilterWork& make_work(lr_object& object) {
    auto work = std::make_unique<FilterWork>();
    work->capture = swdil_find_capture(object);
    const sur_filter& filter = *object.object->filter;
    assert(size_t(filter.rows) <= work->capture->premultiplied.rows.size());
    for (int32_t kernel = 0; kernel < filter.kernels; ++kernel)
        work->kernels.emplace_back(filter, kernel);
    for (double weight : filter.coefficients)
        work->sum += weight;
    FilterWork& result = *work;
    object.data = std::move(work);
    return result;
}

void swdil_gradient_prepare(lr_object& object) {
    make_work(object);
    object.draw = swdil_gradient_span;
}

void swdil_convolve_prepare(lr_object& object) {
    const sur_filter& filter = *object.object->filter;
    FilterWork& work = make_work(object);
    if (!filter.premultiplied) {
        // What the kernel lacks to 1 is filled with the colour that stands for zero.
        for (size_t plane = 0; plane < 3; ++plane)
            work.bias[plane] = (1 - work.sum) * filter.bias[plane];
    }
    object.draw = object.object->opacity_only ? swdil_convolve_shape_span : swdil_convolve_span;
}

void swdil_threshold_prepare(lr_object& object) {
    make_work(object);
    object.draw = swdil_threshold_span;
}
