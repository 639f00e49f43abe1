// The pictures of the page layouts: a small page with the layout's photos as boxes.

#include <map>

#include "tools/skins/families.h"

namespace skins {
namespace {

constexpr Size layout_picture = {44, 52};
constexpr Box upright_page = {7, 6, 30, 40};
constexpr Box lying_page = {2, 11, 40, 30};

// Within the page.
struct Spot {
    Box box;
    double degrees = 0;
};
using Spots = std::vector<Spot>;

Spots Grid(int columns, int rows, Box first, Size step) {
    Spots spots;
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++)
            spots.push_back({{first.x + column * step.width, first.y + row * step.height,
                              first.width, first.height}});
    return spots;
}

// Every second photo is moved to the right.
Spots Staggered(int rows, Box first, int step, int shift) {
    Spots spots = Grid(1, rows, first, {0, step});
    for (size_t i = 1; i < spots.size(); i += 2)
        spots[i].box.x += shift;
    return spots;
}

// Six photos that point at one in the middle.
Spots Radial() {
    Spots spots = {{{12, 17, 6, 6}}};
    constexpr vwd_point corners[] = {{13, 5}, {21, 11}, {21, 23}, {13, 29}, {5, 23}, {5, 11}};
    for (size_t i = 0; i < std::size(corners); i++)
        spots.push_back({{corners[i].x, corners[i].y, 4, 6}, 60.0 * static_cast<double>(i)});
    return spots;
}

Spots At(std::initializer_list<vwd_point> corners, double width, double height) {
    Spots spots;
    for (vwd_point corner : corners)
        spots.push_back({{corner.x, corner.y, width, height}});
    return spots;
}

// What stood one above the other on the upright page stands side by side.
Spots OnLyingPage(Spots spots) {
    for (Spot& spot : spots)
        spot = {{spot.box.y, spot.box.x, spot.box.height, spot.box.width}, -spot.degrees};
    return spots;
}

void AddLayout(Collection& collection, int first, const Box& page, const Spots& spots) {
    const std::pair<int, Colour> versions[] = {
        {first, slate}, {first + to_pressed_tool, accent}, {first + to_disabled_tool, off}};
    for (const auto& version : versions) {
        collection.AddPicture(version.first, layout_picture, [&](Easel& easel) {
            easel.PaintBox(page, 2, {white, off});
            for (const Spot& spot : spots)
                easel.Placed(Turned(spot.degrees, spot.box.centre()) * Moved(page.x, page.y),
                             [&] { easel.PaintBox(spot.box, 1, {version.second}); });
        });
    }
}

} // namespace

void AddLayoutIcons(Collection& collection) {
    const Spots columns = {
        {{4, 5, 10, 17}}, {{4, 24, 10, 11}}, {{16, 5, 10, 11}}, {{16, 18, 10, 17}}};
    const Spots rows = {{{4, 5, 13, 14}}, {{19, 5, 7, 14}}, {{4, 21, 7, 14}}, {{13, 21, 13, 14}}};
    const std::pair<int, Spots> layouts[] = {
        {IDB_LAYOUT_ONE, {{{4, 8, 22, 24}}}},
        {IDB_LAYOUT_ONE_TO_THE_EDGE, {{{0, 0, 30, 40}}}},
        {IDB_LAYOUT_TWO, Grid(1, 2, {4, 4, 22, 15}, {0, 17})},
        {IDB_LAYOUT_THREE_IN_LINE, Grid(1, 3, {9, 4, 12, 9}, {0, 11})},
        {IDB_LAYOUT_THREE_STAGGERED, Staggered(3, {4, 4, 13, 9}, 11, 9)},
        {IDB_LAYOUT_FOUR, Grid(2, 2, {4, 4, 10, 15}, {12, 17})},
        {IDB_LAYOUT_FOUR_IN_LINE, Grid(1, 4, {10, 4, 10, 6}, {0, 9})},
        {IDB_LAYOUT_FOUR_STAGGERED, Staggered(4, {5, 4, 11, 6}, 9, 9)},
        {IDB_LAYOUT_SIX, Grid(2, 3, {4, 4, 10, 9}, {12, 11})},
        {IDB_LAYOUT_EIGHT, Grid(2, 4, {4, 4, 10, 6}, {12, 9})},
        {IDB_LAYOUT_COLUMNS, columns},
        {IDB_LAYOUT_ROWS, rows},
        {IDB_LAYOUT_CASUAL, {{{4, 5, 12, 10}}, {{14, 17, 12, 9}}, {{5, 28, 11, 8}}}},
        {IDB_LAYOUT_TILTED, {{{5, 5, 12, 10}, -12}, {{13, 16, 12, 9}, 12}, {{5, 26, 12, 9}, -8}}},
        {IDB_LAYOUT_RADIAL, Radial()},
        {IDB_LAYOUT_RING, At({{12, 4}, {20, 11}, {20, 23}, {12, 30}, {4, 23}, {4, 11}}, 6, 6)},
        {IDB_LAYOUT_CURVE, At({{19, 4}, {15, 13}, {8, 21}, {4, 30}}, 7, 6)},
    };
    const std::map<int, Spots> others_on_lying_pages = {
        {IDB_LAYOUT_COLUMNS, rows},
        {IDB_LAYOUT_ROWS, columns},
        {IDB_LAYOUT_THREE_STAGGERED, Staggered(3, {13, 4, 13, 9}, 11, -9)},
    };
    for (const auto& [first, spots] : layouts) {
        AddLayout(collection, first, upright_page, spots);
        const auto other = others_on_lying_pages.find(first);
        AddLayout(collection, first + to_lying_page, lying_page,
                  OnLyingPage(other == others_on_lying_pages.end() ? spots : other->second));
    }
}

} // namespace skins
