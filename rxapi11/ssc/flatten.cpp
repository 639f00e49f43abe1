#include "rxapi11/ssc/flatten.h"

#include "rxapi11/ssc/scanner.h"

bool ssc_fill_flat_enough::operator()(const ssc_curve& curve) const {
    const ssc_vector chord = curve.p3 - curve.p0;
    const ssc_vector a = curve.p1 - curve.p0;
    const ssc_vector b = curve.p2 - curve.p0;
    if (std::abs(chord.x) < half && std::abs(chord.y) < half) {
        const ssc_vector c = curve.p2 - curve.p3;
        return std::abs(a.x) < half && std::abs(a.y) < half && std::abs(c.x) < half &&
               std::abs(c.y) < half;
    }
    const double length = ssc_dot(chord, chord);
    const double across_a = ssc_cross(chord, a);
    const double across_b = ssc_cross(chord, b);
    const double along_a = ssc_dot(chord, a);
    const double along_b = ssc_dot(chord, b);
    // One decision for all, which is easier to guess than six.
    return int(across_a * across_a <= squared * length) &
           int(across_b * across_b <= squared * length) & int(0 <= along_a) &
           int(along_a <= length) & int(0 <= along_b) & int(along_b <= length);
}

static void flatten(const rip_edge& edge, float flatness, ssc_vector offset, size_t left_out,
                    ssc_points& points) {
    constexpr double finest = 0.01;
    const ssc_fill_flat_enough flat_enough(
        std::max({double(flatness), finest, ssc_resolution(edge.box)}));
    points.clear();
    const ssc_vector end = ssc_for_each_segment(
        edge, offset, left_out, [&](ssc_vector from) { points.push_back(ssc_point(from)); },
        [&](const ssc_curve& curve) { ssc_flatten_curve(curve, flat_enough, points); });
    points.push_back(ssc_point(end));
    ssc_remove_tiny(points);
}

void ssc_vectorise_edge(const rip_edge& edge, float flatness, rip_point offset,
                        ssc_points& points) {
    flatten(edge, flatness, {offset.x, offset.y}, 0, points);
}

pool_vector<rip_point> ssc_flatten_edge(const rip_edge& edge, float flatness) {
    ssc_points points;
    flatten(edge, flatness, {0, 0}, ssc_unstroked_segments(edge), points);
    return points;
}

static bool near(rip_point a, rip_point b) {
    constexpr float tiny = 1.0f / 64;
    return std::abs(a.x - b.x) < tiny && std::abs(a.y - b.y) < tiny;
}

void ssc_remove_tiny(ssc_points& points, pool_vector<int32_t>* runs) {
    if (points.size() < 2)
        return;
    const rip_point last = points.back();
    // The run of the point that is looked at, and how many of its points are still to come.
    size_t run = 0;
    int32_t left = runs && !runs->empty() ? (*runs)[0] : 0;
    size_t kept = 1;
    for (size_t i = 1; i + 1 < points.size(); i++) {
        if (runs)
            for (left--; left == 0;)
                left = (*runs)[++run];
        if (!near(points[i], points[kept - 1]))
            points[kept++] = points[i];
        else if (runs)
            (*runs)[run]--;
    }
    const auto drop_last_kept = [&] {
        kept--;
        if (!runs)
            return;
        for (size_t r = runs->size(); r-- > 0;)
            if ((*runs)[r] > 0) {
                (*runs)[r]--;
                return;
            }
    };
    while (kept > 1 && near(points[kept - 1], last))
        drop_last_kept();
    if (kept == 1 && near(points[0], last)) {
        if (runs)
            runs->clear();
    } else {
        points[kept++] = last;
    }
    points.resize(kept);
    if (runs)
        std::erase(*runs, 0);
}
