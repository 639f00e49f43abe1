#include "albumist/views/page_geometry.h"

#include <cmath>

using platform::Point;

namespace {

constexpr int margins_across = AV_page_margins.left + AV_page_margins.right;
constexpr int margins_down = AV_page_margins.top + AV_page_margins.bottom;

} // namespace

int AV_PageSize::HeightForWidth(int cell_width) const {
    return static_cast<int>(
        std::ceil((cell_width - margins_across) / UT_NonZero(width) * height + margins_down));
}

int AV_PageSize::WidthForHeight(int cell_height) const {
    return static_cast<int>(
        std::ceil((cell_height - margins_down) / UT_NonZero(height) * width + margins_across));
}

AV_PagePlace AV_PlacePage(AV_PageSize page, const AV_Cell& cell) {
    const int sheet_width = std::max(cell.width - margins_across, 1);
    const double scale = sheet_width / UT_NonZero(page.width);
    const double height = scale * page.height + margins_down;
    const double bottom = height - AV_page_margins.bottom;
    return {.view_matrix = {scale, 0, 0, -scale, double(cell.corner.x + AV_page_margins.left),
                            cell.corner.y + bottom},
            .cell_size = {cell.width, static_cast<int>(height)},
            .sheet = {AV_page_margins.left, AV_page_margins.top, AV_page_margins.left + sheet_width,
                      static_cast<int>(bottom)}};
}

std::vector<Point> AV_BindingMarks(const AV_PagePlace& place, AV_Marks marks) {
    constexpr int inset = 10; // From the sheet's corner.
    constexpr int period = 8;
    constexpr int reach = 4; // To either side of the edge.
    if (marks == AV_Marks::none)
        return {};
    const platform::Rect& sheet = place.sheet;
    const bool lying = marks == AV_Marks::top || marks == AV_Marks::bottom;
    const int edge = lying ? (marks == AV_Marks::top ? sheet.top : sheet.bottom)
                           : (marks == AV_Marks::left ? sheet.left : sheet.right);
    const int length = lying ? place.cell_size.width : place.cell_size.height;
    const int periods = std::max((length - 2 * inset) / period - 1, 1);

    constexpr Point wave[] = {{0, -reach}, {0, reach}, {period / 2, reach}, {period / 2, -reach}};
    std::vector<Point> points;
    for (int i = 0; i < periods; ++i) {
        for (const Point corner : wave) {
            const int along = inset + i * period + corner.x;
            points.push_back(lying ? Point{sheet.left + along, edge + corner.y}
                                   : Point{edge + corner.y, sheet.top + along});
        }
    }
    return points;
}

std::optional<size_t> AV_FindPageDrop(std::span<const AV_PageInRow> pages, int x) {
    constexpr int farthest = 1000;
    const auto distance = [x](const AV_PageInRow& page) { return std::abs(x - page.middle); };
    const auto nearest = std::ranges::min_element(pages, {}, distance);
    if (nearest == pages.end() || distance(*nearest) >= farthest)
        return {};
    const bool behind = x > nearest->middle;
    if (behind ? nearest->is_back_cover : nearest->is_front_cover)
        return {};
    const auto target =
        std::ranges::find(nearest + behind, pages.end(), false, &AV_PageInRow::is_dragged);
    const auto count = std::ranges::count(pages, true, &AV_PageInRow::is_dragged);
    const bool stay =
        target - pages.begin() >= count &&
        std::all_of(target - count, target, [](auto& page) { return page.is_dragged; });
    if (stay)
        return {};
    return static_cast<size_t>(target - pages.begin());
}
