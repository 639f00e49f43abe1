#include <gtest/gtest.h>

#include "albumist/photoedit/viewport.h"
#include "albumist/photoedit/window_places.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

// A photo of 600 x 400 pixels, shown at its own size.
PV_Viewport ViewOfSize(Size view) {
    PV_Viewport viewport;
    viewport.SetPhoto({.xmin = -30, .xmax = 30, .ymin = -20, .ymax = 20}, 600);
    viewport.SetZoom(10);
    viewport.SetViewSize(view);
    viewport.CentreOn({0, 0});
    return viewport;
}

TEST(Viewport, ZoomsWithinItsRange) {
    PV_Viewport viewport = ViewOfSize({610, 410});
    viewport.SetZoom(0);
    EXPECT_EQ(viewport.PhotoSize(), (Size{213, 142}));
    EXPECT_FALSE(viewport.CanZoomOut());
    viewport.SetZoom(1000);
    EXPECT_EQ(viewport.PhotoSize(), (Size{4740, 3160}));
    EXPECT_FALSE(viewport.CanZoomIn());

    viewport.SetPhoto({.xmax = 1, .ymax = 1}, 4); // So small that both ends meet.
    EXPECT_EQ(viewport.PhotoSize(), (Size{142, 142}));
}

TEST(Viewport, LeavesRoomForTheScrollBarsThatItNeeds) {
    EXPECT_EQ(ViewOfSize({610, 410}).area.size(), (Size{600, 400}));
    EXPECT_EQ(ViewOfSize({609, 426}).area.size(), (Size{599, 400}));
    EXPECT_EQ(ViewOfSize({609, 425}).area.size(), (Size{583, 399}));
    EXPECT_EQ(ViewOfSize({610, 409}).area.size(), (Size{584, 383}));
    EXPECT_EQ(ViewOfSize({}).ViewSizeWithin({900, 300}), (Size{626, 300}));
}

TEST(Viewport, CentresASmallPhotoAndLeavesNoGapBesideALargeOne) {
    PV_Viewport viewport = ViewOfSize({826, 210});
    viewport.CentreOn({30, -20});
    EXPECT_EQ(viewport.origin, (Point{105, -195}));
    viewport.ScrollTo({50, -50});
    EXPECT_EQ(viewport.origin, (Point{105, 5}));
    EXPECT_EQ(viewport.VisiblePart(), (Rect{0, 0, 600, 200}));
}

TEST(EditorPlaces, KeepToTheScreenAndToTheLimits) {
    constexpr Rect screen = {0, 0, 1000, 800};
    constexpr Rect window = {300, 300, 700, 600};
    EXPECT_EQ(PV_ResizedWindow(window, {200, 100}, screen, 150), (Rect{400, 400, 600, 500}));
    EXPECT_EQ(PV_ResizedWindow(window, {2000, 500}, screen, 150), (Rect{0, 150, 1000, 650}));
    EXPECT_EQ(PV_ResizedWindow(window, {400, 700}, screen, 150), (Rect{300, 0, 700, 700}));

    EXPECT_EQ(PV_ToolBarPlace(window, {250, 150}, screen).corner(), (Point{300, 600}));
    EXPECT_EQ(PV_ToolBarPlace(Move(window, {600, 150}), {250, 150}, screen).corner(),
              (Point{750, 650}));

    constexpr PV_SizeLimits limits = {{100, 320}, {350, 500}};
    EXPECT_EQ(PV_LimitedSizing(window, WMSZ_TOPLEFT, limits), (Rect{350, 280, 700, 600}));
    EXPECT_EQ(PV_LimitedSizing(window, WMSZ_BOTTOMRIGHT, limits), (Rect{300, 300, 650, 620}));
}

} // namespace
