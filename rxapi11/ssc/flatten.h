// Curves to lines: every outline becomes a row of points before it is scanned.
#pragma once

#include "rxapi11/general/geometry.h"
#include "rxapi11/general/path.h"

#include <algorithm>
#include <cmath>

using ssc_points = pool_vector<rip_point>;

struct ssc_vector {
    double x, y;
    friend ssc_vector operator+(ssc_vector a, ssc_vector b) { return {a.x + b.x, a.y + b.y}; }
    friend ssc_vector operator-(ssc_vector a, ssc_vector b) { return {a.x - b.x, a.y - b.y}; }
    friend ssc_vector operator-(ssc_vector a) { return {-a.x, -a.y}; }
};
inline double ssc_dot(ssc_vector a, ssc_vector b) {
    return a.x * b.x + a.y * b.y;
}
inline double ssc_cross(ssc_vector a, ssc_vector b) {
    return a.x * b.y - a.y * b.x;
}
inline rip_point ssc_point(ssc_vector v) {
    return {float(v.x), float(v.y)};
}

struct ssc_curve {
    ssc_vector p0, p1, p2, p3;
};

// The distance between neighbouring numbers at the outline's furthest coordinate. Nothing is gained
// by drawing curves finer than that, and curves with wild points end soon.
inline double ssc_resolution(const rip_box& box) {
    const float furthest = std::max({-box.x0, -box.y0, box.x1, box.y1, 0.0f});
    return furthest * 0x1p-23;
}

// Halvings bound the work for curves that no test accepts.
inline constexpr int ssc_most_halvings = 20;

// Adds the start of every piece of the curve that the test accepts as a line, in order. The end
// point is not added.
template <typename FlatEnough>
void ssc_flatten_curve(ssc_curve curve, const FlatEnough& flat_enough, ssc_points& points) {
    const auto middle = [](ssc_vector a, ssc_vector b) {
        return ssc_vector{(a.x + b.x) * 0.5, (a.y + b.y) * 0.5};
    };
    // The halves behind the one that is looked at, the nearest last.
    struct {
        ssc_curve curve;
        int halvings;
    } later[ssc_most_halvings];
    size_t waiting = 0;
    int halvings = ssc_most_halvings; // that are left
    while (true) {
        if (halvings > 0 && !flat_enough(curve)) {
            halvings--;
            const ssc_vector p01 = middle(curve.p0, curve.p1);
            const ssc_vector p12 = middle(curve.p1, curve.p2);
            const ssc_vector p23 = middle(curve.p2, curve.p3);
            const ssc_vector p012 = middle(p01, p12);
            const ssc_vector p123 = middle(p12, p23);
            const ssc_vector centre = middle(p012, p123);
            later[waiting++] = {{centre, p123, p23, curve.p3}, halvings};
            curve = {curve.p0, p01, p012, centre};
            continue;
        }
        points.push_back(ssc_point(curve.p0));
        if (waiting == 0)
            return;
        waiting--;
        curve = later[waiting].curve;
        halvings = later[waiting].halvings;
    }
}

// Calls `line(from)` or `curve(curve)` for each segment of an outline, every point moved by
// `offset` first, and answers the end point. The last `left_out` segments are not visited, and
// curves with points that are no numbers count as lines.
template <typename Line, typename Curve>
ssc_vector ssc_for_each_segment(const rip_edge& edge, ssc_vector offset, size_t left_out,
                                const Line& line, const Curve& curve) {
    const auto points = edge.points();
    const auto segments = edge.segments();
    const auto at = [&](size_t i) { return ssc_vector{points[i].x, points[i].y} + offset; };
    size_t p = 0;
    for (size_t i = 0; i + left_out < segments.size(); i++) {
        if (segments[i] == rip_segment::line) {
            line(at(p));
            p += 1;
        } else {
            const ssc_curve c{at(p), at(p + 1), at(p + 2), at(p + 3)};
            const ssc_vector sum = c.p0 + c.p1 + c.p2 + c.p3;
            if (std::isfinite(sum.x + sum.y))
                curve(c);
            else
                line(c.p0);
            p += 3;
        }
    }
    return at(p);
}

// A line that was only added to close an open outline is no part of its stroke.
inline size_t ssc_unstroked_segments(const rip_edge& edge) {
    return edge.open && edge.added_line && !edge.segments().empty() ? 1 : 0;
}

// The test for areas: both control points lie within the flatness of the chord and beside it.
struct ssc_fill_flat_enough {
    explicit ssc_fill_flat_enough(double flatness)
        : half(flatness * 0.5), squared(flatness * flatness) {}
    bool operator()(const ssc_curve& curve) const;

    double half;
    double squared;
};

// Fills `points` with the outline as lines, without the tiny ones.
void ssc_vectorise_edge(const rip_edge& edge, float flatness, rip_point offset, ssc_points& points);

// Drops points that are less than a 64th from the one before them in both directions. When `runs`
// tells how many points belong to each segment of the path, it is kept right: segments without
// points vanish.
void ssc_remove_tiny(ssc_points& points, pool_vector<int32_t>* runs = nullptr);
