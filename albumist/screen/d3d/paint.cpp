#include "albumist/screen/d3d/paint.h"

namespace {

// How far a point lies along a gradient: 0 at its start, 1 at its end.
struct Progress {
    explicit Progress(vwd_segment line) {
        constexpr double shortest_squared = 1e-16, half_step = 0.01;
        if (std::pow(line.x2 - line.x1, 2) + std::pow(line.y2 - line.y1, 2) < shortest_squared)
            line = {line.x1, line.y1 - half_step, line.x1, line.y1 + half_step};
        const double dx = line.x2 - line.x1, dy = line.y2 - line.y1;
        a = dx / (dx * dx + dy * dy);
        b = dy / (dx * dx + dy * dy);
        c = -(a * line.x1 + b * line.y1);
    }
    double At(const vwd_d3d_vertex& vertex) const {
        return std::clamp(a * vertex.x + b * vertex.y + c, 0.0, 1.0);
    }

    double a, b, c;
};

// The paint as it is where each gradient has come this far.
vwd_paint PaintAt(vwd_paint paint, uint32_t gradient, double share) {
    const auto mix = [share](uint8_t& from, uint8_t to) {
        from = static_cast<uint8_t>(std::lerp(from, to, share));
    };
    if (gradient == VWD_PAINT_ALPHA_GRADIENT) {
        mix(paint.alpha, paint.alpha2);
    } else {
        mix(paint.red, paint.red2);
        mix(paint.green, paint.green2);
        mix(paint.blue, paint.blue2);
    }
    paint.flags &= ~gradient;
    return paint;
}

Progress ProgressOf(const vwd_paint& paint, uint32_t gradient) {
    return Progress(gradient == VWD_PAINT_ALPHA_GRADIENT ? paint.alpha_segment
                                                         : paint.colour_segment);
}

void ColourVertex(vwd_d3d_vertex& vertex, vwd_paint paint, bool two_pass) {
    for (const uint32_t gradient : {VWD_PAINT_COLOUR_GRADIENT, VWD_PAINT_ALPHA_GRADIENT})
        if (paint.flags & gradient)
            paint = PaintAt(paint, gradient, ProgressOf(paint, gradient).At(vertex));
    if (two_pass)
        vertex.specular = std::exchange(paint.alpha, 255) * 0x01010101u;
    vertex.diffuse = vwd_premultiply_paint(paint);
}

// `uncut` has the gradients that may begin or end within the polygon.
void AddPieces(vwd_d3d_vertices polygon, const vwd_paint& paint, uint32_t uncut,
               vwd_d3d_batch& list) {
    if (polygon.size() < 3)
        return;
    if (uncut == 0) {
        for (vwd_d3d_vertex& vertex : polygon)
            ColourVertex(vertex, paint, list.two_pass);
        return vwd_d3d_append_as_triangles(polygon, list.vertices);
    }
    const uint32_t gradient =
        uncut & VWD_PAINT_COLOUR_GRADIENT ? VWD_PAINT_COLOUR_GRADIENT : VWD_PAINT_ALPHA_GRADIENT;
    const uint32_t rest = uncut & ~gradient;
    const auto [a, b, c] = ProgressOf(paint, gradient);
    AddPieces(vwd_d3d_cut(polygon, -a, -b, -c), PaintAt(paint, gradient, 0), rest, list);
    AddPieces(vwd_d3d_cut(vwd_d3d_cut(polygon, a, b, c), -a, -b, 1 - c), paint, rest, list);
    AddPieces(vwd_d3d_cut(polygon, a, b, c - 1), PaintAt(paint, gradient, 1), rest, list);
}

} // namespace

void vwd_d3d_apply_paint(vwd_d3d_batch& fan, const vwd_d3d_paint& paint) {
    if (!vwd_d3d_has_gradient(paint))
        return fan.SetColour(vwd_premultiply_paint(paint));
    vwd_d3d_batch list = {
        platform::D3DPT_TRIANGLELIST, {}, fan.texture, vwd_d3d_needs_two_passes(paint)};
    AddPieces(std::move(fan.vertices), paint, paint.flags & vwd_d3d_both_gradients, list);
    fan = std::move(list);
}
