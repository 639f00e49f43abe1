#include "rxapi11/general/path.h"

#include "rxapi11/general/matrix.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>
#include <utility>

Ref<const rip_edge> rip_edge::make(std::span<const rip_point> points,
                                   std::span<const rip_segment> segments, bool open,
                                   bool added_line) {
    static_assert(sizeof(rip_edge) % alignof(rip_point) == 0);
    void* block =
        PoolObject::operator new(sizeof(rip_edge) + points.size_bytes() + segments.size_bytes());
    auto* edge = ::new (block) rip_edge(uint32_t(points.size()), uint32_t(segments.size()));
    auto* tail = reinterpret_cast<char*>(edge + 1);
    if (!points.empty())
        std::memcpy(tail, points.data(), points.size_bytes());
    if (!segments.empty())
        std::memcpy(tail + points.size_bytes(), segments.data(), segments.size_bytes());
    edge->open = open;
    edge->added_line = added_line;
    edge->box =
        points.empty() ? rip_box{} : rip_box{points[0].x, points[0].y, points[0].x, points[0].y};
    for (const rip_point& p : points) {
        edge->box.x0 = std::min(edge->box.x0, p.x);
        edge->box.y0 = std::min(edge->box.y0, p.y);
        edge->box.x1 = std::max(edge->box.x1, p.x);
        edge->box.y1 = std::max(edge->box.y1, p.y);
    }
    return Ref<const rip_edge>(edge);
}

rip_box rip_path_bbox(const rip_path& path) {
    rip_box box = {unbounded, unbounded, -unbounded, -unbounded};
    for (const auto& edge : path.edges) {
        box.x0 = std::min(box.x0, edge->box.x0);
        box.y0 = std::min(box.y0, edge->box.y0);
        box.x1 = std::max(box.x1, edge->box.x1);
        box.y1 = std::max(box.y1, edge->box.y1);
    }
    return box;
}

std::optional<rip_box> rip_path_as_rect(const rip_path& path) {
    if (path.edges.empty())
        return std::nullopt;
    const rip_edge& edge = *path.edges[0];
    if (edge.points().size() != 5 || edge.segments().size() != 4)
        return std::nullopt;

    // Taken from the corner where a vertical side begins.
    constexpr float tolerance = 0.1f;
    const std::span<const rip_point> points = edge.points();
    const size_t start = std::fabs(points[0].x - points[1].x) > tolerance ? 1 : 0;
    const auto corner = [&](size_t i) { return points[(start + i) % 4]; };
    if (!(std::fabs(corner(0).x - corner(1).x) <= tolerance &&
          std::fabs(corner(1).y - corner(2).y) <= tolerance &&
          std::fabs(corner(2).x - corner(3).x) <= tolerance &&
          std::fabs(corner(3).y - corner(0).y) <= tolerance))
        return std::nullopt;
    const auto [x0, x1] = std::minmax({corner(0).x, corner(2).x});
    const auto [y0, y1] = std::minmax({corner(0).y, corner(1).y});
    return rip_box{x0, y0, x1, y1};
}

namespace {

template <typename MakeEdge>
Ref<const rip_path> derive(const rip_path& path, MakeEdge make_edge) {
    Ref<rip_path> derived = make_counted<rip_path>();
    derived->edges.reserve(path.edges.size());
    for (const auto& edge : path.edges)
        derived->edges.push_back(make_edge(*edge));
    return derived;
}

template <typename MapPoint>
Ref<const rip_path> map_points(const rip_path& path, MapPoint map_point) {
    pool_vector<rip_point> points;
    return derive(path, [&](const rip_edge& edge) {
        points.clear();
        for (rip_point p : edge.points())
            points.push_back(map_point(p));
        return rip_edge::make(points, edge.segments(), edge.open, edge.added_line);
    });
}

Ref<const rip_edge> reversed(const rip_edge& edge) {
    pool_vector<rip_point> points(edge.points().rbegin(), edge.points().rend());
    pool_vector<rip_segment> segments(edge.segments().rbegin(), edge.segments().rend());
    // The line that closes an open edge stays the last one, so that a stroke still leaves it out.
    if (edge.open && edge.added_line) {
        std::rotate(points.begin(), points.begin() + 1, points.end());
        points.back() = points.front();
        std::rotate(segments.begin(), segments.begin() + 1, segments.end());
    }
    return rip_edge::make(points, segments, edge.open, edge.added_line);
}

} // namespace

Ref<const rip_path> rip_path_concat(const rip_path& first, const rip_path& second) {
    Ref<rip_path> both = make_counted<rip_path>(first);
    both->edges.insert(both->edges.end(), second.edges.begin(), second.edges.end());
    return both;
}

Ref<const rip_path> rip_path_reverse(const rip_path& path) {
    return derive(path, reversed);
}

Ref<const rip_path> rip_path_offset(const rip_path& path, float dx, float dy) {
    return map_points(path, [&](rip_point p) { return rip_point{p.x + dx, p.y + dy}; });
}

Ref<const rip_path> rip_path_transform(const rip_path& path, const rip_matrix& matrix) {
    return map_points(path, [&](rip_point p) {
        const rip_double_point mapped = rip_map(matrix, p.x, p.y);
        return rip_point{float(mapped.x), float(mapped.y)};
    });
}

std::vector<double> rip_edge_curves(const rip_edge& edge, const rip_matrix& matrix) {
    std::vector<double> numbers;
    const auto add = [&](rip_point p) {
        const rip_double_point mapped = rip_map(matrix, p.x, p.y);
        numbers.insert(numbers.end(), {mapped.x, mapped.y});
    };
    const size_t shown = edge.segments().size() - (edge.open && edge.added_line);
    const rip_point* p = edge.points().data();
    add(*p);
    for (rip_segment segment : edge.segments().first(shown)) {
        const bool curve = segment == rip_segment::cubic;
        add(curve ? p[1] : p[0]);
        add(curve ? p[2] : p[1]);
        p += curve ? 3 : 1;
        add(*p);
    }
    return numbers;
}

size_t rip_path_size(const rip_path& path) {
    size_t size = 8 + 4 * path.edges.size();
    for (const auto& edge : path.edges)
        size += 32 + 8 * edge->points().size() + edge->segments().size();
    return size;
}

void rip_path_builder::move_to(rip_point p) {
    points.assign(1, p);
    segments.clear();
}

// Points and segments have to fit each other even after memory ran out in between.
void rip_path_builder::make_room() {
    if (points.capacity() - points.size() < 3)
        points.reserve(2 * points.size() + 16);
    if (segments.capacity() == segments.size())
        segments.reserve(2 * segments.size() + 16);
}

void rip_path_builder::line_to(rip_point p) {
    make_room();
    points.push_back(p);
    segments.push_back(rip_segment::line);
}

void rip_path_builder::curve_to(rip_point control1, rip_point control2, rip_point end) {
    if (control1 == points.back() && control2 == end)
        return line_to(end);
    make_room();
    points.insert(points.end(), {control1, control2, end});
    segments.push_back(rip_segment::cubic);
}

void rip_path_builder::end_edge(bool open) {
    const bool added_line = points.back() != points.front();
    if (added_line)
        line_to(points.front());
    edges.push_back(rip_edge::make(points, segments, open, added_line));
    points.clear();
    segments.clear();
}

Ref<const rip_path> rip_path_builder::take() {
    Ref<rip_path> path = make_counted<rip_path>();
    path->edges = std::exchange(edges, {});
    return path;
}

void rip_path_builder::clear() {
    points.clear();
    segments.clear();
    edges.clear();
}
