// Square cells over an area, each with the indexes of what lies in it or in one of the eight cells
// round it. So one cell tells of everything that is nearer than a cell's side.
#pragma once

#include <span>
#include <vector>

#include "albumist/LustraEffects/Lfx/geometry/box.h"

class LFX_CellGrid {
public:
    struct Cell {
        int column;
        int row;
    };

    LFX_CellGrid() = default;
    // The cells are larger than asked when there would be too many.
    LFX_CellGrid(const LFX_Bounds& area, double side)
        : origin_(area.min), side_(std::max(side, area.extent() / most_cells_across)),
          columns_(static_cast<int>(area.width() / side_) + 2),
          rows_(static_cast<int>(area.height() / side_) + 2), cells_(columns_ * rows_) {}

    int columns() const { return columns_; }
    int rows() const { return rows_; }
    double side() const { return side_; }

    // A point outside the area gets a cell that the grid does not have.
    Cell CellOf(LFX_Point point) const {
        const auto count = [&](double distance) {
            const double cells = distance / side_;
            return cells >= 0 && cells < 2 * most_cells_across ? static_cast<int>(cells) : -1;
        };
        return {count(point.x - origin_.x), count(point.y - origin_.y)};
    }
    LFX_Point CornerOf(Cell cell) const {
        return origin_ + LFX_Vector{cell.column * side_, cell.row * side_};
    }
    std::span<const int> At(Cell cell) const {
        return Has(cell) ? cells_[cell.row * columns_ + cell.column] : std::span<const int>();
    }
    std::span<const int> At(LFX_Point point) const { return At(CellOf(point)); }

    // An index is listed once in a cell, as long as no other is entered between its cells.
    void EnterAround(Cell middle, int index) {
        for (int row = middle.row - 1; row <= middle.row + 1; row++)
            for (int column = middle.column - 1; column <= middle.column + 1; column++) {
                if (!Has({column, row}))
                    continue;
                std::vector<int>& cell = cells_[row * columns_ + column];
                if (cell.empty() || cell.back() != index)
                    cell.push_back(index);
            }
    }

private:
    static constexpr int most_cells_across = 400;

    bool Has(Cell cell) const {
        return cell.column >= 0 && cell.column < columns_ && cell.row >= 0 && cell.row < rows_;
    }

    LFX_Point origin_;
    double side_ = 1;
    int columns_ = 0;
    int rows_ = 0;
    std::vector<std::vector<int>> cells_;
};
