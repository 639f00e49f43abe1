// What gets painted, when, and what may be drawn on.

#include "platform/windows/windows_test.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr uint32_t red = 0xFFFF0000;
constexpr uint32_t green = 0xFF00FF00;
constexpr uint32_t white_pixel = 0xFFFFFFFF;

WindowProcedure Fill(Colour colour) {
    return [colour](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m != WM_PAINT)
            return CallNextProcedure(w, m, wp, lp);
        const PaintStruct paint = BeginPaint(w);
        paint.context->FillRect(GetClientRect(w), colour);
        return LResult{0};
    };
}

TEST_F(Windows, PaintingWaitsForEverythingElse) {
    const WindowHandle top =
        Top(Tell("top", {{WM_PAINT, "paint"}, {WM_USER, "posted"}, {WM_MOUSEMOVE, "mouse"}}));
    Child(top, {0, 0, 10, 10}, Tell("child", {{WM_PAINT, "paint"}}));
    SetTimer(top, 7, 1);
    host.MovePointer({150, 150});
    PostMessage(top, WM_USER);
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("top:posted", "top:mouse", "top:paint", "child:paint"));
    log.clear();
    EXPECT_FALSE(GetUpdateRect(top));
    UpdateWindow(top);
    host.RunUntilIdle();
    EXPECT_THAT(log, IsEmpty());

    const Rect part = {20, 20, 30, 30};
    InvalidateRect(top, &part);
    Rect update;
    EXPECT_TRUE(GetUpdateRect(top, &update));
    EXPECT_EQ(update, part);
    UpdateWindow(top);
    EXPECT_THAT(log, ElementsAre("top:paint"));
}

TEST_F(Windows, HiddenAndMovedChildrenUncoverTheirParent) {
    const WindowHandle top = Top(Fill(RGB(255, 0, 0)));
    const WindowHandle child = Child(top, {10, 10, 50, 50}, Fill(RGB(0, 255, 0)));
    host.RunUntilIdle();
    EXPECT_EQ(host.Pixel(top, {20, 20}), green);
    MoveWindow(child, {100, 10, 140, 50});
    host.RunUntilIdle();
    EXPECT_EQ(host.Pixel(top, {20, 20}), red);
    EXPECT_EQ(host.Pixel(top, {110, 20}), green);
    ShowWindow(child, SW_HIDE);
    host.RunUntilIdle();
    EXPECT_EQ(host.Pixel(top, {110, 20}), red);
    ShowWindow(child, SW_SHOW);
    host.RunUntilIdle();
    DestroyWindow(child);
    host.RunUntilIdle();
    EXPECT_EQ(host.Pixel(top, {110, 20}), red);
}

TEST_F(Windows, ContextsDrawOverChildrenUnlessTheStyleLeavesThemOut) {
    for (const uint32_t style : {0u, WS_CLIPCHILDREN}) {
        const WindowHandle top = Top({}, {100, 100, 300, 300}, WS_POPUP | WS_VISIBLE | style);
        const WindowHandle child = Child(top, {10, 10, 50, 50});
        host.RunUntilIdle();
        GetDC(top)->FillRect({0, 0, 200, 200}, RGB(255, 0, 0));
        EXPECT_EQ(host.Pixel(top, {20, 20}), style ? white_pixel : red);
        EXPECT_EQ(host.Pixel(top, {60, 60}), red);
        // A child never draws outside of itself or of its parent.
        MoveWindow(child, {180, 180, 220, 220});
        host.RunUntilIdle();
        GetDC(child)->FillRect({-100, -100, 100, 100}, RGB(0, 255, 0));
        EXPECT_EQ(host.Pixel(top, {179, 190}), red);
        EXPECT_EQ(host.Pixel(top, {199, 199}), green);
        DestroyWindow(top);
    }
}

TEST_F(Windows, FramesArePaintedWithTheirRegion) {
    std::vector<Rect> regions;
    const auto procedure = [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_NCCALCSIZE) {
            FromLParam<NcCalcSizeParams>(lp)->client.top += 30;
            return LResult{0};
        }
        if (m == WM_NCPAINT) {
            regions.push_back(reinterpret_cast<const Region*>(wp)->bounds());
            return LResult{0};
        }
        return CallNextProcedure(w, m, wp, lp);
    };
    const WindowHandle top = Top(procedure);
    host.RunUntilIdle();
    EXPECT_THAT(regions, ElementsAre(Rect{100, 100, 500, 130}));
    GetWindowDC(top)->FillRect({0, 0, 400, 30}, RGB(255, 0, 0));
    GetDC(top)->FillRect({0, 0, 1, 1}, RGB(0, 255, 0));
    EXPECT_EQ(host.Pixel(top, {0, 29}), red);
    EXPECT_EQ(host.Pixel(top, {0, 30}), green);
}

TEST_F(Windows, ScrollBarsComeAndGoWithWhatThereIsToScroll) {
    const WindowHandle view = Child(Top(), {0, 0, 100, 100});
    const auto bar = [&] { return (GetWindowStyle(view) & WS_VSCROLL) != 0; };
    EXPECT_EQ(SetScrollInfo(view, SB_VERT, {.maximum = 99, .page = 20, .position = 95}), 80);
    EXPECT_TRUE(bar());
    EXPECT_EQ(GetClientRect(view).width(), 84);
    SetScrollPos(view, SB_VERT, -5);
    EXPECT_EQ(GetScrollPos(view, SB_VERT), 0);
    SetScrollInfo(view, SB_VERT, {.mask = SIF_PAGE, .page = 100});
    EXPECT_FALSE(bar());
    EXPECT_EQ(GetClientRect(view).width(), 100);
    SetScrollInfo(view, SB_VERT,
                  {.mask = SIF_ALL | SIF_DISABLENOSCROLL, .maximum = 99, .page = 100});
    EXPECT_TRUE(bar());
    EXPECT_FALSE(IsScrollBarEnabled(view, SB_VERT));
}

TEST_F(Windows, WindowsOfAnySizeAreFine) {
    const WindowHandle tiny = Top({}, {0, 0, 0, 0});
    const WindowHandle huge = Top({}, {-20000, 0, 20000, 40000});
    for (const WindowHandle window : {tiny, huge}) {
        host.RunUntilIdle();
        GetWindowDC(window)->FillRect({-50000, -50000, 50000, 50000}, RGB(255, 0, 0));
        SetWindowPos(window, 0, INT32_MAX, INT32_MIN, INT32_MAX, -1, 0);
        host.RunUntilIdle();
        EXPECT_TRUE(IsWindow(window));
    }
    EXPECT_EQ(GetWindowRect(tiny).height(), 0);
}

} // namespace
} // namespace platform
