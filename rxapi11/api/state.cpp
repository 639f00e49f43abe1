// Graphics state and matrices.
#include "rxapi11/rip/state.h"
#include "rxapi11/api/guard.h"

namespace {

// Runs a setter that cannot fail but for lack of memory.
template <typename Work>
int set(Work work) {
    return exported([&](Core& core) {
        work(core);
        return true;
    });
}

rip_colour three(double a, double b, double c) {
    return {{float(a), float(b), float(c)}, 3};
}
rip_colour four(double a, double b, double c, double d) {
    return {{float(a), float(b), float(c), float(d)}, 4};
}
rip_point point(double x, double y) {
    return {float(x), float(y)};
}

int set_flat(const rip_colour& colour) {
    return set([&](Core& core) { rip_gc_set_color(core, {.first = colour}); });
}
int set_blend(const rip_colour& first, rip_point from, const rip_colour& last, rip_point to) {
    return set([&](Core& core) {
        rip_gc_set_color(core, {rip_paint_kind::blend, first, last, from, to});
    });
}
int set_edge_blend(const rip_colour& edge, const rip_colour& inside) {
    return set([&](Core& core) {
        rip_gc_set_color(core, {.kind = rip_paint_kind::edge_blend, .first = edge, .last = inside});
    });
}

// False with the error of the axis whose skew would be endless.
bool can_skew(Core& core, double x_angle, double y_angle) {
    if (rip_is_right_angle(x_angle))
        return error_issue(core, 1201009);
    return !rip_is_right_angle(y_angle) || error_issue(core, 1201010);
}

int concat(const rip_matrix& matrix) {
    return set([&](Core& core) { rip_concat_matrix(core, matrix); });
}

int concat_font(const rip_matrix& m) {
    return set([&](Core& core) { rip_gc_font_concat_matrix(core, {m.a, m.b, m.c, m.d}); });
}

} // namespace

int RX_gc_save() {
    return set(rip_gc_save);
}
int RX_gc_restore() {
    return exported(rip_gc_restore);
}
int RX_gc_default() {
    return RX_gc_default_gcnum(0);
}
int RX_gc_default_gcnum(int state) {
    return set([&](Core& core) { rip_gc_default(core, state); });
}
int RX_gc_clear() {
    return set(rip_gc_clear);
}
int RX_gc_copy(int group, int to, int from) {
    return exported([&](Core& core) { return rip_gc_copy(core, group, to, from); });
}
int RX_gc_swap(int group, int a, int b) {
    return exported([&](Core& core) { return rip_gc_swap(core, group, a, b); });
}
int RX_gc_choice_num(int choice) {
    return set([&](Core& core) { rip_gc_set_choice_num(core, choice); });
}

int RX_gc_color_flat(double r, double g, double b) {
    return set_flat(three(r, g, b));
}
int RX_gc_color_flat_cmyk(double c, double m, double y, double k) {
    return set_flat(four(c, m, y, k));
}
int RX_gc_color_blend(double r0, double g0, double b0, double x0, double y0, double r1, double g1,
                      double b1, double x1, double y1) {
    return set_blend(three(r0, g0, b0), point(x0, y0), three(r1, g1, b1), point(x1, y1));
}
int RX_gc_color_blend_cmyk(double c0, double m0, double y0, double k0, double px0, double py0,
                           double c1, double m1, double y1, double k1, double px1, double py1) {
    return set_blend(four(c0, m0, y0, k0), point(px0, py0), four(c1, m1, y1, k1), point(px1, py1));
}
int RX_gc_color_edge_blend(double r0, double g0, double b0, double r1, double g1, double b1) {
    return set_edge_blend(three(r0, g0, b0), three(r1, g1, b1));
}
int RX_gc_color_edge_blend_cmyk(double c0, double m0, double y0, double k0, double c1, double m1,
                                double y1, double k1) {
    return set_edge_blend(four(c0, m0, y0, k0), four(c1, m1, y1, k1));
}
int RX_gc_tile(tile_image* tile, double x, double y) {
    return set([&](Core& core) {
        rip_gc_set_color(
            core,
            {.kind = rip_paint_kind::tile, .from = point(x, y), .tile = Ref<tile_image>(tile)});
    });
}

int RX_gc_opacity_flat(double opacity) {
    return set([&](Core& core) { rip_gc_set_opacity(core, {.first = float(opacity)}); });
}
int RX_gc_opacity_blend(double o0, double x0, double y0, double o1, double x1, double y1) {
    return set([&](Core& core) {
        rip_gc_set_opacity(
            core, {rip_paint_kind::blend, float(o0), float(o1), point(x0, y0), point(x1, y1)});
    });
}
int RX_gc_opacity_edge_blend(double o0, double o1) {
    return set([&](Core& core) {
        rip_gc_set_opacity(
            core, {.kind = rip_paint_kind::edge_blend, .first = float(o0), .last = float(o1)});
    });
}
int RX_gc_cspace(const char* colour_space) {
    return exported([&](Core& core) {
        const int space = csc_standard_space_index(colour_space ? colour_space : "");
        if (!space)
            return error_issue(core, 1201014, colour_space);
        rip_gc_set_cspace(core, space, nullptr);
        return true;
    });
}

int RX_gc_draw_style(int style) {
    return set([&](Core& core) { rip_gc_set_draw_style(core, rip_draw_style(style)); });
}
int RX_get_gc_draw_style() {
    return exported([](Core& core) {
        const int style = int(rip_current_gc(core).draw_style);
        return style >= RX_ODD_EVEN && style <= RX_STROKED ? style : 0;
    });
}
int RX_gc_stroke_width(double width) {
    return set([&](Core& core) { rip_gc_set_stroke_width(core, float(width)); });
}
double RX_get_gc_stroke_width() {
    return exported([](Core& core) { return double(rip_current_gc(core).stroke_width); });
}
int RX_gc_miter_limit(double limit) {
    return set([&](Core& core) { rip_gc_set_miter_limit(core, float(limit)); });
}
int RX_gc_line_cap_style(int cap) {
    return set([&](Core& core) { rip_gc_set_line_cap_style(core, rip_cap(cap)); });
}
int RX_gc_line_join_style(int join) {
    return set([&](Core& core) { rip_gc_set_line_join_style(core, rip_join(join)); });
}
int RX_gc_dash(float offset, int count, const float* lengths) {
    const size_t given = lengths && count > 0 ? size_t(count) : 0;
    return set([&](Core& core) { rip_gc_set_dash(core, offset, {lengths, given}); });
}
int RX_gc_set_antialiasing(int on) {
    return set([&](Core& core) { rip_gc_set_antialiasing(core, on != 0); });
}
int RX_gc_image_transform_style(int filter, int width, int height, int flag) {
    rip_image_style style;
    style.filter = filter;
    if (width != 0 && height != 0)
        style = {flag != 0, int16_t(width), int16_t(height), filter};
    return set([&](Core& core) { rip_gc_set_image_transform_style(core, style); });
}

int RX_gc_font_matrix(double a, double b, double c, double d) {
    return set([&](Core& core) { rip_gc_set_font_matrix(core, {a, b, c, d}); });
}
int RX_gc_font_concat_matrix(double a, double b, double c, double d) {
    return concat_font({a, b, c, d, 0, 0});
}
int RX_gc_font_scale(double sx, double sy) {
    return concat_font(rip_scaling(sx, sy));
}
int RX_gc_font_rotate(double angle) {
    return concat_font(rip_rotation(angle));
}
int RX_gc_font_skew(double x_angle, double y_angle) {
    return exported([&](Core& core) { return can_skew(core, x_angle, y_angle); }) &&
           concat_font(rip_skewing(x_angle, y_angle));
}
int RX_gc_font_draw_style(int style) {
    return set([&](Core& core) { rip_gc_set_font_draw_style(core, rip_draw_style(style)); });
}
int RX_get_gc_font_draw_style() {
    return exported([](Core& core) { return int(rip_current_gc(core).font_draw_style); });
}
int RX_gc_type_direction(int vertical) {
    return set([&](Core& core) { rip_gc_set_type_direction(core, vertical != 0); });
}

int RX_set_matrix(const RX_Matrix* m) {
    return set([&](Core& core) { rip_set_matrix(core, {m->a, m->b, m->c, m->d, m->e, m->f}); });
}
int RX_concat_matrix(double a, double b, double c, double d, double e, double f) {
    return concat({a, b, c, d, e, f});
}
int RX_current_matrix(RX_Matrix* matrix) {
    return set([&](Core& core) {
        const rip_matrix& m = rip_current_matrix(core);
        *matrix = {m.a, m.b, m.c, m.d, m.e, m.f};
    });
}
int RX_current_font_matrix(double* matrix) {
    return set([&](Core& core) {
        const rip_linear& m = rip_current_gc(core).font_matrix;
        matrix[0] = m.a;
        matrix[1] = m.b;
        matrix[2] = m.c;
        matrix[3] = m.d;
    });
}
int RX_save_matrix() {
    return set(rip_save_matrix);
}
int RX_restore_matrix() {
    return exported(rip_restore_matrix);
}
int RX_translate(double tx, double ty) {
    return concat(rip_translation(tx, ty));
}
int RX_scale(double sx, double sy) {
    return concat(rip_scaling(sx, sy));
}
int RX_rotate(double angle) {
    return concat(rip_rotation(angle));
}
int RX_skew(double x_angle, double y_angle) {
    return exported([&](Core& core) { return can_skew(core, x_angle, y_angle); }) &&
           concat(rip_skewing(x_angle, y_angle));
}
