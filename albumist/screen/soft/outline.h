// Turns paths into polygons: curves become short lines, and strokes the outline of their line.
#pragma once

#include "albumist/screen/vwd_int.h"

// Each polygon ends where it began.
using vwd_polygon = std::vector<vwd_float_point>;

constexpr double vwd_flatness = 0.375; // How far lines may lie from their curve, in pixels.

std::vector<vwd_polygon> vwd_outline_fill(const vwd_path& path, const vwd_matrix& device);
// Where dashes are looked at. Those of a long line that lie elsewhere are left out.
struct vwd_dash_view {
    vwd_rect box;
    bool all = true; // Whether none was left out.
};
// The path must have a pen. It is drawn in the pen's own space, which `pen` maps to the output.
std::vector<vwd_polygon> vwd_outline_stroke(vwd_context& context, const vwd_path& path,
                                            const vwd_matrix& device, const vwd_matrix2& pen,
                                            vwd_dash_view& view);

// ---- Shared by both

// One piece of a contour.
struct vwd_curve {
    vwd_point points[4];
};

// A contour's pieces as they are on the output. An open one is closed by a line for filling only.
std::vector<vwd_curve> vwd_contour_curves(const vwd_stored_contour& contour,
                                          const vwd_matrix& device, bool close);

// Appends the start points of the lines that replace a curve. `is_flat` decides when one line does.
template <typename IsFlat>
void vwd_flatten(vwd_curve curve, const IsFlat& is_flat, std::vector<vwd_float_point>& out,
                 int depth = 0) {
    constexpr int deepest = 16; // Broken numbers must not go on for ever.
    const auto middle = [](vwd_point p, vwd_point q) {
        return vwd_point{(p.x + q.x) / 2, (p.y + q.y) / 2};
    };
    auto& p = curve.points;
    for (; depth < deepest && !is_flat(curve); ++depth) {
        const vwd_point centre = middle(p[1], p[2]);
        const vwd_point left = middle(p[0], p[1]);
        const vwd_point right = middle(p[2], p[3]);
        const vwd_point left2 = middle(left, centre);
        const vwd_point right2 = middle(centre, right);
        const vwd_point split = middle(left2, right2);
        vwd_flatten({{p[0], left, left2, split}}, is_flat, out, depth + 1);
        curve = {{split, right2, right, p[3]}};
    }
    out.push_back({static_cast<float>(p[0].x), static_cast<float>(p[0].y)});
}

// Drops points that hardly differ from their neighbour. The first and the last one stay.
void vwd_drop_repeated_points(std::vector<vwd_float_point>& points);
