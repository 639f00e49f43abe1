// An edge that an even number of others surround is a boundary, any other a hole.
#include <numeric>

#include "albumist/LustraEffects/Lfx/geometry/edge_shape.h"
#include "albumist/LustraEffects/Lfx/geometry/polygon.h"

namespace {

// As a part of the edge's own size, so that the thin letters of a long text are still told from
// their holes.
constexpr double nesting_tolerance = 0.005;
// Comparisons of a point with a side. A shape that needs more keeps its directions.
constexpr double most_nesting_work = 2e8;

struct Nesting {
    LFX_Polygon polygon;
    LFX_Bounds bounds;
    int glyph_key = 0;
    int depth = 0;
    bool crosses = false;
};

void Compare(Nesting& one, Nesting& other) {
    const LFX_Relation relation = one.polygon.Relation(other.polygon);
    if (relation == LFX_Relation::contains)
        other.depth++;
    else if (relation == LFX_Relation::contained)
        one.depth++;
    else if (relation == LFX_Relation::overlapping && one.glyph_key == other.glyph_key)
        one.crosses = other.crosses = true; // Letters that only touch are still boundaries.
}

// Sweeps from left to right, so that only edges whose bounds meet are compared.
bool FindDepths(std::vector<Nesting>& nestings) {
    std::vector<size_t> order(nestings.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, [&](size_t i) { return nestings[i].bounds.min.x; });
    double work = 0;
    for (size_t i = 0; i < order.size(); i++) {
        Nesting& one = nestings[order[i]];
        for (size_t j = i + 1; j < order.size(); j++) {
            Nesting& other = nestings[order[j]];
            if (other.bounds.min.x > one.bounds.max.x)
                break;
            const bool meet = one.bounds.Intersects(other.bounds);
            work += 1 + 2.0 * meet * one.polygon.GetPointCount() * other.polygon.GetPointCount();
            if (work > most_nesting_work)
                return false;
            if (meet)
                Compare(one, other);
        }
    }
    return true;
}

} // namespace

void LFX_EdgeShape::Orient() {
    std::vector<Nesting> nestings(edges_.size());
    for (size_t i = 0; i < edges_.size(); i++) {
        Nesting& nesting = nestings[i];
        nesting.polygon.Flatten(edges_[i], nesting_tolerance * edges_[i].GetBounds().extent());
        nesting.polygon.WidenBounds(nesting.bounds);
        nesting.glyph_key = edges_[i].glyph_key;
    }
    if (!FindDepths(nestings))
        return;
    for (size_t i = 0; i < edges_.size(); i++) {
        const bool is_boundary = nestings[i].depth % 2 == 0;
        if (!nestings[i].crosses && nestings[i].polygon.IsPositive() != is_boundary)
            edges_[i].Reverse();
    }
}
