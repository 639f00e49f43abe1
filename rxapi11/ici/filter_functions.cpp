// Filters: drawings blurred, sharpened and compared with their surroundings.
#include "rxapi11/rip/filter.h"

#include "rxapi11/ici/functions.h"
#include "rxapi11/rip/device.h"

#include <cmath>
#include <optional>

namespace {

using ici::Call;
using ici::Kind;
using ici::Value;

// A number that has to be above 0; the error names its place.
double positive_at(Call& call, size_t index, int32_t error) {
    const double number = number_at(call, index);
    if (!(number > 0))
        rx_fail(core_of(call), error, index);
    return number;
}

// All filters end with a set of channels and a flag, which may be left out. `matrix` takes the
// filter's own units to pixels.
rip_filter_scope scope_at(Call& call, size_t index, const rip_matrix& matrix) {
    Core& core = core_of(call);
    rip_filter_scope scope;
    scope.matrix = matrix;
    scope.colour_space = rip_current_gc(core).space.space;
    if (index >= call.count())
        return scope;
    if (!call[index].is(Kind::Set))
        rx_fail(core, 1301115, index);
    scope.channels = 0;
    Value channel, unused;
    for (size_t at = 0; call.ici.next(call[index], at, channel, unused);) {
        if (!channel.is(Kind::Int) || channel.integer() < 0 || channel.integer() > 3)
            rx_fail(core, 1301116, index);
        scope.channels |= 8 >> channel.integer();
    }
    scope.premultiplied = index + 1 >= call.count() || call[index + 1].is_true();
    return scope;
}

// The numbers of an array, or the error when one is something else.
std::vector<double> numbers_of(Call& call, const Value& array, int32_t error) {
    std::vector<double> numbers;
    for (size_t i = 0; i < array.size(); i++) {
        if (!array.at(i).is_number())
            rx_fail(core_of(call), error);
        numbers.push_back(array.at(i).number());
    }
    return numbers;
}

// The side of a square with so many entries, or nothing.
std::optional<size_t> square_side(size_t count) {
    const auto side = size_t(std::lround(std::sqrt(double(count))));
    return side * side == count ? std::optional(side) : std::nullopt;
}

// Kernels of a gradient, one array each.
std::vector<double> kernels_at(Call& call, size_t index, rip_gradient_kernels& kernels) {
    Core& core = core_of(call);
    const Value& array = call[index];
    std::vector<double> values;
    for (size_t i = 0; i < array.size(); i++) {
        const Value& kernel = array.at(i);
        if (!kernel.is(Kind::Array))
            rx_fail(core, 1301118);
        if (kernel.size() < 4)
            rx_fail(core, 1301119);
        if (kernel.size() != array.at(0).size())
            rx_fail(core, 1301120);
        const auto side = square_side(kernel.size());
        if (!side)
            rx_fail(core, 1301121);
        kernels.size = int32_t(*side);
        const std::vector<double> numbers = numbers_of(call, kernel, 1301133);
        values.insert(values.end(), numbers.begin(), numbers.end());
    }
    if (values.empty())
        rx_fail(core, 1301117);
    kernels.count = int32_t(array.size());
    return values;
}

// gradient(drawable, [kernels,] scale, [channels, [flag]])
Value gradient(Call& call) {
    if (call.count() < 2)
        call.bad_count(2);
    Core& core = core_of(call);
    const bool has_kernels = call[1].is(Kind::Array);
    if (has_kernels && call.count() < 3)
        call.bad_count(3);
    const rip_node_ref drawing = rx_object_to_gob(call.ici, call[0]);
    rip_gradient_kernels kernels;
    std::vector<double> values;
    if (has_kernels)
        values = kernels_at(call, 1, kernels);
    kernels.values = values;
    const size_t next = has_kernels ? 2 : 1;
    const double scale = positive_at(call, next, 1301122);
    const rip_filter_scope scope = scope_at(call, next + 1, rip_current_matrix(core));
    return rx_make_object(call.ici, need(call, rip_gradient(core, drawing, kernels, scale, scope)));
}

enum class Mode { sample, integrate, sample_integral };

// What all forms of `convolve` share once its arguments are read.
struct Convolution {
    rip_node_ref drawing;
    rip_kernel_size size;
    rip_filter_scope scope;
};

double weight_of(Call& call, const Value& result) {
    if (!result.is_number())
        rx_fail(core_of(call), 201032);
    return result.number();
}

// The function is called with places around the pixel. When it fails, its own error is told.
rip_node_ref by_function(Call& call, const Convolution& c, Mode mode) {
    Core& core = core_of(call);
    const Value &function = call[1], &user = call[2];
    if (mode == Mode::sample_integral)
        return rip_convolve_integral_func(
            core, c.drawing,
            [&](const rip_pixel_shape& p, double& weight) {
                weight =
                    weight_of(call, call.ici.call(function, {p.x, p.y, p.edge1_x, p.edge1_y,
                                                             p.edge2_x, p.edge2_y, p.area, user}));
                return true;
            },
            c.size, c.scope);
    return rip_convolve_func(
        core, c.drawing,
        [&](double x, double y, double& weight) {
            weight = weight_of(call, call.ici.call(function, {x, y, user}));
            return true;
        },
        c.size, c.scope);
}

rip_node_ref by_square_table(Call& call, const Convolution& c) {
    Core& core = core_of(call);
    const Value& array = call[1];
    if (array.size() == 0)
        rx_fail(core, 1301123);
    const auto side = square_side(array.size());
    if (!side)
        rx_fail(core, 1301124);
    return rip_convolve_regular_table(core, c.drawing, *side, numbers_of(call, array, 1301132),
                                      c.size, c.scope);
}

// The errors of the arrays "x" and "y", in the order in which they are looked for.
struct SideErrors {
    int32_t missing, empty, not_a_number, outside, falling, too_often_equal;
};
constexpr SideErrors x_errors = {1301125, 1301126, 1301131, 1301134, 1301135, 1301136};
constexpr SideErrors y_errors = {1301127, 1301128, 1301137, 1301138, 1301139, 1301140};

Value positions_of(Call& call, const char* key, const SideErrors& errors) {
    const Value array = call.ici.fetch(call[1], call.ici.make_string(key));
    if (!array.is(Kind::Array))
        rx_fail(core_of(call), errors.missing);
    if (array.size() == 0)
        rx_fail(core_of(call), errors.empty);
    return array;
}

std::vector<double> frame(Call& call, const Value& array, double radius, const SideErrors& errors) {
    Core& core = core_of(call);
    const std::vector<double> positions = numbers_of(call, array, errors.not_a_number);
    for (double position : positions)
        if (!(std::fabs(position) <= radius + 1e-6))
            rx_fail(core, errors.outside, -radius, radius);
    std::vector<double> framed;
    const rip_positions verdict = rip_frame_positions(positions, radius, framed);
    if (verdict != rip_positions::good)
        rx_fail(core, verdict == rip_positions::falling ? errors.falling : errors.too_often_equal);
    return framed;
}

// A struct with the positions "x" and "y" and the weights "f".
rip_node_ref by_table(Call& call, const Convolution& c) {
    Core& core = core_of(call);
    const Value x = positions_of(call, "x", x_errors), y = positions_of(call, "y", y_errors);
    const Value f = call.ici.fetch(call[1], call.ici.make_string("f"));
    if (!f.is(Kind::Array))
        rx_fail(core, 1301129);
    if (f.size() != x.size() * y.size())
        rx_fail(core, 1301130, x.size() * y.size());
    rip_kernel_table table;
    table.x = frame(call, x, c.size.radius, x_errors);
    table.y = frame(call, y, c.size.radius, y_errors);
    const std::vector<double> weights = numbers_of(call, f, 1301141);
    table.weights = weights;
    return rip_convolve_general_table(core, c.drawing, table, c.size, c.scope);
}

// convolve(drawable, kernel, [value for a function,] [mode,] radius, [total,] [channels, [flag]])
Value convolve(Call& call) {
    const size_t count = call.count();
    if (count < 3)
        call.bad_count(3);
    Core& core = core_of(call);
    const bool has_value = call[1].is(Kind::Function) || call[2].is_null();
    if (has_value && count < 4)
        call.bad_count(4);
    Convolution c;
    c.drawing = rx_object_to_gob(call.ici, call[0]);

    size_t next = has_value ? 3 : 2;
    Mode mode = Mode::sample;
    if (call[next].is(Kind::String)) {
        mode = Mode(word_at(call, next, {"sample", "integrate", "sample_integral"}));
        if (++next == count)
            call.bad_count(int(count) + 1);
    }
    c.size.radius = positive_at(call, next++, 1301145);
    c.size.integrate = mode == Mode::integrate;
    if (next < count && call[next].is_number())
        c.size.total = call[next++].number();
    c.scope = scope_at(call, next, rip_current_matrix(core));

    rip_node_ref filtered;
    if (call[1].is(Kind::Function))
        filtered = by_function(call, c, mode);
    else if (call[1].is(Kind::Array))
        filtered = by_square_table(call, c);
    else if (call[1].is(Kind::Struct))
        filtered = by_table(call, c);
    else
        call.bad_argument(1);
    return rx_make_object(call.ici, need(call, std::move(filtered)));
}

// unsharp_mask(drawable, in pixels, radius, amount, [low, high,] [channels, [flag]])
Value unsharp_mask(Call& call) {
    if (call.count() < 4)
        call.bad_count(4);
    Core& core = core_of(call);
    const rip_node_ref drawing = rx_object_to_gob(call.ici, call[0]);
    rip_sharpness sharpness;
    sharpness.radius = positive_at(call, 2, 1301142);
    sharpness.amount = positive_at(call, 3, 1301143);
    size_t next = 4;
    if (next < call.count() && call[next].is_number()) {
        if (call.count() == 5)
            rx_fail(core, 1301144);
        sharpness.low = call[4].number();
        sharpness.high = number_at(call, 5);
        next = 6;
    }
    const pri_device* device = rip_current_device(core);
    const rip_matrix& matrix =
        device && call[1].is_true() ? device->matrix : rip_current_matrix(core);
    return rx_make_object(call.ici, need(call, rip_unsharp_mask(core, drawing, sharpness,
                                                                scope_at(call, next, matrix))));
}

constexpr rx_function table[] = {
    {"gradient", gradient}, {"convolve", convolve}, {"unsharp_mask", unsharp_mask}};

} // namespace

constinit const std::span<const rx_function> filter_functions = table;
