#include "rxapi11/eb/mesh.h"

#include "rxapi11/ssc/scanner.h"

#include <algorithm>
#include <cmath>
#include <new>

namespace {

// More triangles than this are looked at for no page but one that is meant to hold others up.
constexpr int64_t most_triangles = 50'000'000;

bool overlap(const rip_box& a, const rip_box& b) {
    return a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1;
}

rip_box united(const rip_box& a, const rip_box& b) {
    return {std::min(a.x0, b.x0), std::min(a.y0, b.y0), std::max(a.x1, b.x1), std::max(a.y1, b.y1)};
}

} // namespace

int32_t eb_row(double y) {
    return int32_t(std::floor(std::clamp(y, -1e9, 1e9) + 0.5));
}

eb_mesh::eb_mesh(const rip_path& path, const rip_box& box, float flatness,
                 const eb_fineness& fineness) {
    strips.push_back(0);
    for (size_t i = 0; i + 1 < path.edges.size(); i += 2) {
        const rip_edge &outline = *path.edges[i], &inner = *path.edges[i + 1];
        if (!overlap(united(outline.box, inner.box), box))
            continue;
        const auto first = uint32_t(rungs.size());
        eb_match_rungs(ssc_flatten_edge(outline, flatness), ssc_flatten_edge(inner, flatness),
                       fineness, rungs);
        if (rungs.size() == first)
            continue;
        for (uint32_t rung = first; rung + 1 < rungs.size(); rung++)
            zip(rung, box);
        strips.push_back(uint32_t(rungs.size()));
    }
    std::stable_sort(
        triangles.begin(), triangles.end(),
        [](const eb_triangle& a, const eb_triangle& b) { return a.top_row < b.top_row; });
}

// Goes along both rungs at once, always on the one that is behind.
void eb_mesh::zip(uint32_t rung, const rip_box& box) {
    const eb_rung &a_rung = rungs[rung], &b_rung = rungs[rung + 1];
    const auto [left, right] =
        std::minmax({a_rung.outline.x, a_rung.inner.x, b_rung.outline.x, b_rung.inner.x});
    const auto [top, bottom] =
        std::minmax({a_rung.outline.y, a_rung.inner.y, b_rung.outline.y, b_rung.inner.y});
    if (!(left < box.x1 && box.x0 < right && top < box.y1 && box.y0 < bottom))
        return;
    const int32_t steps = a_rung.steps, next_steps = b_rung.steps;
    looked_at += steps + next_steps;
    if (looked_at > most_triangles)
        throw std::bad_alloc();
    for (int32_t a = 0, b = 0; a < steps || b < next_steps;) {
        const bool on_next = int64_t(steps) * (b + 1) < int64_t(next_steps) * (a + 1);
        add({0, rung, uint16_t(a), uint16_t(b), on_next}, box);
        ++(on_next ? b : a);
    }
}

void eb_mesh::add(const eb_triangle& triangle, const rip_box& box) {
    const auto [a, b, c] = corners(triangle);
    const double top = std::min({a.y, b.y, c.y});
    if (std::min({a.x, b.x, c.x}) < box.x1 && box.x0 < std::max({a.x, b.x, c.x}) && top < box.y1 &&
        box.y0 < std::max({a.y, b.y, c.y})) {
        triangles.push_back(triangle);
        triangles.back().top_row = eb_row(top);
    }
}

std::array<eb_point, 3> eb_mesh::corners(const eb_triangle& t) const {
    const eb_rung &rung = rungs[t.rung], &next = rungs[t.rung + 1];
    return {rung.at(t.first), next.at(t.second),
            t.third_on_next ? next.at(t.second + 1) : rung.at(t.first + 1)};
}

Ref<const rip_path> eb_mesh::region() const {
    Ref<rip_path> path = make_counted<rip_path>();
    std::vector<rip_point> outline;
    const auto add_point = [&](const eb_point& p) { outline.push_back({float(p.x), float(p.y)}); };
    for (size_t strip = 0; strip + 1 < strips.size(); strip++) {
        const eb_rung* first = &rungs[strips[strip]];
        const eb_rung* last = &rungs[strips[strip + 1] - 1];
        outline.clear();
        for (const eb_rung* rung = first; rung <= last; rung++)
            outline.push_back(rung->outline);
        for (int32_t step = 1; step < last->steps; step++)
            add_point(last->at(step));
        for (const eb_rung* rung = last; rung >= first; rung--)
            outline.push_back(rung->inner);
        for (int32_t step = first->steps - 1; step >= 0; step--)
            add_point(first->at(step));
        if (first->steps == 0)
            outline.push_back(first->outline);
        const std::vector<rip_segment> lines(outline.size() - 1, rip_segment::line);
        path->edges.push_back(rip_edge::make(outline, lines, false, false));
    }
    return path;
}
