// Where a page's sheet lies in the cell that it is given, and where a dragged page is dropped.
// Nothing here knows a window or the album.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "albumist/foundation/geometry.h"

// From the edges of a cell to those of its sheet. The page's name stands in the bottom one.
constexpr platform::Rect AV_page_margins = {.left = 6, .top = 2, .right = 6, .bottom = 10};

struct AV_PageSize {
    double width = 1; // In page units.
    double height = 1;

    // Of cells, in pixels.
    int HeightForWidth(int cell_width) const;
    int WidthForHeight(int cell_height) const;
};

// The edge at which the page is bound.
enum class AV_Marks { none, top, bottom, left, right };

struct AV_Cell {
    platform::Point corner;
    int width = 0;
    AV_Marks marks = AV_Marks::none;
    bool operator==(const AV_Cell&) const = default;
};

struct AV_PagePlace {
    UT_Matrix view_matrix;
    platform::Size cell_size;
    platform::Rect sheet; // From the cell's corner.
};
AV_PagePlace AV_PlacePage(AV_PageSize page, const AV_Cell& cell);

// The corners of the square wave that shows the binding, from the cell's corner.
std::vector<platform::Point> AV_BindingMarks(const AV_PagePlace& place, AV_Marks marks);

struct AV_PageInRow {
    int middle = 0;
    bool is_front_cover = false;
    bool is_back_cover = false;
    bool is_dragged = false;
};
// The index of the page before which the dragged ones go, side by side. It is none of them, and the
// count of pages at the end of the row. None when they stay.
std::optional<size_t> AV_FindPageDrop(std::span<const AV_PageInRow> pages, int x);
