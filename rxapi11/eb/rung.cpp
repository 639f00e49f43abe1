#include "rxapi11/eb/rung.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <new>

namespace {

constexpr double most_rungs = 1e6;   // of a strip; more would be a mistake of the page
constexpr double most_steps = 32767; // of a rung

double distance(rip_point a, rip_point b) {
    return std::hypot(double(b.x) - a.x, double(b.y) - a.y);
}

double length_of(std::span<const rip_point> points) {
    double length = 0;
    for (size_t i = 1; i < points.size(); i++)
        length += distance(points[i - 1], points[i]);
    return length;
}

// A way along a line of points. Parts are those of the line's whole length.
class Walk {
public:
    Walk(std::span<const rip_point> points, double length, double step)
        : most(length > 0 ? step / length : std::numeric_limits<double>::max()), points(points),
          length(length), place(points[0]) {
        measure();
    }

    bool at_end() const { return next == points.size(); }
    rip_point here() const { return place; }
    // So far along what is left of the segment, from 0 to 1.
    rip_point ahead(double share) const {
        const rip_point end = points[next];
        return {float(place.x + share * (double(end.x) - place.x)),
                float(place.y + share * (double(end.y) - place.y))};
    }
    void go(double part) {
        place = ahead(part / left);
        left -= part;
    }
    void end_segment() {
        place = points[next++];
        measure();
    }

    double left = 0;   // part of the segment that is still to go
    const double most; // part that may be without a rung

private:
    void measure() {
        if (!at_end())
            left = length > 0 ? distance(place, points[next]) / length : 1;
    }

    const std::span<const rip_point> points;
    const double length;
    rip_point place;
    size_t next = 1;
};

// The rest of one line, when the other one has ended.
template <typename Emit>
void finish(Walk& walk, const Emit& emit) {
    for (; !walk.at_end(); emit(walk.here())) {
        const double pieces = std::ceil(walk.left / walk.most);
        for (double i = 1; i < pieces; i++)
            emit(walk.ahead(i / pieces));
        walk.end_segment();
    }
}

void subdivide(const eb_fineness& fineness, eb_rung& rung) {
    const double length = distance(rung.outline, rung.inner);
    if (length == 0)
        return;
    const auto pieces = [length](double step) {
        return int32_t(std::clamp(std::ceil(length / step), 1.0, most_steps));
    };
    rung.steps = pieces(fineness.long_step);
    if (rung.steps < fineness.levels)
        rung.steps = std::min(fineness.levels, pieces(fineness.short_step));
    rung.step_x = (double(rung.inner.x) - rung.outline.x) / rung.steps;
    rung.step_y = (double(rung.inner.y) - rung.outline.y) / rung.steps;
}

} // namespace

eb_fineness::eb_fineness(double resolution, int32_t difference)
    : long_step(std::clamp(8 * resolution, 4.0, 31.0)),
      short_step(std::clamp(2 * resolution, 4.0, 31.0)),
      levels(std::max(1, int32_t(std::ceil(0.025 * difference)))) {}

void eb_match_rungs(std::span<const rip_point> outline, std::span<const rip_point> inner,
                    const eb_fineness& fineness, pool_vector<eb_rung>& rungs) {
    const double outline_length = length_of(outline), inner_length = length_of(inner);
    const double both = outline_length + inner_length;
    if (!std::isfinite(both + distance(outline[0], inner[0])))
        return;
    if (both / fineness.long_step > most_rungs)
        throw std::bad_alloc();

    const auto emit = [&](rip_point from, rip_point to) {
        eb_rung& rung = rungs.emplace_back();
        rung.outline = from;
        rung.inner = to;
        subdivide(fineness, rung);
    };
    Walk out(outline, outline_length, fineness.long_step);
    Walk in(inner, inner_length, fineness.long_step);
    const double most = std::min(out.most, in.most);
    emit(out.here(), in.here());
    while (!out.at_end() && !in.at_end()) {
        const double part = std::min(out.left, in.left);
        const double pieces = std::ceil(part / most);
        for (double i = 1; i < pieces; i++) {
            const double done = i * part / pieces;
            emit(out.ahead(done / out.left), in.ahead(done / in.left));
        }
        // Vertices that lie so close together share a rung.
        if (std::fabs(out.left - in.left) < 0.0002) {
            out.end_segment();
            in.end_segment();
        } else if (in.left < out.left) {
            out.go(part);
            in.end_segment();
        } else {
            in.go(part);
            out.end_segment();
        }
        emit(out.here(), in.here());
    }
    const rip_point last = out.here(), last_inner = in.here();
    finish(out, [&](rip_point p) { emit(p, last_inner); });
    finish(in, [&](rip_point p) { emit(last, p); });
}
