// Everything that is computed without a window.
#include <gmock/gmock.h>

#include <numbers>

#include "albumist/views/animation.h"
#include "albumist/views/frame_messages.h"
#include "albumist/views/item_geometry.h"
#include "albumist/views/page_arranger.h"
#include "albumist/views/picture_geometry.h"

using platform::Point;
using platform::Size;
using testing::ElementsAre;

namespace {

MATCHER_P(IsMatrix, expected, expected.ToText()) {
    *result_listener << arg.ToText();
    return arg.ApproxEqual(expected);
}

const std::vector<AV_PageSize> five_pages(5, {210, 297});
constexpr AV_Binding bound_left = {.bound = true, .spreads = true};
constexpr AV_Binding bound_at_top = {.bound = true, .at_top = true, .spreads = true};

std::vector<Point> CornersOf(const AV_Arrangement& arrangement) {
    std::vector<Point> corners;
    for (const AV_Cell& cell : arrangement.cells)
        corners.push_back(cell.corner);
    return corners;
}

TEST(Arrangers, PlacePagesAndSpreads) {
    struct Case {
        int columns;
        AV_Binding binding;
        size_t pages;
        std::vector<Point> corners;
        int extent;
    };
    const Case cases[] = {
        {2, {}, 5, {{0, 0}, {400, 0}, {0, 561}, {400, 561}, {0, 1122}}, 1686},
        // The cover is alone; the last page is too, unless it has one to face.
        {2, bound_left, 5, {{98, 0}, {407, 0}, {603, 0}, {0, 288}, {196, 288}}, 576},
        {2, bound_left, 4, {{98, 0}, {407, 0}, {603, 0}, {98, 288}}, 576},
        {3, bound_at_top, 5, {{0, 179}, {271, 0}, {271, 358}, {542, 0}, {542, 358}}, 731},
        {1, bound_at_top, 3, {{0, 0}, {0, 1142}, {0, 2269}}, 3411},
        {2, {}, 0, {}, 0},
    };
    for (const Case& c : cases) {
        const AV_Arrangement result = AV_PageArrangerColumns(c.columns).Arrange(
            std::span(five_pages).first(c.pages), {800, 600}, c.binding);
        EXPECT_EQ(CornersOf(result), c.corners) << &c - cases;
        EXPECT_EQ(result.extent.height, c.extent) << &c - cases;
    }
}

TEST(Arrangers, FitOnePageToTheWindowOrAllIntoARow) {
    const AV_Arrangement single =
        AV_PageArrangerSingle().Arrange(five_pages, {800, 600}, bound_left);
    EXPECT_EQ(single.cells[1], (AV_Cell{{187, 600}, 425, AV_Marks::right}));
    EXPECT_EQ(single.cells[2].marks, AV_Marks::left);
    EXPECT_EQ(single.extent.height, 3000);
    // Room is left for the foot of a lying page's name.
    const AV_PageSize lying = {297, 210};
    const AV_Cell cell = AV_PageArrangerSingle().Arrange({&lying, 1}, {1400, 600}, {}).cells[0];
    EXPECT_LE(cell.corner.y + AV_PlacePage(lying, cell).cell_size.height, 597);

    const AV_Arrangement row = AV_PageArranger().Arrange(five_pages, {100, 89}, {});
    EXPECT_EQ(row.cells[4], (AV_Cell{{264, 0}, 66}));
    EXPECT_EQ(row.extent.width, 330);
}

TEST(PageGeometry, PutsTheSheetIntoItsCell) {
    const AV_PagePlace place = AV_PlacePage({200, 300}, {{40, 50}, 112});
    EXPECT_THAT(place.view_matrix, IsMatrix(UT_Matrix{0.5, 0, 0, -0.5, 46, 202}));
    EXPECT_EQ(place.sheet, (platform::Rect{6, 2, 106, 152}));
    EXPECT_EQ(AV_PlacePage({200, 300}, {{}, 3}).sheet.width(), 1);

    for (const auto& [width, periods] : {std::pair(20, 1u), {40, 1u}, {100, 9u}})
        EXPECT_EQ(AV_BindingMarks(AV_PlacePage({200, 300}, {{}, width}), AV_Marks::top).size(),
                  4 * periods);
    EXPECT_THAT(std::span<const Point>(AV_BindingMarks(place, AV_Marks::right)).front(),
                (Point{102, 12}));
}

TEST(PageGeometry, APageIsDroppedBetweenTheCovers) {
    AV_PageInRow row[] = {{50, true}, {150}, {250}, {350}, {450, false, true}};
    row[2].is_dragged = true;
    const std::pair<int, std::optional<size_t>> cases[] = {
        {40, {}}, {60, 1}, {140, 1}, {160, {}}, {340, {}}, {360, 4}, {460, {}}, {2000, {}}};
    for (const auto& [x, before] : cases)
        EXPECT_EQ(AV_FindPageDrop(row, x), before) << x;
    EXPECT_EQ(AV_FindPageDrop(std::span(row).first(4), 400), 4u);
    row[1].is_dragged = true;
    EXPECT_EQ(AV_FindPageDrop(row, 160), std::nullopt);
    row[3].is_dragged = std::exchange(row[2].is_dragged, false);
    EXPECT_EQ(AV_FindPageDrop(row, 140), 2u); // The other comes to the one that stays.
}

TEST(Pictures, AreAskedForOnWholePixels) {
    const UT_Matrix view = {2, 0, 0, -2, 10, 500};
    const UT_Matrix placement = UT_Matrix::Translation(20.3, 30.4);
    const AV_PictureShape shape = *AV_ExactPicture({0, 100, 0, 50}, placement, view, 1);
    EXPECT_EQ(shape.pixels, (Size{201, 101}));
    EXPECT_EQ(shape.rect, (UT_Rect{.xmin = -0.3, .xmax = 100.2, .ymin = -0.4, .ymax = 50.1}));
    EXPECT_THAT(AV_PlacePicture(shape, placement, view, 1).Multiply(view),
                IsMatrix(UT_Matrix::Translation(50, 339)));
    EXPECT_EQ(AV_ExactPicture({0, 100, 0, 50}, placement, view, 2)->pixels, (Size{402, 202}));
    EXPECT_FALSE(AV_ExactPicture({0, 0, 0, 50}, placement, view, 1));
    EXPECT_FALSE(AV_ExactPicture({0, 100, 0, 50}, UT_Matrix::Scale(0, 1), view, 1));
}

TEST(Pictures, LieUprightWhateverTheTurnAndShowEachPointInItsPlace) {
    const UT_Matrix view = {1.7, 0, 0, -1.7, 6, 80000.4};
    for (int degrees = 0; degrees < 720; degrees += 15) {
        const double mirror = degrees < 360 ? 0.8 : -0.8;
        UT_Matrix placement = UT_Matrix::Scale(mirror, 0.8)
                                  .Multiply(UT_Matrix::Rotation(degrees * std::numbers::pi / 180));
        placement += {33.3, 71.7};
        const AV_PictureShape shape = *AV_ExactPicture({5, 105, -9, 41}, placement, view, 2);
        const UT_Matrix shown = AV_PlacePicture(shape, placement, view, 2).Multiply(view);
        EXPECT_THAT((UT_Matrix{std::fabs(shown.a), shown.b, shown.c, shown.d}),
                    IsMatrix(UT_Matrix::Scale(0.5, 0.5)));

        // The object's origin, followed through the renderer's turn into the picture.
        const UT_Point centre = shape.rect.Centre();
        const UT_Point turned =
            UT_Matrix::Rotation(shape.rotation).Transform({-centre.x, -centre.y});
        const UT_Point seen =
            shown.Transform({(0.5 + turned.x / shape.rect.Width()) * shape.pixels.width,
                             (0.5 - turned.y / shape.rect.Height()) * shape.pixels.height});
        EXPECT_NEAR(seen.x, placement.Multiply(view).tx, 0.001) << degrees;
        EXPECT_NEAR(seen.y, placement.Multiply(view).ty, 0.001) << degrees;
    }
}

TEST(ItemGeometry, APhotosFrameHoldsItsCaption) {
    const UT_Matrix caption[] = {{0, 50, -8, 0, 20, 30}};
    EXPECT_THAT(AV_PhotoFrame({0, 100, -50, 0, 10, 20}, caption),
                IsMatrix(UT_Matrix{0, 100, -60, 0, 20, 20}));
}

TEST(ItemGeometry, DragsKeepAnItemWithinItsLimits) {
    const UT_Matrix item = {100, 0, 0, 50, 0, 0};
    const UT_Point centre = {50, 25};
    const AV_SizeLimits limits = {.widest = 200, .tallest = 75, .shortest_side = 5};
    EXPECT_THAT(AV_MoveMatrix({30, -20}, 0.5), IsMatrix(UT_Matrix::Translation(60, 40)));
    EXPECT_THAT(AV_ScaleMatrix(item, centre, 9, limits),
                IsMatrix(UT_Matrix{1.5, 0, 0, 1.5, -25, -12.5}));
    EXPECT_DOUBLE_EQ(AV_ScaleMatrix(item, centre, 0, limits).a, 0.1);

    const double quarter = AV_DragAngle(centre, {100, 25}, {50, 90});
    EXPECT_THAT(item.Multiply(AV_RotateMatrix(item, centre, quarter, limits)),
                IsMatrix(UT_Matrix{0, 75, -37.5, 0, 68.75, -12.5}));
}

TEST(ItemGeometry, HandlesSitOnTheEdges) {
    const AV_HandleSizes sizes = {{{18, 11}, {11, 18}, {14, 14}, {26, 14}, {26, 14}}};
    std::vector<Point> places;
    for (int i = 0; i < AV_handle_count; ++i)
        places.push_back(AV_HandlePosition(AV_Handle(i), {100, 60}, sizes));
    EXPECT_THAT(places, ElementsAre(Point{41, 55}, Point{95, 21}, Point{93, 53}, Point{-13, 53},
                                    Point{-13, 53}));
    // The buttons cover nothing of a narrow item.
    for (const auto& [width, x] : {std::pair(78, -13), {77, -26}, {20, -26}})
        for (const AV_Handle button : {AV_Handle::switch_to_scaling, AV_Handle::switch_to_rotating})
            EXPECT_EQ(AV_HandlePosition(button, {width, 60}, sizes).x, x);
    EXPECT_TRUE(AV_IsNarrow({71, 60}, sizes));
    EXPECT_FALSE(AV_IsNarrow({72, 60}, sizes));
    EXPECT_EQ(GetFadeAlpha({-5, 30}, {100, 60}, 5), 255);
    EXPECT_EQ(GetFadeAlpha({-5.5, 30}, {100, 60}, 5), 0);

    // A low text can be taken by its middle.
    EXPECT_TRUE(AV_CoversMiddle(AV_Handle::bottom_edge, {100, 18}, sizes));
    EXPECT_FALSE(AV_CoversMiddle(AV_Handle::bottom_edge, {100, 20}, sizes));
    EXPECT_FALSE(AV_CoversMiddle(AV_Handle::right_edge, {100, 10}, sizes));

    // Mirrored, it has the same frame.
    for (const UT_Matrix& item : {UT_Matrix{50, 0, 0, 30, 10, 10}, {-50, 0, 0, 30, 60, 10}})
        EXPECT_THAT(AV_FrameOfHandles(item, {2, 0, 0, -2, 0, 100}).to_scene,
                    IsMatrix(UT_Matrix::Translation(20, 20)));
}

TEST(Animation, ANewPhotoSlidesAndFadesIn) {
    const std::tuple<uint64_t, UT_Point, int> cases[] = {{0, {-60, 5}, 80},
                                                         {375, {-30, 2.5}, 167},
                                                         {750, {0, 0}, 255},
                                                         {uint64_t{1} << 32, {}, 255}};
    for (const auto& [time, offset, opacity] : cases) {
        const ANIM_Pose pose = ANIM_ItemBase::Appear(2).Step(time);
        EXPECT_THAT(*pose.drag_transform, IsMatrix(UT_Matrix::Translation(offset.x, offset.y)));
        EXPECT_EQ(pose.opacity, opacity);
    }
    EXPECT_FALSE(ANIM_ItemBase::AppearPage().Step(100).drag_transform);
}

TEST(TextPosition, HasSignedHalves) {
    for (const UT_Point point : {UT_Point{-1, -1}, {-20, 300}, {15, -2}})
        EXPECT_EQ(AV_UnpackTextPosition(AV_PackTextPosition(point)), point);
}

} // namespace
