#include "albumist/document/layout/layout.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace {

constexpr double pi = std::numbers::pi;

AL_PageArea page(int layoutType, double width, double height, double sizeFactor) {
    AL_PageArea area;
    area.layoutType = layoutType;
    area.width = width;
    area.height = height;
    area.sizeFactor = sizeFactor;
    return area;
}

AL_Rect photo(double width, double height) {
    AL_Rect rectangle;
    rectangle.width = width;
    rectangle.height = height;
    return rectangle;
}

AL_Rect photoAt(double width, double height, double x, double y, int newness = 0,
                bool locked = false) {
    return {width, height, x, y, 0, locked, newness};
}

std::vector<AL_Rect> photos(size_t count) {
    return std::vector<AL_Rect>(count, photo(80, 60));
}

std::vector<AL_Rect> laidOut(const AL_PageArea& area, std::vector<AL_Rect> rectangles) {
    AL_layout_page(area, CameraTurn::clockwise, rectangles);
    return rectangles;
}

struct Placed {
    double width, height, x, y, rotation = 0;
};

void expectPlaced(const std::vector<AL_Rect>& rectangles, const std::vector<Placed>& expected) {
    ASSERT_EQ(rectangles.size(), expected.size());
    for (size_t i = 0; i < expected.size(); ++i) {
        SCOPED_TRACE(testing::Message() << "photo " << i);
        EXPECT_NEAR(rectangles[i].width, expected[i].width, 0.001);
        EXPECT_NEAR(rectangles[i].height, expected[i].height, 0.001);
        EXPECT_NEAR(rectangles[i].x, expected[i].x, 0.001);
        EXPECT_NEAR(rectangles[i].y, expected[i].y, 0.001);
        EXPECT_NEAR(rectangles[i].rotation, expected[i].rotation, 0.001);
    }
}

TEST(Layout, ColumnsAreEvenAndCentred) {
    expectPlaced(laidOut(page(2, 200, 150, 1), photos(1)), {{200, 150, 100, 75}});
    expectPlaced(laidOut(page(2, 200, 150, 1), photos(2)), {{100, 75, 50, 75}, {100, 75, 150, 75}});
    expectPlaced(laidOut(page(2, 200, 150, 0.5), photos(5)), {{41.25, 30.9375, 27.917, 92.656},
                                                              {41.25, 30.9375, 27.917, 57.344},
                                                              {41.25, 30.9375, 79.375, 92.656},
                                                              {41.25, 30.9375, 79.375, 57.344},
                                                              {82.5, 61.875, 151.458, 75}});
    expectPlaced(laidOut(page(2, 180, 240, 0.5),
                         {photo(150, 100), photo(100, 150), photo(150, 100), photo(160, 90)}),
                 {{53.752, 35.834, 34.751, 164.431},
                  {53.752, 80.627, 34.751, 97.965},
                  {94.748, 63.166, 124.751, 150.765},
                  {94.748, 53.296, 124.751, 84.300}});
}

TEST(Layout, RowsAreColumnsOnTheSide) {
    expectPlaced(laidOut(page(3, 200, 150, 0.5), photos(5)), {{55, 41.25, 163.75, 116.146},
                                                              {55, 41.25, 100, 116.146},
                                                              {55, 41.25, 36.25, 116.146},
                                                              {82.5, 61.875, 147.083, 44.167},
                                                              {82.5, 61.875, 52.917, 44.167}});
}

std::vector<int> columnSizes(const std::vector<AL_Rect>& rectangles) {
    std::vector<int> sizes;
    for (size_t i = 0; i < rectangles.size(); ++i) {
        if (i == 0 || std::abs(rectangles[i].x - rectangles[i - 1].x) > 0.001)
            sizes.push_back(0);
        ++sizes.back();
    }
    return sizes;
}

TEST(Layout, ColumnCountsFollowThePage) {
    const std::tuple<size_t, std::vector<int>, std::vector<int>> cases[] = {
        {2, {1, 1}, {2}},       {3, {1, 2}, {1, 2}},           {5, {2, 2, 1}, {3, 2}},
        {8, {3, 3, 2}, {4, 4}}, {10, {3, 3, 2, 2}, {4, 3, 3}},
    };
    for (const auto& [count, landscape, portrait] : cases) {
        EXPECT_EQ(columnSizes(laidOut(page(2, 200, 150, 1), photos(count))), landscape);
        EXPECT_EQ(columnSizes(laidOut(page(2, 150, 200, 1), photos(count))), portrait);
    }
    AL_PageArea area = page(2, 200, 150, 1);
    area.distribution = {1, 4};
    EXPECT_EQ(columnSizes(laidOut(area, photos(5))), area.distribution);
    area.distribution = {1, 3};
    EXPECT_EQ(columnSizes(laidOut(area, photos(5))), (std::vector{2, 2, 1}));
    area.distribution = {5, 0};
    EXPECT_EQ(columnSizes(laidOut(area, photos(5))), (std::vector{2, 2, 1}));
}

TEST(Layout, AssistedColumnsKeepTheirPhotos) {
    AL_PageArea area = page(2, 200, 150, 0.5);
    area.useAssisted = true;
    // A column of two at the right and one photo at the left, named from the right.
    const std::vector<AL_Rect> placed =
        laidOut(area, {photoAt(80, 60, 150, 40, 0, true), photoAt(80, 60, 45, 70),
                       photoAt(80, 60, 155, 110)});
    EXPECT_LT(placed[1].x, placed[0].x);
    EXPECT_EQ(placed[0].x, placed[2].x);
    EXPECT_LT(placed[0].y, placed[2].y);
}

TEST(Layout, NewPhotosFindRoomAmongLockedOnes) {
    const AL_PageArea area = page(2, 200, 150, 0.5);
    const std::vector<AL_Rect> settled = {photoAt(80, 60, 45, 100, 0, true),
                                          photoAt(80, 60, 150, 110)};
    std::vector<AL_Rect> withNew = settled;
    withNew.push_back(photoAt(60, 90, 0, 0, 1));
    expectPlaced(laidOut(area, withNew),
                 {{80, 60, 45, 100}, {80, 60, 150, 110}, {41.25, 61.875, 170.078, 56.25}});

    for (int type = 0; type <= 20; ++type)
        if (type != 1 && type != 14) {
            expectPlaced(laidOut(page(type, 200, 150, 0.5), settled),
                         {{80, 60, 45, 100}, {80, 60, 150, 110}});
        }

    // Two boxes don't hold three photos, so the new one gets its place from the columns.
    withNew[0].newness = withNew[1].newness = AL_Rect::placedByUser;
    const std::vector<AL_Rect> inBoxes = laidOut(page(10, 200, 150, 0.5), withNew);
    EXPECT_NEAR(inBoxes[2].x, 170.078, 0.001);

    // Nobody to keep away from: places are taken in their order.
    std::vector<AL_Rect> allNew = {photoAt(80, 60, 5, 5, 1, true), photoAt(80, 60, 5, 5, 1)};
    expectPlaced(laidOut(page(2, 200, 150, 1), allNew), {{100, 75, 50, 75}, {100, 75, 150, 75}});
}

TEST(Layout, CasualVariantsThatLookAlikeAreSkipped) {
    const std::tuple<size_t, int, int> cases[] = {
        {1, 0, 18}, {1, 20, 38}, {2, 2, 2}, {2, 3, 18},
        {4, 8, 8},  {4, 9, 18},  {5, 9, 9}, {4, -1, 35 + 9},
    };
    for (const auto& [count, variation, expected] : cases) {
        AL_PageArea area = page(4, 200, 150, 0.5);
        area.variation = variation;
        std::vector<AL_Rect> rectangles = photos(count);
        EXPECT_EQ(AL_layout_page(area, CameraTurn::clockwise, rectangles), (variation + 36) % 36);
        area.variationChanged = true;
        EXPECT_EQ(AL_layout_page(area, CameraTurn::clockwise, rectangles), expected);
    }
}

TEST(Layout, CasualColumnsLeanAndStep) {
    AL_PageArea area = page(4, 200, 150, 1);
    area.variation = 3; // neither
    const std::vector<AL_Rect> upright = laidOut(area, photos(4));
    EXPECT_NEAR(upright[0].x, upright[1].x, 0.001);
    EXPECT_NEAR(upright[0].y, upright[2].y, 0.001);
    EXPECT_NEAR(upright[0].width, 0.85 * 100 * 1.1, 0.001);
    area.variation = 6 + 1; // both
    const std::vector<AL_Rect> leaning = laidOut(area, photos(4));
    EXPECT_GT(leaning[0].x, leaning[1].x + 1);
    EXPECT_LT(leaning[0].y, leaning[2].y - 1);

    area.layoutType = 5;
    const std::vector<AL_Rect> tilted = laidOut(area, photos(4));
    area.variation += 18;
    const std::vector<AL_Rect> other = laidOut(area, photos(4));
    for (size_t i = 0; i < 4; ++i) {
        EXPECT_NEAR(tilted[i].width, leaning[i].width * 1.1, 0.001);
        EXPECT_NEAR(tilted[i].rotation + other[i].rotation, 0.087 - 0.13, 1e-9);
    }
    EXPECT_NE(tilted[0].rotation, tilted[1].rotation);
    EXPECT_NE(tilted[0].rotation, tilted[2].rotation);
}

TEST(Layout, RadialPhotosGoOutToTheCorners) {
    expectPlaced(laidOut(page(6, 200, 150, 0.5), photos(2)),
                 {{103.2, 77.4, 148.4, 38.7}, {71.309, 53.482, 35.655, 123.259}});
    expectPlaced(
        laidOut(page(6, 200, 150, 0.5), photos(3)),
        {{68.8, 51.6, 100, 75}, {47.54, 35.655, 23.77, 132.173}, {47.54, 35.655, 176.23, 17.827}});
    const AL_Rect centre = laidOut(page(6, 200, 150, 1), photos(6)).front();
    expectPlaced({centre}, {{104.432, 78.324, 110, 67.5}});

    // Kept: the largest photo is the middle, the others stay on their side of it.
    AL_PageArea area = page(6, 200, 150, 0.5);
    area.useAssisted = true;
    const std::vector<AL_Rect> kept =
        laidOut(area, {photoAt(40, 30, 170, 130, 0, true), photoAt(80, 60, 100, 75),
                       photoAt(40, 30, 30, 20)});
    EXPECT_GT(kept[1].width, kept[0].width);
    EXPECT_GT(kept[0].x, kept[1].x);
    EXPECT_GT(kept[0].y, kept[1].y);
    EXPECT_LT(kept[2].x, kept[1].x);
    EXPECT_LT(kept[2].y, kept[1].y);
}

TEST(Layout, RingPhotosTurnAroundTheMiddle) {
    expectPlaced(laidOut(page(7, 200, 150, 0.5), photos(2)),
                 {{68.062, 51.047, 100, 75}, {78.956, 59.217, 45.842, 43.285, -0.938}});
    expectPlaced(laidOut(page(7, 200, 150, 1), photos(5)),
                 {{100, 75, 100, 75},
                  {73.171, 54.878, 37.176, 61.714, -1.323},
                  {73.171, 54.878, 118.981, 21.193, 0.224},
                  {73.171, 54.878, 162.824, 88.286, -1.323},
                  {73.171, 54.878, 81.019, 128.807, 0.224}});

    AL_PageArea area = page(7, 200, 150, 1);
    area.useAssisted = true;
    std::vector<AL_Rect> ring = {photoAt(40, 30, 180, 75, 0, true), photoAt(40, 30, 20, 80),
                                 photoAt(80, 60, 99, 76), photoAt(40, 30, 100, 140),
                                 photoAt(40, 30, 100, 10)};
    std::vector<AL_Rect> kept = laidOut(area, ring);
    expectPlaced({kept[2]}, {{100, 75, 99, 76}});
    EXPECT_LT(kept[4].x, kept[2].x); // the lowest comes first, at the left of the loop
    EXPECT_LT(kept[0].y, kept[2].y); // then the one at the right
    ring[2].newness = AL_Rect::placedByUser;
    expectPlaced({laidOut(area, ring)[2]}, {{100, 75, 100, 75}});
}

TEST(Layout, CurvePhotosFollowTheirCurve) {
    expectPlaced(laidOut(page(8, 200, 150, 0.5), photos(2)),
                 {{110.526, 82.895, 55.263, 108.553}, {110.526, 82.895, 158.553, 55.263, -pi / 2}});
    expectPlaced(laidOut(page(8, 200, 150, 0.5), photos(3)),
                 {{87.5, 65.625, 43.75, 117.188},
                  {87.5, 65.625, 135.469, 110.469, -0.381},
                  {87.5, 65.625, 167.188, 43.75, -pi / 2}});
    EXPECT_NEAR(laidOut(page(8, 200, 150, 1), photos(4))[3].width, 96.552, 0.001);

    // Kept: the ends go to the corners they are near, here the lower left and the upper right.
    AL_PageArea area = page(8, 200, 150, 0);
    area.useAssisted = true;
    const std::vector<AL_Rect> kept =
        laidOut(area, {photoAt(40, 30, 30, 30, 0, true), photoAt(40, 30, 90, 60),
                       photoAt(40, 30, 130, 90), photoAt(40, 30, 170, 130)});
    const double q = (kept[0].width + kept[0].height) / 4;
    EXPECT_NEAR(kept[0].x, q, 0.001);
    EXPECT_NEAR(kept[0].y, q, 0.001);
    EXPECT_NEAR(kept[3].x, 200 - q, 0.001);
    EXPECT_NEAR(kept[3].y, 150 - q, 0.001);
    for (size_t i = 1; i < 4; ++i)
        EXPECT_GT(kept[i].x, kept[i - 1].x);
}

void expectBoxes(int type, int variation, Placed first, Placed last, size_t count) {
    SCOPED_TRACE(testing::Message() << "type " << type << " variation " << variation);
    const AL_FixedOptionsResult result = AL_get_fixed_options(type, 240, 120, variation);
    ASSERT_EQ(result.centres.size(), count);
    EXPECT_EQ(result.autoclip, type == 13);
    for (const auto& [centre, box] :
         {std::pair(result.centres.front(), first), std::pair(result.centres.back(), last)}) {
        EXPECT_NEAR(result.photoWidth, box.width, 1e-6);
        EXPECT_NEAR(result.photoHeight, box.height, 1e-6);
        EXPECT_NEAR(centre.x, box.x, 1e-6);
        EXPECT_NEAR(centre.y, box.y, 1e-6);
    }
}

TEST(FixedLayout, EachTypeHasItsBoxes) {
    expectBoxes(9, 5, {240, 120, 120, 60}, {240, 120, 120, 60}, 1);
    expectBoxes(10, 0, {240, 60, 120, 90}, {240, 60, 120, 30}, 2);
    expectBoxes(10, -1, {120, 120, 60, 60}, {120, 120, 180, 60}, 2);
    expectBoxes(11, 0, {120, 60, 60, 90}, {120, 60, 180, 30}, 4);
    expectBoxes(12, 0, {80, 30, 120, 105}, {80, 30, 120, 15}, 4);
    expectBoxes(12, 1, {60, 40, 30, 60}, {60, 40, 210, 60}, 4);
    expectBoxes(13, 0, {245, 125, 120, 60}, {245, 125, 120, 60}, 1);
    expectBoxes(15, 7, {120, 30, 120, 105}, {120, 30, 120, 15}, 4);
    expectBoxes(15, 5, {60, 60, 30, 90}, {60, 60, 210, 90}, 4);
    expectBoxes(16, 0, {120, 40, 60, 100}, {120, 40, 60, 20}, 3);
    expectBoxes(16, 3, {80, 60, 40, 30}, {80, 60, 200, 30}, 3);
    expectBoxes(17, 0, {240, 30, 80, 105}, {240, 30, 160, 15}, 4);
    expectBoxes(17, 6, {60, 120, 30, 80}, {60, 120, 210, 40}, 4);
    expectBoxes(18, 1, {240, 40, 160, 100}, {240, 40, 160, 20}, 3);
    expectBoxes(18, 2, {80, 120, 40, 40}, {80, 120, 200, 40}, 3);
    expectBoxes(19, 0, {120, 40, 60, 100}, {120, 40, 180, 20}, 6);
    expectBoxes(19, 1, {80, 60, 200, 30}, {80, 60, 40, 90}, 6);
    expectBoxes(20, 0, {120, 30, 60, 105}, {120, 30, 180, 15}, 8);
    expectBoxes(20, 1, {60, 60, 210, 30}, {60, 60, 30, 90}, 8);

    const int limits[] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 2, 4, 4, 1, 0, 4, 3, 4, 3, 6, 8};
    for (int type = 0; type <= 20; ++type)
        EXPECT_EQ(AL_get_fixed_number(type), limits[type]);
}

TEST(FixedLayout, AVariationThatSuitsThePaper) {
    const std::pair<int, int> on_lying_paper[] = {{9, 0},  {10, 1}, {11, 0}, {13, 0}, {15, 3},
                                                  {16, 3}, {17, 2}, {18, 2}, {19, 1}, {20, 1}};
    for (const auto& [type, variation] : on_lying_paper) {
        EXPECT_EQ(AL_get_suitable_variation(type, 297, 210, 0), variation) << type;
        EXPECT_EQ(AL_get_suitable_variation(type, 210, 297, 0), 0) << type;
    }
    EXPECT_EQ(AL_get_suitable_variation(17, 210, 297, 1), 1);
    EXPECT_EQ(AL_get_suitable_variation(17, 210, 297, 3), 4);
}

TEST(FixedLayout, ContactSheetsLeaveRoomForTexts) {
    auto sheet = [](int rows, int columns, bool withInformation) {
        return AL_get_fixed_options(14, 200, 150, 0,
                                    ContactSheetSettings{rows, columns, withInformation});
    };
    const AL_FixedOptions plain = sheet(3, 4, false);
    EXPECT_NEAR(plain.photoWidth, 47.5, 1e-9);
    EXPECT_NEAR(plain.photoHeight, 47.5, 1e-9);
    EXPECT_EQ(plain.centres[11].x, 175);
    EXPECT_EQ(plain.centres[11].y, 25);
    const AL_FixedOptions below = sheet(3, 4, true);
    EXPECT_NEAR(below.photoHeight, 23.75, 1e-9);
    EXPECT_EQ(below.centres[4].y, 87.5);
    const AL_FixedOptions beside = sheet(4, 2, true);
    EXPECT_NEAR(beside.photoWidth, 47.5, 1e-9);
    EXPECT_EQ(beside.centres[1].x, 125);
    EXPECT_EQ(beside.centres[7].y, 18.75);
    EXPECT_THROW(sheet(0, 4, false), AL_LayoutError);
    EXPECT_THROW(AL_get_fixed_options(14, 200, 150, 0), AL_LayoutError);
}

TEST(FixedLayout, PhotosFitTheirBoxes) {
    AL_PageArea area = page(1, 200, 150, 0.5);
    area.fixed = AL_FixedSettings{{40, 60, {{30, 100}, {90, 100}}}, ""};
    const std::vector<AL_Rect> three = {photo(150, 100), photo(100, 150), photo(9, 9)};
    std::vector<AL_Rect> rectangles = three;
    rectangles[1].rotation = pi / 2;
    const std::vector<Placed> turned = {
        {60, 40, 30, 100, -pi / 2}, {40, 60, 90, 100}, {9, 9, 0, 0}};
    expectPlaced(laidOut(area, rectangles), turned);
    AL_layout_page(area, CameraTurn::counterClockwise, rectangles);
    EXPECT_NEAR(rectangles[0].rotation, pi / 2, 1e-9);

    area.fixed->specialType = "rows_and_columns";
    EXPECT_NEAR(laidOut(area, three)[0].width, 40, 1e-9);
    area.layoutType = 12;
    expectPlaced(laidOut(area, three), {{40, 26.667, 30, 100}, {40, 60, 90, 100}, {9, 9, 0, 0}});
    area.layoutType = 15; // follows the photo size, and so do photos without a box
    expectPlaced(laidOut(area, three),
                 {{33, 22, 30, 100}, {33, 49.5, 90, 100}, {7.425, 7.425, 0, 0}});
}

std::string errorOf(auto call) {
    try {
        call();
    } catch (const AL_LayoutError& error) {
        return error.what();
    }
    return "";
}

TEST(Layout, WrongRequestsAreNamed) {
    for (const int type : {-1, 21, 1 << 30}) {
        EXPECT_EQ(errorOf([=] { laidOut(page(type, 200, 150, 1), photos(1)); }),
                  "AL: pa_Seed element of page_areas structure is invalid.");
        EXPECT_NE(errorOf([=] { AL_get_fixed_number(type); }), "");
        EXPECT_NE(errorOf([=] { AL_get_fixed_options(type, 200, 150, 0); }), "");
    }
    EXPECT_NE(errorOf([] { AL_get_fixed_options(8, 200, 150, 0); }), "");
    EXPECT_EQ(errorOf([] { laidOut(page(1, 200, 150, 1), photos(1)); }),
              "AL: fixed layout without settings structure");
    EXPECT_EQ(errorOf([] { laidOut(page(2, 200, 150, 1), {}); }),
              "no elements in rectangles array in AL_layout_pages.");
}

// Every layout type with photo lists as no album should have them.
TEST(Layout, OddPhotosGiveOrdinaryNumbers) {
    std::minstd_rand random;
    auto pick = [&random](std::initializer_list<double> values) {
        return values.begin()[random() % values.size()];
    };
    for (int round = 0; round < 4000; ++round) {
        const int type = round % 21;
        AL_PageArea area =
            page(type, pick({200, 150, 1, 0, -5}), pick({200, 150, 3000, 0}), pick({0, 0.5, 1}));
        area.variation = static_cast<int>(random()) - (1 << 30);
        area.variationChanged = random() % 2;
        area.useAssisted = random() % 2;
        if (random() % 4 == 0)
            area.distribution = {2, static_cast<int>(random() % 3), -1};
        area.fixed = AL_FixedSettings();
        if (type >= 9)
            static_cast<AL_FixedOptions&>(*area.fixed) = AL_get_fixed_options(
                type, 200, 150, area.variation, ContactSheetSettings{3, 4, true});
        std::vector<AL_Rect> rectangles(static_cast<size_t>(pick({1, 2, 3, 7, 200})));
        for (AL_Rect& rectangle : rectangles)
            rectangle = {pick({80, 60, 20, 1200, 0, 1e300}),
                         pick({60, 80, 1, 60, 0}),
                         pick({0, 100, 100, 57, -1e9}),
                         pick({0, 75, 75, 20, 1e6}),
                         pick({0, pi / 2, 1}),
                         random() % 3 == 0,
                         static_cast<int>(random() % 3)};
        const std::vector<AL_Rect> placed = laidOut(area, rectangles);
        for (const AL_Rect& rectangle : placed)
            for (const double number :
                 {rectangle.width, rectangle.height, rectangle.x, rectangle.y, rectangle.rotation})
                ASSERT_TRUE(std::isfinite(number)) << "type " << type << " round " << round;
    }
}

} // namespace
