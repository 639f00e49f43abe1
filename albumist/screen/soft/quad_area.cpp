#include "albumist/screen/soft/quad_area.h"

#include "albumist/screen/matrix.h"
#include "albumist/screen/soft/reach.h"

namespace {

struct Range {
    double low = DBL_MAX;
    double high = -DBL_MAX;

    void Add(double x) {
        low = std::min(low, x);
        high = std::max(high, x);
    }
};

vwd_quad InOrderAround(const vwd_quad& quad) {
    return {quad[0], quad[1], quad[3], quad[2]};
}

// How far a polygon reaches to both sides between two heights, which may be the same.
Range Between(std::span<const vwd_point> corners, double y0, double y1) {
    Range range;
    for (size_t i = 0; i < corners.size(); ++i) {
        vwd_point p = corners[i];
        vwd_point q = corners[(i + 1) % corners.size()];
        if (p.y > q.y)
            std::swap(p, q);
        if (q.y < y0 || p.y > y1)
            continue;
        const auto at = [&](double y) {
            return q.y > p.y ? p.x + (y - p.y) / (q.y - p.y) * (q.x - p.x) : p.x;
        };
        range.Add(p.y < y0 ? at(y0) : p.x);
        range.Add(q.y > y1 ? at(y1) : q.x);
    }
    return range;
}

int Down(double x, int grain) {
    return vwd_floor_to_int(x / grain) * grain;
}
int Up(double x, int grain) {
    return vwd_ceil_to_int(x / grain) * grain;
}

// Whether one side stands upright and the other one lies level, both long enough to matter.
bool IsUpright(const vwd_point& corner, const vwd_point& down, const vwd_point& across, int grain) {
    return std::fabs(down.x - corner.x) < grain / 4.0 &&
           std::fabs(down.y - corner.y) > grain / 2.0 &&
           std::fabs(across.y - corner.y) < grain / 4.0 &&
           std::fabs(across.x - corner.x) > grain / 2.0;
}

// The pixels inside all four sides.
vwd_rect InnerRect(vwd_quad quad) {
    std::sort(quad.begin(), quad.end(), [](auto& p, auto& q) { return p.x < q.x; });
    vwd_rect rect;
    rect.x0 = vwd_ceil_to_int(quad[1].x);
    rect.x1 = vwd_floor_to_int(quad[2].x);
    std::sort(quad.begin(), quad.end(), [](auto& p, auto& q) { return p.y < q.y; });
    rect.y0 = vwd_ceil_to_int(quad[1].y);
    rect.y1 = vwd_floor_to_int(quad[2].y);
    return rect;
}

} // namespace

vwd_quad vwd_map_rect(const vwd_real_rect& rect, const vwd_matrix& matrix) {
    return {vwd_mx_apply(matrix, {rect.x0, rect.y0}), vwd_mx_apply(matrix, {rect.x0, rect.y1}),
            vwd_mx_apply(matrix, {rect.x1, rect.y0}), vwd_mx_apply(matrix, {rect.x1, rect.y1})};
}

vwd_rect vwd_quad_box(const vwd_quad& quad) {
    Range x;
    Range y;
    for (const vwd_point& p : quad) {
        x.Add(p.x);
        y.Add(p.y);
    }
    return {vwd_floor_to_int(x.low), vwd_floor_to_int(y.low), vwd_ceil_to_int(x.high),
            vwd_ceil_to_int(y.high)};
}

vwd_area vwd_area_of_convex_inner(vwd_context& context, std::span<const vwd_point> corners,
                                  int grain, const vwd_rect& within) {
    if (corners.size() < 3)
        return {};
    std::vector<vwd_rect> rects;
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &vwd_point::y);
    const int first = std::max(Up(top.y, grain), Down(within.y0, grain));
    for (int y = first; y + grain <= bottom.y && y < within.y1; y += grain) {
        // The sides are straight or bend outwards: the band is narrowest at its ends.
        const Range above = Between(corners, y, y);
        const Range below = Between(corners, y + grain, y + grain);
        rects.push_back(vwd_common({Up(std::max(above.low, below.low), grain), y,
                                    Down(std::min(above.high, below.high), grain), y + grain},
                                   within));
    }
    return vwd_area_from_rects(context, rects);
}

vwd_area vwd_area_of_quad_inner(vwd_context& context, const vwd_quad& quad, int grain,
                                const vwd_rect& within) {
    if (IsUpright(quad[0], quad[1], quad[2], grain) || IsUpright(quad[0], quad[2], quad[1], grain))
        return vwd_area_of(vwd_common(InnerRect(quad), within));
    return vwd_area_of_convex_inner(context, InOrderAround(quad), grain, within);
}

vwd_area vwd_area_of_quad_outer(vwd_context& context, const vwd_quad& quad, int grain,
                                const vwd_rect& within) {
    const vwd_rect whole = vwd_quad_box(quad);
    const vwd_rect box = vwd_common(whole, within);
    std::vector<vwd_rect> rects;
    if (whole.x1 - whole.x0 <= grain || whole.y1 - whole.y0 <= grain)
        rects.push_back(box);
    else
        for (int y = Down(box.y0, grain); y < box.y1; y += grain) {
            const Range range = Between(InOrderAround(quad), y, y + grain);
            rects.push_back(
                vwd_common({Down(range.low, grain), y, Up(range.high, grain), y + grain}, box));
        }
    return vwd_area_from_rects(context, rects);
}
