#include "albumist/LustraEffects/Lfx/geometry/side_index.h"

#include <bit>

namespace {

// In steps of effort. A cell counts for much, which also bounds the grid's memory.
constexpr size_t cost_of_cell = 50;
constexpr size_t cost_of_distance = 4;

} // namespace

LFX_SideIndex::LFX_SideIndex(const LFX_PolygonSet& polygons, double cell_side, LFX_Effort& effort)
    : effort_(effort), grid_(polygons.GetBounds(), cell_side) {
    for (const LFX_Polygon& polygon : polygons.polygons())
        for (int i = 0; i < polygon.GetPointCount() && !effort.ended(); i++)
            Enter(polygon.GetSide(i));
}

// The side goes into the cells of its bounds, from the first that its line passes.
void LFX_SideIndex::Enter(const LFX_Line& line) {
    LFX_Bounds bounds;
    bounds.SetFromPoints(line.from, line.to);
    const int index = static_cast<int>(sides_.size());
    sides_.push_back({line, bounds});
    const LFX_CellGrid::Cell first = grid_.CellOf(bounds.min);
    const LFX_CellGrid::Cell last = grid_.CellOf(bounds.max);
    unsigned hands = 0; // A bit each for corners seen to the right, on the line and to the left.
    for (int row = first.row; row <= last.row; row++)
        for (int column = first.column; column <= last.column; column++) {
            for (int corner = 0; corner < 4; corner++) {
                const LFX_Point point = grid_.CornerOf({column + corner % 2, row + corner / 2});
                hands |= 1u << (LFX_Geometry::Orientation(point, line) + 1);
            }
            if (std::popcount(hands) > 1)
                grid_.EnterAround({column, row}, index);
            effort_.Spend(cost_of_cell);
        }
}

LFX_SideIndex::Near LFX_SideIndex::Clearance(const LFX_Circle& circle) const {
    LFX_Bounds reach = {circle.centre, circle.centre};
    reach.Enlarge(circle.radius);
    Near best;
    const auto search = [&](LFX_Point in_cell) {
        const std::span<const int> listed = grid_.At(in_cell);
        effort_.Spend(listed.size() * cost_of_distance);
        for (const int index : listed) {
            const LFX_OutlineSide& side = sides_[index];
            if (!side.bounds.Intersects(reach))
                continue;
            const double distance = LFX_Geometry::DistanceToSegment(circle.centre, side.line);
            if (distance > LFX_tolerance && distance < best.distance)
                best = {distance, side.line};
        }
    };
    if (circle.radius <= grid_.side()) {
        search(circle.centre);
    } else {
        const double half = grid_.side() / 2;
        for (const LFX_Vector to : {LFX_Vector{-1, -1}, {1, -1}, {-1, 1}, {1, 1}})
            search(circle.centre + to * half);
    }
    return best;
}

bool LFX_SideIndex::TryCell(LFX_CellGrid::Cell cell, LFX_Point point, Near& best) const {
    const double before = best.distance;
    const std::span<const int> listed = grid_.At(cell);
    effort_.Spend(1 + listed.size() * cost_of_distance);
    for (const int index : listed) {
        const double distance = LFX_Geometry::DistanceToSegment(point, sides_[index].line);
        if (distance < best.distance)
            best = {distance, sides_[index].line};
    }
    return best.distance < before;
}

LFX_SideIndex::Near LFX_SideIndex::Nearest(LFX_Point point) const {
    const auto [x, y] = grid_.CellOf(point);
    Near best;
    bool found = TryCell({x, y}, point, best);
    const int last_ring = std::min(grid_.columns(), grid_.rows()) / 2;
    for (int ring = 1; ring <= last_ring && !found; ring++)
        for (int j = -ring; j <= ring; j++)
            found |= TryCell({x + j, y - ring}, point, best) ||
                     TryCell({x + j, y + ring}, point, best) ||
                     TryCell({x - ring, y + j}, point, best) ||
                     TryCell({x + ring, y + j}, point, best);
    return best;
}
