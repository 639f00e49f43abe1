#include "albumist/views/page_arranger.h"

using platform::Size;

namespace {

constexpr int spread_gap = 15;
constexpr int name_foot = 3; // Of letters like "g", which hang below the page's cell.

// The first page of a pair has the binding on its other side.
AV_Marks MarksOf(AV_Binding binding, bool opens_pair) {
    if (!binding.bound)
        return AV_Marks::none;
    if (binding.at_top)
        return opens_pair ? AV_Marks::bottom : AV_Marks::top;
    return opens_pair ? AV_Marks::right : AV_Marks::left;
}

// The cover is a spread of its own; pairs follow.
int SpreadOf(int page) {
    return (page + 1) / 2;
}
bool OpensPair(int page) {
    return page % 2 == 1;
}

} // namespace

int AV_PageArranger::GetLineScrollSize(Size client) const {
    return SnapsToPages() ? GetPageScrollSize(client) : GetPageScrollSize(client) / 10;
}

AV_Arrangement AV_PageArranger::Arrange(Pages pages, Size client, AV_Binding) const {
    constexpr int spare_height = 2;
    const int height = client.height - spare_height;
    AV_Arrangement row = {{}, {0, client.height}};
    for (const AV_PageSize& page : pages) {
        row.cells.push_back({{row.extent.width, 0}, pages.front().WidthForHeight(height)});
        row.extent.width += std::max(page.WidthForHeight(height), 1);
    }
    return row;
}

AV_Arrangement AV_PageArrangerSingle::Arrange(Pages pages, Size client, AV_Binding binding) const {
    if (pages.empty())
        return {};
    const AV_PageSize& first = pages.front();
    const int height = client.height - name_foot;
    const int fitting = first.WidthForHeight(height) - 1; // That rounds up.
    const int width = std::clamp(fitting, 0, client.width);
    const int left = (client.width - width) / 2;
    const int top = (height - first.HeightForWidth(width)) / 2;
    const int count = static_cast<int>(pages.size());

    AV_Arrangement screens = {{}, {client.width, count * client.height}};
    for (int i = 0; i < count; ++i)
        screens.cells.push_back({{left, i * client.height + top},
                                 width,
                                 MarksOf(binding, binding.spreads && OpensPair(i))});
    return screens;
}

AV_Arrangement AV_PageArrangerColumns::Arrange(Pages pages, Size client, AV_Binding binding) const {
    if (pages.empty())
        return {};
    if (!binding.spreads)
        return ArrangeGrid(pages, client.width, MarksOf(binding, false));
    return binding.at_top ? ArrangeStacked(pages, client.width)
                          : ArrangeSideBySide(pages, client.width);
}

AV_Arrangement AV_PageArrangerColumns::ArrangeGrid(Pages pages, int width, AV_Marks marks) const {
    const int cell_width = width / columns_;
    AV_Arrangement grid = {{}, {width, 0}};
    int column = 0;
    for (const AV_PageSize& page : pages) {
        grid.cells.push_back({{cell_width * column, grid.extent.height}, cell_width, marks});
        column = (column + 1) % columns_;
        if (column == 0 || &page == &pages.back())
            grid.extent.height += page.HeightForWidth(cell_width);
    }
    grid.extent.height += name_foot;
    return grid;
}

int AV_PageArrangerColumns::SpreadWidth(int width) const {
    return (width - spread_gap * (columns_ - 1)) / columns_;
}

AV_Arrangement AV_PageArrangerColumns::ArrangeStacked(Pages pages, int width) const {
    const int cell_width = SpreadWidth(width);
    const int height = pages.front().HeightForWidth(cell_width);
    const int row_step = 2 * height + spread_gap;
    // Beside other spreads the cover stands in the middle of its row; alone it needs only half.
    const int saved = columns_ == 1 ? height : 0;

    AV_Arrangement spreads = {{{{0, columns_ == 1 ? 0 : height / 2}, cell_width, AV_Marks::top}},
                              {width, row_step - saved}};
    for (int i = 1; i < std::ssize(pages); ++i) {
        const int left = (cell_width + spread_gap) * (SpreadOf(i) % columns_);
        const int top = row_step * (SpreadOf(i) / columns_) - saved;
        spreads.cells.push_back({{left, OpensPair(i) ? top : top + height},
                                 cell_width,
                                 OpensPair(i) ? AV_Marks::bottom : AV_Marks::top});
        spreads.extent.height = top + row_step;
    }
    return spreads;
}

AV_Arrangement AV_PageArrangerColumns::ArrangeSideBySide(Pages pages, int width) const {
    const int spread_width = SpreadWidth(width);
    const int half = spread_width / 2;
    const int row_step = pages.front().HeightForWidth(half) + spread_gap;

    AV_Arrangement spreads = {{}, {width, 0}};
    for (int i = 0; i < std::ssize(pages); ++i) {
        const bool alone = i == 0 || (OpensPair(i) && i + 1 == std::ssize(pages));
        const int inset = alone ? spread_width / 4 : OpensPair(i) ? 0 : half;
        const int left = (spread_width + spread_gap) * (SpreadOf(i) % columns_);
        const int top = row_step * (SpreadOf(i) / columns_);
        spreads.cells.push_back(
            {{left + inset, top}, half, OpensPair(i) ? AV_Marks::right : AV_Marks::left});
        spreads.extent.height = top + row_step;
    }
    return spreads;
}
