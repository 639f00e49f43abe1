#include "albumist/toolkit/dialog.h"

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/toolkit_test.h"
#include "platform/draw/density.h"

using namespace platform;

namespace {

using SkinnedDialog = ToolkitTest;

TEST_F(SkinnedDialog, HitCodes) {
    OpenDialog({400, 300}, WS_CAPTION | WS_SYSMENU | WS_MINIMIZEBOX | WS_MAXIMIZEBOX);
    EXPECT_EQ(ClientToScreen(dialog, GetClientRect(dialog)), (Rect{104, 136, 496, 396}));
    const auto hit = [&](Point point) {
        return dialog.SendMessage(WM_NCHITTEST, 0, MakeLong(point + Point{100, 100}));
    };
    const std::pair<Point, int> cases[] = {
        {{-1, 9}, HTNOWHERE},        {{3, 32}, HTTOPLEFT},     {{3, 33}, HTLEFT},
        {{397, 269}, HTBOTTOMRIGHT}, {{33, 3}, HTTOP},         {{32, 297}, HTBOTTOMLEFT},
        {{4, 4}, HTSYSMENU},         {{300, 20}, HTMINBUTTON}, {{332, 20}, HTMAXBUTTON},
        {{395, 35}, HTCLOSE},        {{299, 36}, HTCAPTION},   {{299, 37}, HTCLIENT}};
    for (const auto& [point, code] : cases)
        EXPECT_EQ(hit(point), code) << point.x << ", " << point.y;
    ModifyStyle(dialog, WS_MINIMIZEBOX, DS_MODALFRAME);
    EXPECT_EQ(hit({2, 100}), HTBORDER);
    EXPECT_EQ(hit({310, 20}), HTCAPTION);
    ModifyStyle(dialog, WS_CAPTION, 0);
    EXPECT_EQ(hit({0, 0}), HTCLIENT);
}

TEST_F(SkinnedDialog, ClosesOnlyByAReleaseOnItsButton) {
    OpenDialog();
    const Point close = {480, 120};
    const Point away = {300, 300};
    const auto state = [&] {
        host.RunUntilIdle();
        return dialog.GetDecoration()->GetButtonState(VQK_CLOSE);
    };
    host.MovePointer(close);
    EXPECT_EQ(state(), VQK_HOVER);
    host.Drag(close, away);
    EXPECT_EQ(state(), VQK_NORMAL);
    EXPECT_EQ(GetCapture(), 0u);
    EXPECT_THAT(dialog.system_commands, testing::IsEmpty());

    host.MovePointer(close);
    host.Press();
    host.MovePointer(away);
    EXPECT_EQ(state(), VQK_NORMAL);
    host.MovePointer(close);
    EXPECT_EQ(state(), VQK_PRESSED);
    host.Release();
    host.RunUntilIdle();
    EXPECT_THAT(dialog.system_commands, testing::ElementsAre(SC_CLOSE));
}

TEST_F(SkinnedDialog, MovesSizesAndRestores) {
    OpenDialog({400, 300}, WS_CAPTION | WS_SYSMENU | WS_MAXIMIZEBOX);
    host.Click({250, 120});
    host.Click({498, 250});
    host.RunUntilIdle();
    ShowWindow(dialog, SW_MAXIMIZE);
    EXPECT_EQ(dialog.GetDecoration()->GetButtonState(VQK_MAXIMIZE), VQK_HIDDEN);
    const Rect all = GetWindowRect(dialog);
    host.Click({all.right - 50, all.top + 20});
    EXPECT_EQ(ColourAt(dialog, {all.width() - 20, all.height() - 20}), skins::ground);
    EXPECT_THAT(dialog.system_commands,
                testing::ElementsAre(SC_MOVE + HTCAPTION, SC_SIZE + WMSZ_RIGHT, SC_RESTORE));
}

TEST_F(SkinnedDialog, APageMovesAndHidesWithItsControls) {
    for (const int density : {1, 2}) {
        SetDensity(density);
        OpenDialog();
        VQK_Dialog page;
        DialogTemplate empty;
        empty.style = WS_CHILD | WS_VISIBLE;
        ASSERT_TRUE(page.CreateIndirect(empty, dialog));
        MoveWindow(page, {0, 0, 100, 100});
        AddControl("Button", 1, {10, 10, 200, 40}, "", 0, page);
        VQK_SkinControl<VQK_Button>(page, page, 1, GetUIFontDesc(), VQK_push_button);
        MoveWindow(page, {100, 100, 200, 200});
        EXPECT_EQ(ColourAt(dialog, {4 + 50, 36 + 25}), skins::ground);
        EXPECT_EQ(ColourAt(dialog, {4 + 150, 36 + 110}), skins::line);
        EXPECT_EQ(ColourAt(dialog, {4 + 150, 36 + 111}), white);
        EXPECT_EQ(ColourAt(dialog, {4 + 205, 36 + 125}), skins::ground); // Beyond the page.
        ShowWindow(page, SW_HIDE);
        EXPECT_EQ(ColourAt(dialog, {4 + 150, 36 + 125}), skins::ground);
        DestroyWindow(dialog);
    }
}

} // namespace
