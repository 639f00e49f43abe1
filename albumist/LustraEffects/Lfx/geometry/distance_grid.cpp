#include "albumist/LustraEffects/Lfx/geometry/distance_grid.h"

#include <cmath>

#include "platform/draw/device_context.h"

LFX_DistanceGrid::LFX_DistanceGrid(int width, int height)
    : width_(width), height_(height), cells_(static_cast<size_t>(width) * height) {}

void LFX_DistanceGrid::Clear() {
    std::ranges::fill(cells_, Cell{});
}

void LFX_DistanceGrid::Load(const platform::DeviceContext& context) {
    Clear();
    const double unreached = std::pow(width_, 2) + std::pow(height_, 2);
    for (int y = 0; y < height_; y++)
        for (int x = 0; x < width_; x++)
            if (context.GetPixel({x, y}) != platform::white)
                cells_[x + y * width_].distance = unreached;
}

void LFX_DistanceGrid::DistanceTransform() {
    Sweep(1, 1, -1);
    Sweep(-1, -1, 1);
    Sweep(1, 1, 1);
    Sweep(-1, -1, -1);
    for (Cell& cell : cells_)
        cell.distance = std::sqrt(cell.distance);
    if (!cells_.empty()) {
        const auto [least, most] = std::ranges::minmax(cells_, {}, &Cell::distance);
        minimum_ = least.distance;
        maximum_ = most.distance;
    }
}

// Each cell hears what the cell at one side of it, and the three in the row before, know of the
// outside.
void LFX_DistanceGrid::Sweep(int step_x, int step_y, int side) {
    const platform::Rect grid = {0, 0, width_, height_};
    const platform::Point neighbours[] = {
        {side, 0}, {side, -step_y}, {0, -step_y}, {-side, -step_y}};
    for (int y = step_y > 0 ? 0 : height_ - 1; y >= 0 && y < height_; y += step_y)
        for (int x = step_x > 0 ? 0 : width_ - 1; x >= 0 && x < width_; x += step_x) {
            Cell& cell = cells_[x + y * width_];
            if (cell.distance == 0) {
                cell.nearest_outside = {x, y};
                continue;
            }
            for (const platform::Point offset : neighbours) {
                const platform::Point at = platform::Point{x, y} + offset;
                const auto known =
                    grid.Contains(at) ? cells_[at.x + at.y * width_].nearest_outside : std::nullopt;
                if (!known)
                    continue;
                const double square = std::pow(x - known->x, 2) + std::pow(y - known->y, 2);
                if (square < cell.distance)
                    cell = {square, known};
            }
        }
}

bool LFX_DistanceGrid::IsRidge(int x, int y) const {
    for (int dy = -1; dy <= 1; dy++)
        for (int dx = -1; dx <= 1; dx++)
            if (At(x + dx, y + dy) > At(x, y))
                return false;
    return At(x, y) > 0;
}

double LFX_DistanceGrid::TypicalWidth() const {
    std::vector<int> counts(width_ + height_ + 1);
    for (int y = 1; y < height_ - 1; y++)
        for (int x = 1; x < width_ - 1; x++)
            if (IsRidge(x, y))
                counts[std::min(static_cast<size_t>(At(x, y) + 0.5), counts.size() - 1)]++;
    const auto commonest = std::ranges::max_element(counts) - counts.begin();
    return std::max(2.0 * static_cast<double>(commonest), 0.1 * std::min(width_, height_));
}
