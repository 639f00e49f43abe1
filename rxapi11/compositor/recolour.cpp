#include "rxapi11/compositor/recolour.h"

#include "rxapi11/compositor/canvas.h"
#include "rxapi11/compositor/lanes.h"

#include <algorithm>
#include <cmath>

using State = swdil_plane_state;

namespace {

// A matrix, made ready for whole rows when its object becomes active.
struct MatrixWork final : lr_private {
    std::array<uint8_t, 4> constants{};

    // For matrices that make each output from one input.
    std::array<uint8_t, 4> inputs{};
    std::array<std::array<uint8_t, 256>, 4> tables{};

    std::array<int32_t, 20> fixed{}; // coefficients times 4096
    std::array<float, 20> coefficients{};
};

} // namespace

static MatrixWork& work_of(lr_object& object) {
    return static_cast<MatrixWork&>(*object.data);
}

static size_t first_plane(const lr_object& object) {
    return object.object->opacity_only ? 3 : 0;
}

// Pixels without opacity may still hold colours. A conversion that makes them visible has to find
// nothing there.
static void forget_hidden_colours(const swdil_rows& rows, int32_t count) {
    const uint8_t* __restrict opacity = rows[3];
    for (size_t plane = 0; plane < 3; ++plane) {
        uint8_t* __restrict colour = rows[plane];
        for (int32_t i = 0; i < count; ++i)
            colour[i] = opacity[i] ? colour[i] : 0;
    }
}

// The object's pixels, ready to be converted; `reveals` as sur_reveals tells it.
static swdil_rows straight_pixels(lr_object& object, bool reveals) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    const bool may_hide_colours = planes.state == State::straight;
    planes.make_straight();
    const swdil_rows target = planes.under(object);
    if (reveals && may_hide_colours && !object.object->opacity_only)
        forget_hidden_colours(target, object.width);
    return target;
}

// Truncated; the low 8 bits, or limited to what a byte holds.
static uint8_t matrix_byte(double value, bool wraps) {
    if (!wraps)
        return value > 0 ? uint8_t(std::min(value, 255.0)) : 0;
    return std::fabs(value) < 1e18 ? uint8_t(int64_t(value)) : 0;
}

static bool swdil_matrix_constant_span(lr_object& object) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    planes.make_straight();
    const swdil_rows target = planes.under(object);
    for (size_t plane = first_plane(object); plane < 4; ++plane)
        std::fill_n(target[plane], object.width, work_of(object).constants[plane]);
    planes.state = State::straight;
    return true;
}

static bool swdil_matrix_lookup_span(lr_object& object) {
    const swdil_rows target = straight_pixels(object, sur_reveals(*object.object));
    const MatrixWork& work = work_of(object);
    const size_t first = first_plane(object);
    for (int32_t i = 0; i < object.width; ++i) {
        uint8_t pixel[4];
        for (size_t plane = first; plane < 4; ++plane)
            pixel[plane] = work.tables[plane][target[work.inputs[plane]][i]];
        for (size_t plane = first; plane < 4; ++plane)
            target[plane][i] = pixel[plane];
    }
    swdil_canvas_of(object).planes.state = State::straight;
    return true;
}

// Rows are computed in pieces that are copied out first, because each output needs all inputs.
static constexpr int32_t piece = 64;
using Piece = uint8_t[4][piece];

template <bool wraps>
PLATFORM_WIDE static void fixed_piece(const Piece& input, uint8_t* __restrict output,
                                      const int32_t* row) {
    const int32_t constant = row[4] * 255 + 2048;
    for (int32_t i = 0; i < piece; ++i) {
        const int32_t sum = row[0] * input[0][i] + row[1] * input[1][i] + row[2] * input[2][i] +
                            row[3] * input[3][i] + constant;
        const int32_t value = sum / 4096;
        output[i] = uint8_t(wraps ? value : std::clamp(value, 0, 255));
    }
}

template <bool wraps>
static void float_piece(const Piece& input, uint8_t* output, const float* row) {
    for (int32_t i = 0; i < piece; ++i) {
        double value = row[4] * 255.0 + 0.5;
        for (int k = 0; k < 4; ++k)
            value += double(row[k]) * input[k][i];
        output[i] = matrix_byte(value, wraps);
    }
}

template <typename Coefficient>
static bool matrix_span(lr_object& object, const std::array<Coefficient, 20>& matrix,
                        void (*compute)(const Piece&, uint8_t*, const Coefficient*)) {
    const swdil_rows target = straight_pixels(object, sur_reveals(*object.object));
    for (int32_t x = 0; x < object.width; x += piece) {
        const size_t count = size_t(std::min(object.width - x, piece));
        Piece input = {};
        for (size_t plane = 0; plane < 4; ++plane)
            std::copy_n(target[plane] + x, count, input[plane]);
        for (size_t plane = first_plane(object); plane < 4; ++plane) {
            uint8_t output[piece];
            compute(input, output, &matrix[5 * plane]);
            std::copy_n(output, count, target[plane] + x);
        }
    }
    swdil_canvas_of(object).planes.state = State::straight;
    return true;
}

template <bool wraps>
static bool swdil_matrix_fixed_span(lr_object& object) {
    return matrix_span<int32_t>(object, work_of(object).fixed, fixed_piece<wraps>);
}

template <bool wraps>
static bool swdil_matrix_float_span(lr_object& object) {
    return matrix_span<float>(object, work_of(object).coefficients, float_piece<wraps>);
}

static void swdil_matrix_build_lookup(MatrixWork& work, size_t plane, bool wraps) {
    const float* row = &work.coefficients[5 * plane];
    const size_t input = size_t(std::find_if(row, row + 3, [](float k) { return k != 0; }) - row);
    work.inputs[plane] = uint8_t(input);
    for (int v = 0; v < 256; ++v)
        work.tables[plane][size_t(v)] =
            matrix_byte(row[4] * 255.0 + 0.5 + v * double(row[input]), wraps);
}

// False when a coefficient is too large for 32-bit sums.
static bool swdil_matrix_to_fixed(MatrixWork& work) {
    for (size_t i = 0; i < work.coefficients.size(); ++i) {
        const float value = work.coefficients[i];
        if (!(value >= -256 && value <= 255.99975585f))
            return false;
        work.fixed[i] = int32_t(value * 4096.0 + 0.5);
    }
    return true;
}

void swdil_matrix_prepare(lr_object& object) {
    auto owner = std::make_unique<MatrixWork>();
    MatrixWork& work = *owner;
    object.data = std::move(owner);
    work.coefficients = *object.object->matrix;
    const bool wraps = object.object->matrix_wraps;

    bool constant = true;
    bool single = true;
    for (size_t plane = first_plane(object); plane < 4; ++plane) {
        const float* row = &work.coefficients[5 * plane];
        const auto zeros = std::count(row, row + 4, 0.0f);
        constant &= zeros == 4;
        single &= zeros == 3;
    }
    if (constant) {
        for (size_t plane = 0; plane < 4; ++plane)
            work.constants[plane] =
                matrix_byte(work.coefficients[5 * plane + 4] * 255.0 + 0.5, wraps);
        object.draw = swdil_matrix_constant_span;
    } else if (single) {
        for (size_t plane = first_plane(object); plane < 4; ++plane)
            swdil_matrix_build_lookup(work, plane, wraps);
        object.draw = swdil_matrix_lookup_span;
    } else if (swdil_matrix_to_fixed(work)) {
        object.draw = wraps ? swdil_matrix_fixed_span<true> : swdil_matrix_fixed_span<false>;
    } else {
        object.draw = wraps ? swdil_matrix_float_span<true> : swdil_matrix_float_span<false>;
    }
}

bool swdil_cmap_span(lr_object& object) {
    swdil_canvas& canvas = swdil_canvas_of(object);
    swdil_planes& planes = canvas.planes;
    csc_map& map = *object.object->map;
    const bool changes_opacity = csc_used_outputs_mask(map) & 8;
    const swdil_rows target =
        straight_pixels(object, changes_opacity && sur_reveals(*object.object));

    const bool keeps_opacity =
        object.object->map_keeps_opacity && changes_opacity && planes.state != State::opaque;
    uint8_t* saved = canvas.work[3];
    if (keeps_opacity)
        std::copy_n(target[3], object.width, saved);
    if (!csc_convert_8bit_runs(canvas.core, map, object.width, target.data(), target.data(), 1, 1))
        return false;
    if (planes.state != State::opaque || changes_opacity)
        planes.state = State::straight;
    if (keeps_opacity)
        for (int32_t i = 0; i < object.width; ++i)
            target[3][i] = swdil_product(saved[i], target[3][i]);
    return true;
}
