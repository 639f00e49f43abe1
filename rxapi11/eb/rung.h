// Rungs: short lines that join an outline to the line inside it, like a bent ladder.
//
// Both lines are walked at once, by the part of their length that is done, so that a rung joins
// places that belong together. A rung has points along it, between which a blend counts as even.
#pragma once

#include "rxapi11/general/geometry.h"
#include "rxapi11/sqm/pool.h"

#include <span>

// A place of the mesh: where it lies, and how far the blend has gone there, from 0 on the outline
// to 1 on the inner line.
struct eb_point {
    double x, y, part;
};

struct eb_rung {
    rip_point outline;
    rip_point inner;
    int32_t steps = 0; // 0 when both ends are one point
    double step_x = 0, step_y = 0;

    eb_point at(int32_t step) const {
        const double part = steps ? double(step) / steps : 0.5;
        if (step == steps && steps)
            return {inner.x, inner.y, part};
        return {outline.x + step * step_x, outline.y + step * step_y, part};
    }
};

// How finely a shape is cut, in pixels.
struct eb_fineness {
    double long_step;  // the most between rungs, and between the points of one
    double short_step; // enough between the points of a rung to show all levels
    int32_t levels;    // points of a rung that are worth having

    // For a blend over so many levels of a byte, at a resolution in pixels a millimetre.
    eb_fineness(double resolution, int32_t difference);
};

// Adds the rungs between two lines of points. Lines with endless coordinates get none.
void eb_match_rungs(std::span<const rip_point> outline, std::span<const rip_point> inner,
                    const eb_fineness& fineness, pool_vector<eb_rung>& rungs);
