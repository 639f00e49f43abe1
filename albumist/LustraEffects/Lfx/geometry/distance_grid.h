// For each cell of a drawn shape, how far it is from the nearest cell outside. From this follows
// how wide the shape's strokes are.
#pragma once

#include <optional>
#include <vector>

#include "platform/draw/geometry.h"

namespace platform {
class DeviceContext;
}

class LFX_DistanceGrid {
public:
    LFX_DistanceGrid(int width, int height);

    void Clear(); // Everything is outside.
    // What is white in the context is outside.
    void Load(const platform::DeviceContext& context);
    void DistanceTransform();
    // Twice the commonest distance on the shape's ridges, and at least a tenth of the shorter side.
    double TypicalWidth() const;

    double At(int x, int y) const { return cells_[x + y * width_].distance; }
    double minimum() const { return minimum_; }
    double maximum() const { return maximum_; }

private:
    struct Cell {
        double distance = 0; // Squared, until the transform has ended.
        std::optional<platform::Point> nearest_outside;
    };

    void Sweep(int step_x, int step_y, int side);
    bool IsRidge(int x, int y) const;

    int width_;
    int height_;
    std::vector<Cell> cells_;
    double minimum_ = 0;
    double maximum_ = 0;
};
