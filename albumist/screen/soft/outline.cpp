#include "albumist/screen/soft/outline.h"

namespace {

vwd_point Minus(vwd_point a, vwd_point b) {
    return {a.x - b.x, a.y - b.y};
}
double Dot(vwd_point a, vwd_point b) {
    return a.x * b.x + a.y * b.y;
}
double Cross(vwd_point a, vwd_point b) {
    return a.x * b.y - a.y * b.x;
}
bool IsShort(vwd_point v, double limit) {
    return std::fabs(v.x) < limit && std::fabs(v.y) < limit;
}

// No point of the curve may lie far from the line between its ends, nor beyond them.
bool IsFlat(const vwd_curve& curve) {
    const auto& p = curve.points;
    const vwd_point chord = Minus(p[3], p[0]);
    const vwd_point first = Minus(p[1], p[0]);
    const vwd_point second = Minus(p[2], p[0]);
    constexpr double half = vwd_flatness / 2;
    if (IsShort(chord, half))
        return IsShort(first, half) && IsShort(Minus(p[2], p[3]), half);
    const double length2 = Dot(chord, chord);
    const double limit = length2 * vwd_flatness * vwd_flatness;
    const auto off_line = [&](vwd_point v) { return Cross(chord, v) * Cross(chord, v) > limit; };
    const auto beyond = [&](vwd_point v) { return Dot(chord, v) < 0 || Dot(chord, v) > length2; };
    return !off_line(first) && !off_line(second) && !beyond(first) && !beyond(second);
}

bool Near(const vwd_float_point& a, const vwd_float_point& b) {
    constexpr float apart = 1.0f / 64;
    return std::fabs(a.x - b.x) < apart && std::fabs(a.y - b.y) < apart;
}

} // namespace

std::vector<vwd_curve> vwd_contour_curves(const vwd_stored_contour& contour,
                                          const vwd_matrix& device, bool close) {
    const auto map = [&](vwd_point p) {
        const vwd_point mapped = vwd_mx_apply(device, p);
        return vwd_point{static_cast<float>(mapped.x), static_cast<float>(mapped.y)};
    };
    const auto& points = contour.points;
    std::vector<vwd_curve> curves;
    for (size_t i = 0; i + 1 < points.size(); ++i)
        curves.push_back({{map(points[i].at), map(points[i].out), map(points[i + 1].in),
                           map(points[i + 1].at)}});
    if (!close)
        return curves;
    const vwd_point first = map(points.front().at);
    const vwd_point last = map(points.back().at);
    if (contour.open)
        curves.push_back({{last, last, first, first}});
    else
        curves.push_back({{last, map(points.back().out), map(points.front().in), first}});
    return curves;
}

void vwd_drop_repeated_points(std::vector<vwd_float_point>& points) {
    if (points.size() < 2)
        return;
    const vwd_float_point last = points.back();
    size_t kept = 1;
    for (size_t i = 1; i + 1 < points.size(); ++i)
        if (!Near(points[i], points[kept - 1]))
            points[kept++] = points[i];
    while (kept > 1 && Near(points[kept - 1], last))
        --kept;
    points.resize(kept);
    if (kept > 1 || !Near(points[0], last))
        points.push_back(last);
}

std::vector<vwd_polygon> vwd_outline_fill(const vwd_path& path, const vwd_matrix& device) {
    std::vector<vwd_polygon> polygons;
    for (const vwd_stored_contour& contour : path.contours) {
        vwd_polygon polygon;
        for (const vwd_curve& curve : vwd_contour_curves(contour, device, true))
            vwd_flatten(curve, IsFlat, polygon);
        polygon.push_back(polygon.front());
        vwd_drop_repeated_points(polygon);
        polygons.push_back(std::move(polygon));
    }
    return polygons;
}
