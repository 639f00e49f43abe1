// Upright rectangles round points: plain bounds, and the counted box that layers share.
#pragma once

#include <algorithm>
#include <limits>

#include "albumist/LustraEffects/Lfx/geometry/geometry.h"
#include "albumist/foundation/reference.h"

// Holds nothing until it is widened.
struct LFX_Bounds {
    static constexpr double far = std::numeric_limits<double>::max();
    LFX_Point min = {far, far};
    LFX_Point max = {-far, -far};

    bool empty() const { return min.x > max.x; }
    double width() const { return empty() ? 0 : max.x - min.x; }
    double height() const { return empty() ? 0 : max.y - min.y; }
    double extent() const { return std::max(width(), height()); }

    void Widen(LFX_Point p) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y)};
    }
    void Widen(const LFX_Bounds& other) {
        if (!other.empty()) {
            Widen(other.min);
            Widen(other.max);
        }
    }
    void SetFromPoints(LFX_Point a, LFX_Point b) {
        min = max = a;
        Widen(b);
    }
    void Enlarge(double margin) {
        min = min - LFX_Vector{margin, margin};
        max = max + LFX_Vector{margin, margin};
    }
    bool Intersects(const LFX_Bounds& other) const {
        return max.x + LFX_tolerance >= other.min.x && other.max.x + LFX_tolerance >= min.x &&
               max.y + LFX_tolerance >= other.min.y && other.max.y + LFX_tolerance >= min.y;
    }
};

class LFX_Box : public RC_Base, public LFX_Bounds {
public:
    explicit LFX_Box(LFX_Point a = {}, LFX_Point b = {}) { SetFromPoints(a, b); }
    double GetMinX() const { return min.x; }
    double GetMinY() const { return min.y; }
};
