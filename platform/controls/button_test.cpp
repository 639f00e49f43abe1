#include "platform/controls/controls_test.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(Controls, ButtonsClickByMouseAndSpace) {
    const WindowHandle button = Add("Button", {10, 10, 90, 40});
    Click({20, 20});
    EXPECT_EQ(GetFocus(), button);
    Keys({VK_SPACE});
    EXPECT_THAT(TakeCommands(), ElementsAre(BN_CLICKED, BN_CLICKED));
    host.Drag({120, 120}, {300, 300}); // Released elsewhere.
    host.RunUntilIdle();
    EXPECT_THAT(commands, IsEmpty());
    EXPECT_EQ(GetCapture(), 0u);
}

TEST_F(Controls, ADoubleClickOnAnOwnerDrawnButtonIsOnlyTold) {
    const WindowHandle button = Add("Button", {10, 10, 90, 40}, BS_OWNERDRAW);
    host.MovePointer({120, 120});
    host.Press();
    host.RunUntilIdle();
    EXPECT_EQ(GetCapture(), button);
    EXPECT_EQ(draws.back().state & ODS_SELECTED, ODS_SELECTED);
    host.Release();
    host.Press();
    host.RunUntilIdle();
    EXPECT_EQ(GetCapture(), 0u);
    host.Release();
    host.RunUntilIdle();
    EXPECT_THAT(commands, ElementsAre(BN_CLICKED, BN_DOUBLECLICKED));
}

TEST_F(Controls, ChecksFollowTheKindOfButton) {
    const WindowHandle by_owner = Add("Button", {0, 0, 90, 20}, BS_CHECKBOX);
    const WindowHandle box = Add("Button", {0, 20, 90, 40}, BS_AUTOCHECKBOX);
    std::vector<WindowHandle> radios;
    for (int i = 0; i < 4; i++) // Two groups of two.
        radios.push_back(Add("Button", {0, 40 + 20 * i, 90, 60 + 20 * i},
                             BS_AUTORADIOBUTTON | (i % 2 == 0 ? WS_GROUP : 0)));
    for (const int y : {10, 30, 50, 70, 110})
        Click({8, y});
    const auto is_checked = [](WindowHandle one) { return SendMessage(one, BM_GETCHECK); };
    EXPECT_EQ(is_checked(by_owner), 0);
    EXPECT_EQ(is_checked(box), 1);
    EXPECT_EQ(is_checked(radios[0]), 0);
    EXPECT_EQ(is_checked(radios[1]), 1);
    EXPECT_EQ(is_checked(radios[2]), 0);
    EXPECT_EQ(is_checked(radios[3]), 1);
    host.AdvanceClock(1000);
    Click({8, 30});
    EXPECT_EQ(is_checked(box), 0);
}

TEST_F(Controls, StaticsLetTheMouseThroughUnlessTheyNotify) {
    Add("Static", {0, 0, 50, 20});
    const WindowHandle link = Add("Static", {60, 0, 110, 20}, SS_NOTIFY);
    EXPECT_EQ(WindowFromPoint({110, 110}), form);
    EXPECT_EQ(WindowFromPoint({170, 110}), link);
}

TEST_F(Controls, SlidersTellHowTheyWereMoved) {
    const WindowHandle slider = Add("msctls_trackbar32", {0, 0, 30, 200}, TBS_VERT | TBS_NOTICKS);
    std::vector<int> codes;
    answer = [&](uint32_t message, WParam wparam, LParam) {
        if (message == WM_VSCROLL)
            codes.push_back(LowWord(wparam));
        return 0;
    };
    Rect thumb;
    Rect channel;
    SendMessage(slider, TBM_GETTHUMBRECT, 0, AsLParam(&thumb));
    SendMessage(slider, TBM_GETCHANNELRECT, 0, AsLParam(&channel));
    EXPECT_GT(channel.width(), channel.height()); // Reported lying.
    const Point grip = {(thumb.left + thumb.right) / 2 + 100, (thumb.top + thumb.bottom) / 2 + 100};
    host.MovePointer(grip);
    host.Press();
    host.RunUntilIdle();
    host.MovePointer(grip + Point{0, 500});
    host.Release();
    host.RunUntilIdle();
    EXPECT_EQ(SendMessage(slider, TBM_GETPOS), 100);
    EXPECT_THAT(codes, ElementsAre(SB_THUMBTRACK, SB_THUMBPOSITION, SB_ENDSCROLL));
    EXPECT_THAT(notices, ElementsAre(NM_RELEASEDCAPTURE));
    codes.clear();
    Keys({VK_PRIOR});
    EXPECT_EQ(SendMessage(slider, TBM_GETPOS), 80);
    EXPECT_THAT(codes, ElementsAre(SB_PAGEUP, SB_ENDSCROLL));
}

// Owners take an arrow's number at once and a typed one only later; they tell them apart by this.
TEST_F(Controls, AnArrowSetsThePositionBeforeTheText) {
    const WindowHandle edit = Add("Edit", {0, 0, 80, 20}, 0, "5");
    const WindowHandle arrows =
        Add("msctls_updown32", {0, 0, 10, 10},
            UDS_AUTOBUDDY | UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_ARROWKEYS);
    EXPECT_EQ(static_cast<WindowHandle>(SendMessage(arrows, UDM_GETBUDDY)), edit);
    EXPECT_EQ(GetPlaceInParent(edit).right, GetPlaceInParent(arrows).left);
    SendMessage(arrows, UDM_SETRANGE32, 1, 50);
    SendMessage(arrows, UDM_SETPOS, 0, 5);
    std::vector<std::string> seen;
    answer = [&](uint32_t message, WParam wparam, LParam) {
        if (message == WM_COMMAND && HighWord(wparam) == EN_CHANGE)
            seen.push_back(GetWindowText(edit) + "=" +
                           std::to_string(SendMessage(arrows, UDM_GETPOS)));
        return 0;
    };
    Click({75, 3});
    Type("20"); // In place of what the arrow has set.
    Keys({VK_DOWN});
    EXPECT_THAT(seen, ElementsAre("6=6", "2=6", "20=6", "19=19"));

    seen.clear();
    host.MovePointer({175, 103});
    host.Press();
    host.AdvanceClock(1000);
    host.Release();
    host.RunUntilIdle();
    EXPECT_GT(SendMessage(arrows, UDM_GETPOS), 25);
    SendMessage(arrows, UDM_SETPOS, 0, 99);
    EXPECT_EQ(GetWindowText(edit), "50");
}

TEST_F(Controls, AProgressBarAnswersItsRangeBefore) {
    const WindowHandle bar = Add("msctls_progress32", {0, 0, 100, 10});
    EXPECT_EQ(SendMessage(bar, PBM_SETRANGE32, 0, 50), MakeLong(0, 100));
    EXPECT_EQ(SendMessage(bar, PBM_SETRANGE32, 0, 7), MakeLong(0, 50));
}

TEST_F(Controls, TipsShowWhenTheMouseRests) {
    const WindowHandle tip = CreateWindow(
        {.class_name = "tooltips_class32", .style = WS_POPUP | TTS_ALWAYSTIP, .parent = form});
    const ToolInfo tool = {.window = form, .id = 7, .rect = {0, 0, 600, 400}};
    SendMessage(tip, TTM_ADDTOOL, 0, AsLParam(&tool));
    int asked = 0;
    answer = [&](uint32_t message, WParam wparam, LParam lparam) {
        const Message relayed = {form, message, wparam, lparam};
        if (message >= WM_MOUSEFIRST && message < WM_MOUSELAST)
            SendMessage(tip, TTM_RELAYEVENT, 0, AsLParam(&relayed));
        if (message == WM_NOTIFY && FromLParam<NotifyHeader>(lparam)->code == TTN_NEEDTEXT) {
            FromLParam<ToolTipText>(lparam)->text = "A view";
            asked++;
        }
        return 0;
    };
    host.MovePointer({150, 150});
    host.RunUntilIdle();
    host.AdvanceClock(400);
    SendMessage(tip, TTM_ACTIVATE, 0); // Something else is under the mouse: it has to rest again.
    SendMessage(tip, TTM_ACTIVATE, 1);
    host.AdvanceClock(400);
    EXPECT_FALSE(IsWindowVisible(tip));
    host.AdvanceClock(200);
    EXPECT_TRUE(IsWindowVisible(tip));
    EXPECT_EQ(asked, 1);
    Click({50, 50});
    SendMessage(tip, TTM_ACTIVATE, 0); // The press has put something there.
    SendMessage(tip, TTM_ACTIVATE, 1);
    host.AdvanceClock(600);
    EXPECT_FALSE(IsWindowVisible(tip));

    host.MovePointer({160, 150});
    host.RunUntilIdle();
    host.AdvanceClock(600);
    EXPECT_TRUE(IsWindowVisible(tip));
    host.SwitchAway();
    host.AdvanceClock(200);
    EXPECT_FALSE(IsWindowVisible(tip));
}

} // namespace
} // namespace platform
