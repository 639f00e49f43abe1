#include "albumist/toolkit/lists/list_box.h"

#include "albumist/toolkit/lists/check_list_box.h"
#include "albumist/toolkit/toolkit_test.h"

using namespace platform;

namespace {

TEST(RowScale, TheThumbKeepsItsLeastLengthAndNeverDividesByZero) {
    const VQK_RowScale usual = {.count = 10, .visible = 3, .track = 100};
    EXPECT_EQ(usual.ThumbLength(), 30);
    EXPECT_EQ(usual.ThumbOffset(2), 20);
    EXPECT_EQ(usual.TopFor(21, false), 2);
    EXPECT_EQ(usual.TopFor(21, true), 3);
    EXPECT_EQ(usual.TopFor(-50, true), 0);
    EXPECT_EQ((VQK_RowScale{1000, 3, 100}.ThumbLength()), 8);
    for (const VQK_RowScale stuck : {VQK_RowScale{3, 3, 100}, {10, 1, 8}, {10, 1, 0}, {0, 1, 50}}) {
        EXPECT_EQ(stuck.TopFor(5, false), std::nullopt);
        EXPECT_EQ(stuck.ThumbOffset(0), 0);
    }
}

class SkinnedRows : public ToolkitTest {
protected:
    static constexpr int id = 10;
    static constexpr uint32_t style = LBS_NOTIFY | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS | WS_BORDER;

    void SetUp() override { OpenDialog(); }

    // Three rows of 30 fit.
    VQK_ListBox& MakeListBox(int count) {
        AddControl("ListBox", id, {20, 20, 220, 116}, "", style | WS_VSCROLL);
        auto& list = *VQK_SkinControl<VQK_ListBox>(dialog, dialog, id, GetUIFontDesc());
        list.SetItemHeight(30);
        Fill(list, count);
        return list;
    }

    // Four rows of 22 fit.
    VQK_CheckListBox& MakeCheckList(int count) {
        auto made = std::make_unique<VQK_CheckListBox>();
        VQK_CheckListBox& list = *made;
        list.Init(dialog, GetUIFontDesc());
        list.Create(WS_CHILD | WS_VISIBLE | WS_VSCROLL | WS_HSCROLL | style, {}, dialog, id);
        CWnd::GiveToWindow(std::move(made));
        MoveWindow(list, {20, 20, 220, 112});
        Fill(list, count);
        return list;
    }

    void Fill(CListBox& list, int count) {
        for (int i = 0; i < count; i++)
            list.AddString("Item " + std::to_string(i));
        host.RunUntilIdle();
    }
    Point OnPart(VQK_RowList& list, VQK_ScrollPart part) const {
        return GetWindowRect(dialog).corner() + Middle(list.GetScrollBar().GetPartRect(part));
    }
    int Top() {
        host.RunUntilIdle();
        return static_cast<int>(SendDlgItemMessage(dialog, id, LB_GETTOPINDEX));
    }
    int Changes() const {
        return static_cast<int>(std::ranges::count(dialog.notices, std::pair(id, LBN_SELCHANGE)));
    }
};

TEST_F(SkinnedRows, ClicksAndKeysSelectTheRowThatIsShownThere) {
    VQK_ListBox& list = MakeListBox(3);
    host.Click(GetWindowRect(list).corner() + Point{100, 32});
    EXPECT_EQ(ColourAt(list, {196, 30}), skins::tint); // Without a bar the rows take all the width.
    EXPECT_EQ(list.GetCurSel(), 0);
    host.Key(VK_DOWN);
    EXPECT_EQ(ColourAt(list, {196, 30}), skins::white);
    EXPECT_EQ(ColourAt(list, {196, 33}), skins::tint);
    EXPECT_EQ(Changes(), 2);
}

TEST_F(SkinnedRows, TheBarPagesDragsAndRepeats) {
    VQK_ListBox& list = MakeListBox(10);
    host.Click(OnPart(list, VQK_PAGE_FORWARD));
    EXPECT_EQ(Top(), 2);
    host.Drag(OnPart(list, VQK_THUMB), OnPart(list, VQK_THUMB) + Point{50, -60});
    EXPECT_EQ(Top(), 0);

    const Point arrow = OnPart(list, VQK_LINE_FORWARD);
    host.MovePointer(arrow);
    host.Press();
    EXPECT_EQ(Top(), 1);
    host.AdvanceClock(209);
    EXPECT_EQ(Top(), 1);
    host.AdvanceClock(71);
    EXPECT_EQ(Top(), 3);
    host.MovePointer(arrow - Point{60, 0});
    host.AdvanceClock(140);
    EXPECT_EQ(Top(), 3);
    host.MovePointer(arrow);
    host.AdvanceClock(70);
    EXPECT_EQ(Top(), 4);
    host.Release();
    host.AdvanceClock(500);
    EXPECT_EQ(Top(), 4);
    EXPECT_EQ(GetCapture(), 0u);
    EXPECT_EQ(Changes(), 0);

    host.Wheel(-1);
    EXPECT_EQ(Top(), 7);
    EXPECT_EQ(list.GetScrollBar().GetPartRect(VQK_THUMB).bottom,
              list.GetScrollBar().GetPartRect(VQK_LINE_FORWARD).top);
}

TEST_F(SkinnedRows, APictureStaysWithItsItemAndRowsOnlyGrow) {
    VQK_ListBox& list = MakeListBox(2);
    VWDX_Pixels pixels(20, 10);
    std::fill_n(pixels.data(), 200, PixelOf(skins::red));
    list.SetItemImage("Item 1", RC_Make<VWDC_Image>(std::move(pixels)), VQK_Align::start,
                      VQK_Align::start);
    EXPECT_EQ(list.GetItemHeight(), 27 + 3 + 10);
    EXPECT_EQ(ColourAt(list, {10, 48}), skins::red);

    list.SendMessage(LB_DELETESTRING, 0);
    EXPECT_EQ(ColourAt(list, {10, 8}), skins::red);
    EXPECT_EQ(ColourAt(list, {10, 48}), skins::white);
    list.SetItemImage("Item 1", nullptr, VQK_Align::start, VQK_Align::start);
    list.SetItemImage("No such item", nullptr, VQK_Align::start, VQK_Align::start);
    EXPECT_EQ(ColourAt(list, {10, 8}), skins::white);
    EXPECT_EQ(list.GetItemHeight(), 40);
    list.ResetContent();
    EXPECT_EQ(ColourAt(list, {100, 42}), skins::white);
}

TEST_F(SkinnedRows, ManyAdditionsCostAFewFrames) {
    VQK_ListBox& list = MakeListBox(0);
    const int before = dialog.GetScene().frames_drawn();
    Fill(list, 500);
    EXPECT_LE(dialog.GetScene().frames_drawn() - before, 5);
}

TEST_F(SkinnedRows, AClickAnywhereOnAnItemTurnsItsCheckOver) {
    VQK_CheckListBox& list = MakeCheckList(2);
    const Point corner = GetWindowRect(list).corner();
    const Point in_second_box = {9, 2 + 22 + 6};
    host.Click(corner + Point{150, 30});
    EXPECT_EQ(ColourAt(list, in_second_box), skins::accent);
    EXPECT_EQ(list.GetItemId(1), 1);
    EXPECT_EQ(list.GetCurSel(), LB_ERR);
    host.Click(corner + Point{150, 70});
    host.DoubleClick(corner + Point{100, 10});
    host.RunUntilIdle();
    EXPECT_EQ(list.GetItemId(0), 0);
    EXPECT_EQ(list.GetItemId(2), -1);
    EXPECT_EQ(Changes(), 3);

    list.InsertString(0, "Cover");
    EXPECT_EQ(list.GetItemId(2), 1);
    EXPECT_EQ(ColourAt(list, in_second_box), skins::white);
    list.SetCheck(1, 1);
    EXPECT_EQ(ColourAt(list, in_second_box), skins::accent);
    EnableWindow(list, false);
    EXPECT_EQ(ColourAt(list, in_second_box), skins::ground);
}

TEST_F(SkinnedRows, TheWheelTurnsTheListUnderThePointerWhoeverHasTheFocus) {
    VQK_CheckListBox& list = MakeCheckList(12);
    const WindowHandle field = AddControl("Edit", id + 1, {20, 150, 120, 174});
    SetFocus(field);
    host.Click(Middle(list));
    host.Wheel(-1);
    host.MovePointer(Middle(field));
    host.Wheel(-1);
    host.RunUntilIdle();
    EXPECT_EQ(list.GetTopIndex(), 3);
    EXPECT_EQ(GetFocus(), field);
}

TEST_F(SkinnedRows, TheCurrentItemFollowsClicksKeysAndRemovals) {
    VQK_CheckListBox& list = MakeCheckList(8);
    host.Click(OnPart(list, VQK_PAGE_FORWARD));
    ASSERT_EQ(Top(), 3);
    host.Click(GetWindowRect(list).corner() + Point{100, 88});
    host.Key(VK_DOWN);
    host.Key(VK_SPACE);
    host.RunUntilIdle();
    EXPECT_TRUE(list.GetItemId(6) && list.GetItemId(7));

    SetFocus(list);
    Accessible told;
    list.SendMessage(WM_GETOBJECT, 0, AsLParam(&told));
    std::vector<std::tuple<std::string, bool, bool>> rows;
    for (const Accessible& row : told.parts)
        rows.emplace_back(row.name, row.checked, row.has_focus);
    EXPECT_THAT(rows, testing::ElementsAre(
                          std::tuple("Item 4", false, false), std::tuple("Item 5", false, false),
                          std::tuple("Item 6", true, false), std::tuple("Item 7", true, true)));
    EXPECT_FALSE(told.has_focus);

    list.SendMessage(LB_DELETESTRING, 0);
    EXPECT_EQ(list.GetCurrentItem(), 6);
    list.ResetContent();
    EXPECT_EQ(list.GetCurrentItem(), -1);
}

} // namespace
