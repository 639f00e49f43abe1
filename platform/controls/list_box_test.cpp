#include "platform/controls/controls_test.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

void Fill(WindowHandle window, uint32_t message, std::initializer_list<const char*> texts) {
    for (const char* text : texts)
        SendMessage(window, message, 0, AsLParam(text));
}

TEST_F(Controls, AListShowsItsScrollBarWhileItNeedsOne) {
    const WindowHandle list = Add("ListBox", {0, 0, 100, 60}, WS_VSCROLL);
    const auto has_bar = [&] { return (GetWindowStyle(list) & WS_VSCROLL) != 0; };
    const int fit = 60 / static_cast<int>(SendMessage(list, LB_GETITEMHEIGHT));
    EXPECT_FALSE(has_bar());
    for (int i = 0; i < fit; i++)
        Fill(list, LB_ADDSTRING, {"x"});
    EXPECT_FALSE(has_bar());
    Fill(list, LB_ADDSTRING, {"x"});
    EXPECT_TRUE(has_bar());
    SendMessage(list, LB_SETTOPINDEX, 100);
    EXPECT_EQ(SendMessage(list, LB_GETTOPINDEX), 1);
    SendMessage(list, LB_DELETESTRING, 0);
    EXPECT_FALSE(has_bar());
    EXPECT_EQ(SendMessage(list, LB_GETTOPINDEX), 0);
}

// Whoever draws the items may have taken over WM_PAINT and knows changes only by these requests.
TEST_F(Controls, AnOwnerIsAskedToDrawAtEveryChange) {
    const WindowHandle list =
        Add("ListBox", {0, 0, 100, 60}, LBS_OWNERDRAWFIXED | LBS_HASSTRINGS | LBS_NOTIFY);
    AddProcedure(list, [](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        return m == WM_PAINT ? ValidateRect(w) : CallNextProcedure(w, m, wp, lp);
    });
    const auto asked = [&] {
        const size_t count = draws.size();
        draws.clear();
        return count;
    };
    Fill(list, LB_ADDSTRING, {"a", "b", "c", "d", "e", "f", "g", "h"});
    EXPECT_EQ(asked(), 8u);
    SendMessage(list, LB_SETCURSEL, 1);
    EXPECT_EQ(draws.back().item, 1u);
    EXPECT_EQ(draws.back().state, ODS_SELECTED);
    asked();
    SendMessage(list, LB_SETTOPINDEX, 2);
    EXPECT_GE(asked(), 3u);
    SetFocus(list);
    EXPECT_GE(asked(), 1u);
    SendMessage(list, LB_RESETCONTENT);
    EXPECT_GE(asked(), 1u);
    ShowWindow(list, SW_HIDE);
    Fill(list, LB_ADDSTRING, {"a"});
    EXPECT_EQ(asked(), 0u);
}

TEST_F(Controls, ListsFindAndSort) {
    const WindowHandle list = Add("ListBox", {0, 0, 100, 60}, LBS_SORT);
    Fill(list, LB_ADDSTRING, {"pear", "Apple", "peach"});
    std::string text;
    SendMessage(list, LB_GETTEXT, 1, AsLParam(&text));
    EXPECT_EQ(text, "peach");
    const auto find = [&](const char* start, int after, bool exact) {
        return SendMessage(list, exact ? LB_FINDSTRINGEXACT : LB_FINDSTRING,
                           static_cast<WParam>(after), AsLParam(start));
    };
    EXPECT_EQ(find("PE", -1, false), 1);
    EXPECT_EQ(find("pe", 1, false), 2);
    EXPECT_EQ(find("pe", 2, false), 1);
    EXPECT_EQ(find("pea", -1, true), LB_ERR);
    EXPECT_EQ(SendMessage(list, LB_GETTEXT, 9, AsLParam(&text)), LB_ERR);
}

TEST_F(Controls, SeveralItemsCanBeSelected) {
    const WindowHandle list = Add("ListBox", {0, 0, 100, 200}, LBS_EXTENDEDSEL | LBS_NOTIFY);
    Fill(list, LB_ADDSTRING, {"a", "b", "c", "d", "e"});
    const int height = static_cast<int>(SendMessage(list, LB_GETITEMHEIGHT));
    const auto click = [&](int item, std::initializer_list<uint32_t> keys) {
        for (const uint32_t key : keys)
            host.KeyDown(key);
        host.AdvanceClock(1000);
        Click({10, item * height + 3});
        for (const uint32_t key : keys)
            host.KeyUp(key);
        int chosen[5];
        const auto count = SendMessage(list, LB_GETSELITEMS, 5, AsLParam(chosen));
        return std::vector<int>(chosen, chosen + count);
    };
    EXPECT_THAT(click(1, {}), ElementsAre(1));
    EXPECT_THAT(click(3, {VK_SHIFT}), ElementsAre(1, 2, 3));
    EXPECT_THAT(click(2, {VK_CONTROL}), ElementsAre(1, 3));
    EXPECT_THAT(click(4, {}), ElementsAre(4));
    EXPECT_EQ(commands.back(), LBN_SELCHANGE);
    EXPECT_THAT(click(4, {VK_CONTROL}), IsEmpty());
    EXPECT_EQ(commands.back(), LBN_SELCANCEL);
}

class Combos : public Controls {
protected:
    Combos() {
        combo = Add("ComboBox", {0, 0, 100, 200},
                    CBS_DROPDOWNLIST | CBS_OWNERDRAWVARIABLE | CBS_HASSTRINGS | WS_VSCROLL);
        for (const WindowHandle window : EnumThreadWindows(std::this_thread::get_id()))
            if (GetClassName(window) == "ComboLBox")
                list = window;
        Fill(combo, CB_ADDSTRING, {"one", "two", "three", "four"});
        SendMessage(combo, CB_SETCURSEL, 0);
    }
    Point Item(int index) {
        Rect place;
        SendMessage(list, LB_GETITEMRECT, static_cast<WParam>(index), AsLParam(&place));
        return ClientToScreen(list, Point{20, place.top + 3});
    }

    WindowHandle combo = 0;
    WindowHandle list = 0;
};

TEST_F(Combos, AClickOpensTheListAndAnotherChooses) {
    Click({50, 10});
    EXPECT_TRUE(IsWindowVisible(list));
    EXPECT_EQ(GetWindowRect(list).top, GetWindowRect(combo).bottom);
    host.MovePointer(Item(3));
    host.RunUntilIdle();
    EXPECT_EQ(SendMessage(combo, CB_GETCURSEL), 3);
    TakeCommands();
    host.Click(Item(2));
    host.RunUntilIdle();
    EXPECT_FALSE(IsWindowVisible(list));
    EXPECT_EQ(GetWindowText(combo), "three");
    EXPECT_THAT(TakeCommands(), ElementsAre(CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE));

    Click({50, 10});
    host.MovePointer(Item(0));
    host.Click({500, 450}); // Outside.
    host.RunUntilIdle();
    EXPECT_FALSE(IsWindowVisible(list));
    EXPECT_EQ(SendMessage(combo, CB_GETCURSEL), 2);
    EXPECT_THAT(TakeCommands(), ElementsAre(CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP));
    EXPECT_EQ(GetCapture(), 0u);
}

TEST_F(Combos, TypedLettersFindTheItemThatBeginsWithThem) {
    const auto chosen_after = [&](std::string_view typed) {
        Type(typed);
        return SendMessage(combo, CB_GETCURSEL);
    };
    SetFocus(combo);
    EXPECT_EQ(chosen_after("th"), 2);
    EXPECT_EQ(chosen_after("r"), 2);
    host.AdvanceClock(1000);
    EXPECT_EQ(chosen_after("t"), 1);
    EXPECT_EQ(chosen_after("t"), 2);
}

TEST_F(Combos, TheListHasAScrollBarOnlyWhileItNeedsOne) {
    const auto scrolls = [&] { return (GetWindowStyle(list) & WS_VSCROLL) != 0; };
    EXPECT_EQ(GetClientRect(combo).size(), (Size{100, system_metrics.combo_height}));
    EXPECT_FALSE(scrolls());
    for (int i = 0; i < 60; i++)
        SendMessage(combo, CB_ADDSTRING, 0, AsLParam("more"));
    EXPECT_TRUE(scrolls());
    SendMessage(combo, CB_SHOWDROPDOWN, 1);
    EXPECT_TRUE(scrolls());
    SendMessage(combo, CB_SHOWDROPDOWN, 0);
    SendMessage(combo, CB_RESETCONTENT);
    SendMessage(combo, CB_ADDSTRING, 0, AsLParam("one"));
    SendMessage(combo, CB_SHOWDROPDOWN, 1);
    EXPECT_FALSE(scrolls());
}

TEST_F(Combos, OnePressCanReachAnItem) {
    host.MovePointer({150, 110});
    host.Press();
    host.RunUntilIdle();
    host.MovePointer(Item(1));
    host.Release();
    host.RunUntilIdle();
    EXPECT_EQ(GetWindowText(combo), "two");
    Keys({VK_DOWN});
    EXPECT_EQ(GetWindowText(combo), "three");
    SendMessage(combo, CB_SHOWDROPDOWN, 1);
    Keys({VK_DOWN, VK_ESCAPE});
    EXPECT_EQ(GetWindowText(combo), "three");
}

TEST_F(Combos, TheListAsksForColoursBeforeItsItems) {
    std::vector<uint32_t> asked;
    AddProcedure(combo, [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_CTLCOLORLISTBOX)
            asked.push_back(static_cast<uint32_t>(draws.size()));
        return CallNextProcedure(w, m, wp, lp);
    });
    Click({50, 10});
    EXPECT_THAT(asked, testing::Not(IsEmpty()));
    draws.clear();
    asked.clear();
    SendMessage(combo, CB_SETCURSEL, 1); // At once, without a paint message.
    ASSERT_THAT(asked, testing::Not(IsEmpty()));
    EXPECT_EQ(asked.front(), 0u);
    EXPECT_EQ(draws.front().type, ODT_COMBOBOX);
    EXPECT_EQ(draws.front().window, combo);
    EXPECT_EQ(draws.back().state & ODS_COMBOBOXEDIT, ODS_COMBOBOXEDIT);
}

// A list may have a scroll bar of its owner's making beside its items.
TEST_F(Combos, PressesBesideTheItemsAreTheOwners) {
    constexpr int own_part = 100;
    std::vector<int> pressed;
    AddProcedure(list, [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) -> LResult {
        if (m == WM_NCCALCSIZE) {
            FromLParam<NcCalcSizeParams>(lp)->client.right -= 16;
            return 0;
        }
        if (m == WM_NCHITTEST)
            return PointOf(lp).x >= GetWindowRect(w).right - 16 ? own_part : HTCLIENT;
        if (m == WM_LBUTTONDOWN)
            pressed.push_back(PointOf(lp).x);
        return CallNextProcedure(w, m, wp, lp);
    });
    Click({50, 10});
    const Point part = {GetWindowRect(list).right - 5, Item(1).y};
    host.Drag(part, Item(3));
    host.RunUntilIdle();
    EXPECT_TRUE(IsWindowVisible(list));
    EXPECT_EQ(SendMessage(combo, CB_GETCURSEL), 0);
    EXPECT_EQ(pressed.size(), 1u);
    host.Click(Item(1));
    host.RunUntilIdle();
    EXPECT_EQ(GetWindowText(combo), "two");
}

TEST_F(Combos, TheHeightOfAComboBoxIsThatOfItsOpenList) {
    const int closed = GetWindowRect(combo).height();
    MoveWindow(combo, {0, 0, 120, 300});
    EXPECT_EQ(GetWindowRect(combo).height(), closed);
    Rect dropped;
    SendMessage(combo, CB_GETDROPPEDCONTROLRECT, 0, AsLParam(&dropped));
    EXPECT_EQ(dropped, (Rect{100, 100, 220, 400}));
    DestroyWindow(combo);
    EXPECT_FALSE(IsWindow(list));
}

} // namespace
} // namespace platform
