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

// A point of a curve as the processor works on it, x and y at once.
using ssc_pair = double __attribute__((vector_size(16)));

// A part of a curve, and how often it may be halved yet.
struct ssc_curve_part {
    ssc_pair p0, p1, p2, p3;
    int halvings;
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
void ssc_flatten_curve(const ssc_curve& curve, const FlatEnough& flat_enough, ssc_points& points) {
    const auto pair = [](ssc_vector v) { return ssc_pair{v.x, v.y}; };
    const auto middle = [](ssc_pair a, ssc_pair b) { return (a + b) * 0.5; };
    // The part that is looked at lies behind those that follow it, the nearest last.
    ssc_curve_part parts[ssc_most_halvings + 1];
    ssc_curve_part* part = parts;
    *part = {pair(curve.p0), pair(curve.p1), pair(curve.p2), pair(curve.p3), ssc_most_halvings};
    while (true) {
        const auto [p0, p1, p2, p3, halvings] = *part;
        if (halvings > 0 && !flat_enough(*part)) {
            const ssc_pair p01 = middle(p0, p1);
            const ssc_pair p12 = middle(p1, p2);
            const ssc_pair p23 = middle(p2, p3);
            const ssc_pair p012 = middle(p01, p12);
            const ssc_pair p123 = middle(p12, p23);
            const ssc_pair centre = middle(p012, p123);
            *part = {centre, p123, p23, p3, halvings - 1};
            *++part = {p0, p01, p012, centre, halvings - 1};
            continue;
        }
        points.push_back({float(p0[0]), float(p0[1])});
        if (part-- == parts)
            return;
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

// The control points of a curve beside its chord, both at once: how far along it they lie and how
// far to its left, each times its length.
struct ssc_beside_chord {
    explicit ssc_beside_chord(const ssc_curve_part& c)
        : chord(c.p3 - c.p0), a(c.p1 - c.p0), b(c.p2 - c.p0),
          squared_length(chord[0] * chord[0] + chord[1] * chord[1]) {
        const ssc_pair x = {a[0], b[0]};
        const ssc_pair y = {a[1], b[1]};
        along = chord[0] * x + chord[1] * y;
        across = chord[0] * y - chord[1] * x;
    }

    ssc_pair chord, a, b;
    double squared_length;
    ssc_pair along, across;
};

// The test for areas: both control points lie within the flatness of the chord and beside it.
struct ssc_fill_flat_enough {
    explicit ssc_fill_flat_enough(double flatness)
        : half(flatness * 0.5), squared(flatness * flatness) {}
    bool operator()(const ssc_curve_part& part) const;

    double half;
    double squared;
};

// Fills `points` with the outline as lines, without the tiny ones.
void ssc_vectorise_edge(const rip_edge& edge, float flatness, rip_point offset, ssc_points& points);

// Drops points that are less than a 64th from the one before them in both directions. When `runs`
// tells how many points belong to each segment of the path, it is kept right: segments without
// points vanish.
void ssc_remove_tiny(ssc_points& points, pool_vector<int32_t>* runs = nullptr);
