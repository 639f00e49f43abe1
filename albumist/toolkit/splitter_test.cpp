// The parts of a frame: splitter, status bar, and a rich edit that paints itself among them.

#include "albumist/toolkit/splitter.h"

#include "albumist/toolkit/controls/rich_edit.h"
#include "albumist/toolkit/status_bar.h"
#include "albumist/toolkit/toolkit_test.h"

using namespace platform;

namespace {

using FrameParts = ToolkitTest;

TEST_F(FrameParts, TheSplitterBarFollowsADragAndTheWheelFindsItsPane) {
    OpenDialog();
    VQK_SplitterWnd splitter;
    splitter.Init(dialog);
    ASSERT_TRUE(splitter.CreateStatic(dialog, 2, 1));
    const WindowHandle upper =
        AddControl("Static", AFX_IDW_PANE_FIRST, {}, "", SS_NOTIFY | WS_VSCROLL, splitter);
    const WindowHandle lower =
        AddControl("Static", AFX_IDW_PANE_FIRST + 16, {}, "", SS_NOTIFY | WS_HSCROLL, splitter);
    splitter.SetRowInfo(0, 100, 10);
    MoveWindow(splitter, {10, 10, 270, 210});
    EXPECT_EQ(ColourAt(splitter, {130, 104}), skins::off);
    EXPECT_EQ(ColourAt(splitter, {50, 104}), skins::canvas);

    const Point bar = GetWindowRect(splitter).corner() + Point{50, 104};
    host.Drag(bar, bar + Point{0, 20});
    EXPECT_EQ(ColourAt(splitter, {130, 124}), skins::off);
    EXPECT_EQ(GetPlaceInParent(lower), (Rect{2, 128, 258, 198}));

    const auto scrolls = [&](WindowHandle pane, int turn) {
        host.Watch(pane);
        splitter.SendMessage(WM_MOUSEWHEEL, static_cast<WParam>(MakeLong(0, turn)),
                             MakeLong(Middle(pane)));
        std::vector<std::pair<uint32_t, WParam>> sent;
        for (const Message& message : host.TakeMessages(pane))
            if (message.message == WM_VSCROLL || message.message == WM_HSCROLL)
                sent.emplace_back(message.message, message.wparam);
        return sent;
    };
    EXPECT_THAT(scrolls(upper, 240), testing::ElementsAre(testing::Pair(WM_VSCROLL, SB_LINEUP)));
    EXPECT_THAT(scrolls(upper, 40), testing::ElementsAre(testing::Pair(WM_VSCROLL, SB_PAGEUP)));
    EXPECT_THAT(scrolls(lower, -120), testing::ElementsAre(testing::Pair(WM_HSCROLL, SB_LINEDOWN)));
}

TEST_F(FrameParts, TheGripSizesTheWindowUnlessItIsMaximised) {
    OpenDialog({400, 300}, WS_CAPTION | WS_THICKFRAME | WS_MAXIMIZEBOX);
    VQK_StatusBar status;
    status.Init(dialog, GetUIFontDesc());
    ASSERT_TRUE(status.Create(dialog));
    EXPECT_EQ(GetWindowRect(status).height(), 26);
    const auto grip = [&] {
        return Point{GetWindowRect(status).right - 15, GetWindowRect(status).bottom - 5};
    };
    EXPECT_EQ(status.SendMessage(WM_NCHITTEST, 0, MakeLong(Middle(status))), HTCLIENT);
    host.Click(grip());
    host.RunUntilIdle();
    EXPECT_THAT(dialog.system_commands, testing::ElementsAre(SC_SIZE + WMSZ_BOTTOMRIGHT));

    status.SetPaneText(0, "&\u2588");
    EXPECT_EQ(ColourAt(status, {24, 13}), skins::menu_text); // Behind the "&".

    ShowWindow(dialog, SW_MAXIMIZE);
    status.SendMessage(WM_SIZE);
    EXPECT_EQ(status.SendMessage(WM_NCHITTEST, 0, MakeLong(grip())), HTCLIENT);
}

TEST_F(FrameParts, TheSceneIsNeverDrawnOverARichEdit) {
    OpenDialog();
    VQK_RichEditCtrl edit;
    edit.Init(dialog);
    AddControl("RichEdit20A", 10, {20, 20, 120, 80}, "", ES_MULTILINE);
    ASSERT_TRUE(edit.SubclassDlgItem(10, dialog));
    const Point was = Middle(edit) - GetWindowRect(dialog).corner();
    const auto after_expose = [&](Point point) {
        host.RunUntilIdle();
        dialog.Expose();
        return ColourAt(dialog, point);
    };
    EXPECT_EQ(after_expose(was), white);
    MoveWindow(edit, {220, 20, 320, 80});
    EXPECT_EQ(ColourAt(dialog, was), skins::ground);
    EXPECT_EQ(after_expose(was + Point{200, 0}), white);
    ShowWindow(edit, SW_HIDE);
    EXPECT_EQ(ColourAt(dialog, was + Point{200, 0}), skins::ground);
    ShowWindow(edit, SW_SHOW);
    EXPECT_EQ(after_expose(was + Point{200, 0}), white);
    DestroyWindow(edit);
    EXPECT_EQ(ColourAt(dialog, was + Point{200, 0}), skins::ground);
}

} // namespace
