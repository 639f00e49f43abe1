#include "albumist/photoedit/cropper/crop_frame.h"

#include <gmock/gmock.h>

namespace {

using enum CropHandle;
using Sides = std::array<double, 4>; // Left, bottom, right, top.

constexpr UT_Rect limits = {.xmax = 120, .ymax = 90};
constexpr UT_Rect frame = {.xmin = 30, .xmax = 60, .ymin = 30, .ymax = 50};
constexpr CropRules free_shape = {limits};
constexpr CropRules may_swap = {limits, 1.5};
constexpr CropRules fixed_shape = {limits, 1.5, false};

void ExpectSides(const UT_Rect& rect, const Sides& sides) {
    EXPECT_THAT((Sides{rect.xmin, rect.ymin, rect.xmax, rect.ymax}),
                testing::Pointwise(testing::DoubleNear(1e-9), sides));
}

TEST(CropDrag, FollowsTheMouseWithinItsRules) {
    const struct {
        const char* what;
        CropRules rules;
        CropHandle handle;
        UT_Point to;
        Sides sides;
        CropHandle becomes;
    } cases[] = {
        {"a corner", free_shape, top_right, {80, 70}, {30, 30, 80, 70}, top_right},
        {"past the anchor", free_shape, top_left, {70, 10}, {60, 10, 70, 30}, bottom_right},
        {"out of the photo", free_shape, bottom_left, {-9, -9}, {0, 0, 60, 50}, bottom_left},
        {"an edge", free_shape, left, {10, 80}, {10, 30, 60, 50}, left},
        {"past the other edge", free_shape, top, {0, 20}, {30, 20, 60, 30}, bottom},
        {"along a limit", free_shape, inside, {500, 45}, {90, 35, 120, 55}, inside},
        {"an edge keeps the shape", fixed_shape, right, {90, 0}, {30, 20, 90, 60}, right},
        {"and is pushed inside", fixed_shape, right, {120, 0}, {30, 10, 120, 70}, right},
        {"growing sideways", fixed_shape, top, {0, 90}, {0, 30, 90, 90}, top},
        {"steeply it turns", may_swap, top_right, {40, 90}, {30, 30, 70, 90}, top_right},
        {"unless it is fixed", fixed_shape, top_right, {45, 90}, {30, 30, 45, 40}, top_right},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        CropDrag drag(c.rules, frame, c.handle, frame.Centre());
        drag.DragTo(c.to);
        ExpectSides(drag.frame(), c.sides);
        EXPECT_EQ(drag.handle(), c.becomes);
    }
}

TEST(CropDrag, OfAFixedShapeNeverOutgrowsThePhoto) {
    CropDrag drag(fixed_shape, {.xmax = 30, .ymax = 20}, top, {});
    drag.DragTo({0, 90});
    ExpectSides(drag.frame(), {0, 0, 120, 80});
}

TEST(CropDrag, WithoutMovementGivesOnePixelInsideThePhoto) {
    const auto click = [](UT_Point at) {
        return CropDrag(free_shape, UT_Rect::Around(at, at), bottom_right, at).Finish(0.5);
    };
    ExpectSides(click({10, 20}), {10, 19.5, 10.5, 20});
    ExpectSides(click({120, 0}), {119.5, 0, 120, 0.5});
}

TEST(CropFrame, TurnsAboutItsCentreAndShrinksToFit) {
    ExpectSides(TurnedFrame(frame, free_shape), {35, 25, 55, 55});
    const UT_Rect wide = {.xmax = 120, .ymax = 80};
    ExpectSides(TurnedFrame(wide, free_shape), {20, 0, 100, 90});
    ExpectSides(TurnedFrame(wide, may_swap), {30, 0, 90, 90});
}

TEST(CropFrame, IsGrabbedWithinFourPixels) {
    EXPECT_EQ(HandleAt(frame, {26, 26}), top_left);
    EXPECT_EQ(HandleAt(frame, {64, 54}), bottom_right);
    EXPECT_EQ(HandleAt(frame, {45, 34}), top);
    EXPECT_EQ(HandleAt(frame, {56, 40}), right);
    EXPECT_EQ(HandleAt(frame, {45, 40}), inside);
    EXPECT_EQ(HandleAt(frame, {25, 40}), std::nullopt);
}

TEST(CropFrame, FadesAsTheMouseLeaves) {
    EXPECT_EQ(HoverAlpha(frame, {27, 40}), 255);
    EXPECT_EQ(HoverAlpha(frame, {23.5, 40}), 127);
    EXPECT_EQ(HoverAlpha(frame, {20, 40}), 0);
}

} // namespace
