// The sides of a flattened outline in a grid, to find those near a point.
#pragma once

#include "albumist/LustraEffects/Lfx/geometry/cell_grid.h"
#include "albumist/LustraEffects/Lfx/geometry/effort.h"
#include "albumist/LustraEffects/Lfx/geometry/polygon.h"

class LFX_SideIndex {
public:
    struct Near {
        double distance = LFX_Bounds::far; // When there is no side.
        LFX_Line side = {};
    };

    // Is incomplete when the effort has ended afterwards.
    LFX_SideIndex(const LFX_PolygonSet& polygons, double cell_side, LFX_Effort& effort);

    // The nearest of the sides that may cut the circle, but not one that its centre lies on.
    Near Clearance(const LFX_Circle& circle) const;
    // The nearest side in the first ring of cells round the point that has any.
    Near Nearest(LFX_Point point) const;

private:
    struct LFX_OutlineSide {
        LFX_Line line;
        LFX_Bounds bounds;
    };

    void Enter(const LFX_Line& line);
    bool TryCell(LFX_CellGrid::Cell cell, LFX_Point point, Near& best) const;

    LFX_Effort& effort_;
    std::vector<LFX_OutlineSide> sides_;
    LFX_CellGrid grid_;
};
