// The colour and the opacity of what is drawn next. Without arguments these functions answer what
// is set, in the form in which it can be set.
#include "rxapi11/ici/functions.h"
#include "rxapi11/rip/state.h"

namespace {

using ici::Call;
using ici::Value;

rip_colour colour_at(Call& call, size_t first, size_t count) {
    rip_colour colour;
    colour.count = int32_t(count);
    for (size_t i = 0; i < count; i++)
        colour.values[i] = float(number_at(call, first + i));
    return colour;
}

float opacity_at(Call& call, size_t index) {
    const double opacity = number_at(call, index);
    if (!(opacity >= 0 && opacity <= 1))
        call.bad_argument(index);
    return float(opacity);
}

rip_point point_at(Call& call, size_t first) {
    const double x = number_at(call, first);
    return {float(x), float(number_at(call, first + 1))};
}

// The arguments tile, x, y.
template <typename Source>
Source tile_source(Call& call) {
    return {.kind = rip_paint_kind::tile,
            .from = point_at(call, 1),
            .tile = rx_argument<tile_image>(call, 0)};
}

void push(Call& call, const Value& array, float value) {
    call.ici.push(array, double(value));
}
void push(Call& call, const Value& array, const rip_colour& colour) {
    for (size_t i = 0; i < size_t(colour.count); i++)
        push(call, array, colour.values[i]);
}
void push(Call& call, const Value& array, rip_point point) {
    push(call, array, point.x);
    push(call, array, point.y);
}

template <typename Source>
Value describe(Call& call, const Source& source) {
    const Value array = call.ici.make_array(12);
    switch (source.kind) {
    case rip_paint_kind::flat:
        push(call, array, source.first);
        break;
    case rip_paint_kind::blend:
        push(call, array, source.first);
        push(call, array, source.from);
        push(call, array, source.last);
        push(call, array, source.to);
        break;
    case rip_paint_kind::edge_blend:
        push(call, array, source.first);
        push(call, array, source.last);
        break;
    case rip_paint_kind::tile:
        call.ici.push(array, rx_make_object(call.ici, source.tile));
        push(call, array, source.from);
        break;
    }
    return array;
}

Value gc_color(Call& call) {
    Core& core = core_of(call);
    const size_t count = call.count();
    switch (count) {
    case 0:
        return describe(call, rip_current_gc(core).colour);
    case 3:
        if (call[0].is(ici::Kind::Handle)) {
            rip_gc_set_color(core, tile_source<rip_colour_source>(call));
            return {};
        }
        [[fallthrough]];
    case 4:
        rip_gc_set_color(core, {.first = colour_at(call, 0, count)});
        return {};
    case 6:
    case 8:
        rip_gc_set_color(core, {.kind = rip_paint_kind::edge_blend,
                                .first = colour_at(call, 0, count / 2),
                                .last = colour_at(call, count / 2, count / 2)});
        return {};
    case 10:
    case 12: {
        const size_t channels = count / 2 - 2;
        rip_gc_set_color(core, {.kind = rip_paint_kind::blend,
                                .first = colour_at(call, 0, channels),
                                .last = colour_at(call, channels + 2, channels),
                                .from = point_at(call, channels),
                                .to = point_at(call, 2 * channels + 2)});
        return {};
    }
    default:
        call.bad_count(10);
    }
}

Value gc_opacity(Call& call) {
    Core& core = core_of(call);
    switch (call.count()) {
    case 0:
        return describe(call, rip_current_gc(core).opacity);
    case 1:
        rip_gc_set_opacity(core, {.first = opacity_at(call, 0)});
        return {};
    case 2:
        rip_gc_set_opacity(core, {.kind = rip_paint_kind::edge_blend,
                                  .first = opacity_at(call, 0),
                                  .last = opacity_at(call, 1)});
        return {};
    case 3:
        rip_gc_set_opacity(core, tile_source<rip_opacity_source>(call));
        return {};
    case 6:
        rip_gc_set_opacity(core, {.kind = rip_paint_kind::blend,
                                  .first = opacity_at(call, 0),
                                  .last = opacity_at(call, 3),
                                  .from = point_at(call, 1),
                                  .to = point_at(call, 4)});
        return {};
    default:
        call.bad_count(6);
    }
}

Value gc_cspace(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return call.ici.make_string(csc_standard_space_name(rip_current_gc(core).space.space));
    std::string_view name;
    call.take("s", name);
    const int space = csc_standard_space_index(name);
    if (!space)
        call.bad_argument(0);
    rip_gc_set_cspace(core, space, nullptr);
    return {};
}

constexpr rx_function table[] = {
    {"gc_color", gc_color}, {"gc_opacity", gc_opacity}, {"gc_cspace", gc_cspace},
    {"gc", gc_color},       {"go", gc_opacity},
};

} // namespace

constinit const std::span<const rx_function> paint_functions = table;
