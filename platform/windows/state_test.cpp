// Top-level windows between the program and a desktop: states, screens, drops and density.

#include "platform/windows/windows_test.h"

namespace platform {
namespace {

using States = Windows;
constexpr uint32_t sizable_style = WS_CAPTION | WS_THICKFRAME | WS_VISIBLE;

TEST_F(States, AMinimisedWindowComesBackAsItWas) {
    const Rect normal = {100, 100, 500, 400};
    const WindowHandle window = Top({}, normal, sizable_style);
    ShowWindow(window, SW_MAXIMIZE);
    ShowWindow(window, SW_MINIMIZE);
    EXPECT_FALSE(host.IsShown(window));
    ShowWindow(window, SW_RESTORE);
    EXPECT_TRUE(host.IsShown(window));
    EXPECT_TRUE(IsZoomed(window));
    ShowWindow(window, SW_RESTORE);
    EXPECT_EQ(GetWindowRect(window), normal);
}

TEST_F(States, TheDesktopHasTheLastWord) {
    const Rect normal = {100, 100, 500, 400};
    const WindowHandle window = Top({}, normal, sizable_style);
    host_event::Placed(window, {0, 30, 1200, 900}, true);
    host.RunUntilIdle();
    EXPECT_TRUE(IsZoomed(window));
    EXPECT_EQ(GetWindowRect(window), (Rect{0, 30, 1200, 900}));
    EXPECT_EQ(GetWindowPlacement(window).normal_position, normal);
    host_event::Placed(window, {0, 0, 50, 20}, false); // Below its smallest size.
    host.RunUntilIdle();
    EXPECT_FALSE(IsZoomed(window));
    EXPECT_EQ(GetWindowRect(window), (Rect{0, 0, 50, 20}));
}

TEST_F(States, AWindowFillsTheScreenThatShowsMostOfIt) {
    const Rect second = {1280, 0, 2080, 600};
    host.more_screens = {second};
    const WindowHandle window = Top({}, {1200, 100, 1600, 400}, sizable_style);
    ShowWindow(window, SW_MAXIMIZE);
    EXPECT_EQ(GetWindowRect(window), second);
}

TEST_F(States, ADenseWindowHasTheSameLayoutAndTwiceThePixels) {
    SetDensity(2);
    const WindowHandle window = Top(Tell("top", {{WM_LBUTTONDOWN, "press"}}));
    const WindowHandle child =
        Child(window, {10, 10, 20, 20}, Tell("child", {{WM_LBUTTONDOWN, "press"}}));
    MoveWindow(window, {100, 100, 700, 500});
    host.Click({119, 119});
    host.Click({120, 120});
    host.RunUntilIdle();
    EXPECT_EQ(log, (Log{"child:press", "top:press"}));
    GetDC(child)->FillRect({0, 0, 99, 99}, black);
    EXPECT_EQ(host.DensePixel(window, {39, 39}), PixelOf(black));
    EXPECT_EQ(host.DensePixel(window, {40, 40}), PixelOf(white));
    EXPECT_EQ(host.DensePixel(window, {1199, 799}), PixelOf(white));
}

TEST_F(States, ADropIsLetThroughUntilTheWindowHasRefusedIt) {
    struct Refuser : DropTarget {
        uint32_t DragEnter(const DataObject&, uint32_t, Point, uint32_t) override { return 0; }
        uint32_t DragOver(uint32_t, Point, uint32_t) override { return 0; }
        uint32_t Drop(const DataObject&, uint32_t, Point, uint32_t) override { return 0; }
    };
    const WindowHandle window = Top();
    RegisterDragDrop(window, std::make_shared<Refuser>());
    const auto move = [&] {
        return host_event::DragMoved(window, {200, 200}, 0, DROPEFFECT_COPY | DROPEFFECT_MOVE,
                                     std::make_shared<DataObject>());
    };
    EXPECT_EQ(move(), DROPEFFECT_COPY);
    host.RunUntilIdle();
    EXPECT_EQ(move(), DROPEFFECT_NONE);
    host_event::DragLeft(window);
}

} // namespace
} // namespace platform
