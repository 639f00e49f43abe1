#include "rxapi11/ssc/flatten.h"

#include "rxapi11/ssc/scanner.h"

bool ssc_fill_flat_enough::operator()(const ssc_curve_part& part) const {
    const ssc_beside_chord beside(part);
    const auto tiny = [&](ssc_pair v) { return std::abs(v[0]) < half && std::abs(v[1]) < half; };
    if (tiny(beside.chord))
        return tiny(beside.a) && tiny(part.p2 - part.p3);
    const double length = beside.squared_length;
    // One decision for all, which is easier to guess than six.
    const auto fits = (beside.across * beside.across <= squared * length) & (0 <= beside.along) &
                      (beside.along <= length);
    return fits[0] & fits[1];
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
    rip_point* const all = points.data();
    const rip_point last = points.back();
    // The run of the point that is looked at, and how many of its points are still to come.
    size_t run = 0;
    int32_t left = runs && !runs->empty() ? (*runs)[0] : 0;
    size_t kept = 1;
    for (size_t i = 1; i + 1 < points.size(); i++) {
        if (runs)
            for (left--; left == 0;)
                left = (*runs)[++run];
        if (!near(all[i], all[kept - 1]))
            all[kept++] = all[i];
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
    while (kept > 1 && near(all[kept - 1], last))
        drop_last_kept();
    if (kept == 1 && near(all[0], last)) {
        if (runs)
            runs->clear();
    } else {
        all[kept++] = last;
    }
    points.resize(kept);
    if (runs)
        std::erase(*runs, 0);
}
