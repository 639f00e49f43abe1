// Matrices: of the page, and of the font in the graphics state.
#include "rxapi11/ici/functions.h"
#include "rxapi11/rip/state.h"

namespace {

using ici::Call;
using ici::Value;

enum Variant : intptr_t { of_page = 0, of_font = 1 };

void concat(Call& call, const rip_matrix& m) {
    if (call.native.variant == of_font)
        rip_gc_font_concat_matrix(core_of(call), {m.a, m.b, m.c, m.d});
    else
        rip_concat_matrix(core_of(call), m);
}

double coefficient(Call& call, const Value& matrix, const Value& key, double otherwise) {
    const Value value = call.ici.fetch(matrix, key);
    if (value.is_null())
        return otherwise;
    if (!value.is_number())
        rx_fail(core_of(call), 1301176, key.text(), call.ici.type_name(value));
    return value.number();
}

// A struct with a, b, c, d and, for the page, tx and ty; what is missing is as it is in a matrix
// that changes nothing.
rip_matrix matrix_argument(Call& call) {
    Value matrix;
    call.take("d", matrix);
    const auto& keys = static_cast<rx_script&>(call.ici).keys;
    rip_matrix result = {coefficient(call, matrix, keys.a, 1),
                         coefficient(call, matrix, keys.b, 0),
                         coefficient(call, matrix, keys.c, 0),
                         coefficient(call, matrix, keys.d, 1),
                         0,
                         0};
    if (call.native.variant == of_page) {
        result.e = coefficient(call, matrix, keys.tx, 0);
        result.f = coefficient(call, matrix, keys.ty, 0);
    }
    return result;
}

Value translate(Call& call) {
    double x, y;
    call.take("nn", x, y);
    rip_concat_matrix(core_of(call), rip_translation(x, y));
    return {};
}

Value scale(Call& call) {
    double x, y;
    if (call.count() == 1) {
        call.take("n", x);
        y = x;
    } else {
        call.take("nn", x, y);
    }
    concat(call, rip_scaling(x, y));
    return {};
}

Value rotate(Call& call) {
    double angle;
    call.take("n", angle);
    concat(call, rip_rotation(angle));
    return {};
}

Value skew(Call& call) {
    double x, y = 0;
    if (call.count() == 1)
        call.take("n", x);
    else
        call.take("nn", x, y);
    if (rip_is_right_angle(x))
        rx_fail(core_of(call), 1301158);
    if (rip_is_right_angle(y))
        rx_fail(core_of(call), 1301159);
    concat(call, rip_skewing(x, y));
    return {};
}

Value concat_matrix(Call& call) {
    concat(call, matrix_argument(call));
    return {};
}

Value set_matrix(Call& call) {
    rip_set_matrix(core_of(call), matrix_argument(call));
    return {};
}

Value make_matrix(Call& call, const rip_matrix& m) {
    const Value result = call.ici.make_struct();
    const auto& keys = static_cast<rx_script&>(call.ici).keys;
    call.ici.assign(result, keys.a, m.a);
    call.ici.assign(result, keys.b, m.b);
    call.ici.assign(result, keys.c, m.c);
    call.ici.assign(result, keys.d, m.d);
    if (call.native.variant == of_page) {
        call.ici.assign(result, keys.tx, m.e);
        call.ici.assign(result, keys.ty, m.f);
    }
    return result;
}

Value current_matrix(Call& call) {
    call.take("");
    return make_matrix(call, rip_current_matrix(core_of(call)));
}

Value font_matrix(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0) {
        const rip_linear& m = rip_current_gc(core).font_matrix;
        return make_matrix(call, {m.a, m.b, m.c, m.d, 0, 0});
    }
    const rip_matrix m = matrix_argument(call);
    rip_gc_set_font_matrix(core, {m.a, m.b, m.c, m.d});
    return {};
}

Value save_matrix(Call& call) {
    call.take("");
    rip_save_matrix(core_of(call));
    return {};
}

Value restore_matrix(Call& call) {
    call.take("");
    need(call, rip_restore_matrix(core_of(call)));
    return {};
}

constexpr rx_function table[] = {
    {"save_matrix", save_matrix},
    {"restore_matrix", restore_matrix},
    {"translate", translate},
    {"scale", scale},
    {"rotate", rotate},
    {"skew", skew},
    {"concat_matrix", concat_matrix},
    {"set_matrix", set_matrix, of_page, in_unstructured},
    {"current_matrix", current_matrix, of_page, in_unstructured},
    {"gc_font_matrix", font_matrix, of_font},
    {"gc_font_concat_matrix", concat_matrix, of_font},
    {"gc_font_rotate", rotate, of_font},
    {"gc_font_scale", scale, of_font},
    {"gc_font_skew", skew, of_font},
    {"sx", save_matrix},
    {"rx", restore_matrix},
};

} // namespace

constinit const std::span<const rx_function> matrix_functions = table;
