// The paint and the stroke style that the current graphics state asks for.
#include "rxapi11/rip/state_record.h"

#include <algorithm>

namespace {

constexpr int32_t cmy_space = 15;

// A colour of the current state as the renderer wants it. False with an error pending.
bool to_render_space(Core& core, rip_render_info& state, const rip_colour& colour,
                     rip_rgb& result) {
    const rip_gc& gc = rip_current_gc(core);
    std::array<float, 8> given{};
    std::copy(colour.values.begin(), colour.values.end(), given.begin());
    const bool inks = gc.space.space == csc_cmyk_image_setter;
    if (inks) {
        const float black = given[3];
        for (size_t i = 0; i < 3; i++)
            given[i] = black + (1 - black) * given[i];
    }
    if (!state.to_render_space) {
        state.to_render_space =
            inks ? csc_map_to_render_space(core, cmy_space, nullptr)
                 : csc_map_to_render_space(core, gc.space.space, gc.space.map.get());
        if (!state.to_render_space)
            return false;
    }

    std::array<float, 8> converted{};
    if (!csc_convert_color(core, *state.to_render_space, given.data(), converted.data()))
        return false;
    const std::span<const csc_range> ranges = csc_map_output_ranges(*state.to_render_space);
    for (size_t i = 0; i < 3; i++) {
        const csc_range range = i < ranges.size() ? ranges[i] : csc_range{0, 1};
        result[i] =
            (std::clamp(converted[i], range.min, range.max) - range.min) / (range.max - range.min);
    }
    return true;
}

rip_point to_device(const rip_matrix& matrix, rip_point p) {
    const rip_double_point mapped = rip_map(matrix, p.x, p.y);
    return {float(mapped.x), float(mapped.y)};
}

// The ends of a blend on the device. Colours are equal along lines across the blend; a skewed
// matrix turns these lines, and the end moves so that the blend still runs square to them.
void blend_axis(const rip_matrix& matrix, rip_point from, rip_point to, rip_point& device_from,
                rip_point& device_to) {
    const rip_double_point start = rip_map(matrix, from.x, from.y);
    rip_double_point end = rip_map(matrix, to.x, to.y);
    const rip_double_point across =
        rip_map_vector(matrix, double(from.y) - to.y, double(to.x) - from.x);
    const double length = across.x * across.x + across.y * across.y;
    if (length > 1e-10) {
        const double t = (across.x * (start.x - end.x) + across.y * (start.y - end.y)) / length;
        if (std::fabs(t) > 1e-10) {
            end.x += t * across.x;
            end.y += t * across.y;
        }
    }
    device_from = {float(start.x), float(start.y)};
    device_to = {float(end.x), float(end.y)};
}

} // namespace

Ref<const rip_paint> rip_current_paint(Core& core) {
    rip_render_info& state = core.state<rip_render_info>();
    const rip_gc& gc = rip_current_gc(core);
    const rip_matrix& matrix = rip_current_matrix(core);

    if ((gc.colour.kind == rip_paint_kind::tile) != (gc.opacity.kind == rip_paint_kind::tile)) {
        error_issue(core, 1301036);
        return nullptr;
    }
    if (const int32_t space = csc_render_space_index(core); space != state.render_space) {
        state.forget_derived();
        state.render_space = space;
    }
    if (state.paint)
        return state.paint;

    rip_paint paint;
    paint.colour_kind = gc.colour.kind;
    paint.opacity_kind = gc.opacity.kind;
    paint.colour_space = state.render_space;
    paint.opacity = gc.opacity.first;
    paint.end_opacity = gc.opacity.last;
    if (gc.colour.kind == rip_paint_kind::tile) {
        paint.tile = gc.colour.tile;
        paint.tile_origin = to_device(matrix, gc.colour.from);
    } else if (!to_render_space(core, state, gc.colour.first, paint.colour)) {
        return nullptr;
    }
    if (gc.colour.kind == rip_paint_kind::blend || gc.colour.kind == rip_paint_kind::edge_blend)
        if (!to_render_space(core, state, gc.colour.last, paint.end_colour))
            return nullptr;
    if (gc.colour.kind == rip_paint_kind::blend)
        blend_axis(matrix, gc.colour.from, gc.colour.to, paint.colour_from, paint.colour_to);
    if (gc.opacity.kind == rip_paint_kind::blend)
        blend_axis(matrix, gc.opacity.from, gc.opacity.to, paint.opacity_from, paint.opacity_to);

    state.paint = rip_intern_paint(core, paint);
    return state.paint;
}

Ref<const rip_stroke_style> rip_current_stroke_style(Core& core) {
    rip_render_info& state = core.state<rip_render_info>();
    if (!state.stroke) {
        const rip_gc& gc = rip_current_gc(core);
        const rip_matrix& matrix = rip_current_matrix(core);
        rip_stroke_style style;
        style.draw_style = gc.draw_style;
        style.width = gc.stroke_width;
        style.miter_limit = gc.miter_limit;
        style.join = gc.join;
        style.cap = gc.cap;
        style.dash_offset = gc.dash.offset;
        style.dashes = gc.dash.lengths;
        style.matrix = {matrix.a, matrix.b, matrix.c, matrix.d};
        state.stroke = rip_intern_stroke_style(core, style);
    }
    return state.stroke;
}
