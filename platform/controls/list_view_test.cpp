#include "platform/controls/controls_test.h"

namespace platform {
namespace {

using testing::ElementsAre;

class Lists : public Controls {
protected:
    WindowHandle Make(uint32_t style, int count) {
        const WindowHandle list = Add("SysListView32", {0, 0, 300, 200}, style);
        const HeaderItem columns[] = {{"Name", 100}, {"Size", 60, HDF_RIGHT}};
        for (WParam i = 0; i < 2; i++)
            SendMessage(list, LVM_INSERTCOLUMN, i, AsLParam(&columns[i]));
        for (int i = 0; i < count; i++) {
            const ListViewItem item = {.mask = LVIF_TEXT | LVIF_PARAM, .item = i, .data = i};
            SendMessage(list, LVM_INSERTITEM, 0, AsLParam(&item));
        }
        answer = [this](uint32_t message, WParam, LParam lparam) {
            if (message == WM_NOTIFY && FromLParam<NotifyHeader>(lparam)->code == LVN_GETDISPINFO) {
                ListViewItem& item = FromLParam<ListViewDisplayInfo>(lparam)->item;
                item.text = std::to_string(item.data) + "/" + std::to_string(item.subitem);
                asked++;
            }
            return 0;
        };
        return list;
    }
    static std::vector<int> Selected(WindowHandle list) {
        std::vector<int> result;
        for (int i = -1; (i = static_cast<int>(SendMessage(
                              list, LVM_GETNEXTITEM, static_cast<WParam>(i), LVNI_SELECTED))) >= 0;)
            result.push_back(i);
        return result;
    }
    static Point Middle(WindowHandle list, int item) {
        Rect place; // left: LVIR_BOUNDS
        SendMessage(list, LVM_GETITEMRECT, static_cast<WParam>(item), AsLParam(&place));
        return {place.left + 40, (place.top + place.bottom) / 2};
    }
    int asked = 0;
};

TEST_F(Lists, TextsAreAskedForWhenTheyAreSeen) {
    const WindowHandle list = Make(LVS_REPORT, 1000);
    host.RunUntilIdle();
    EXPECT_GT(asked, 10);
    EXPECT_LT(asked, 100);
    ListViewItem item = {.mask = LVIF_TEXT, .item = 500, .subitem = 1};
    EXPECT_TRUE(SendMessage(list, LVM_GETITEM, 0, AsLParam(&item)));
    EXPECT_EQ(item.text, "500/1");
    item.item = 1000;
    EXPECT_FALSE(SendMessage(list, LVM_GETITEM, 0, AsLParam(&item)));
}

TEST_F(Lists, SortingKeepsTheFocusOnItsItem) {
    const WindowHandle list = Make(LVS_REPORT, 5);
    const ListViewItem focus = {.state = LVIS_FOCUSED, .state_mask = LVIS_FOCUSED};
    SendMessage(list, LVM_SETITEMSTATE, 1, AsLParam(&focus));
    const ListViewCompare backwards = [](LParam a, LParam b) { return static_cast<int>(b - a); };
    SendMessage(list, LVM_SORTITEMS, 0, AsLParam(&backwards));
    EXPECT_EQ(SendMessage(list, LVM_GETNEXTITEM, static_cast<WParam>(-1), LVNI_FOCUSED), 3);
}

TEST_F(Lists, TypedLettersFindTheItemThatBeginsWithThem) {
    const WindowHandle list = Make(LVS_REPORT, 25);
    SetFocus(list);
    Type("21");
    EXPECT_THAT(Selected(list), ElementsAre(21));
}

TEST_F(Lists, ClicksSelectAndDrags) {
    for (const uint32_t view : {LVS_REPORT, LVS_ICON}) {
        const WindowHandle list = Make(view, 5);
        const auto click = [&](int item) {
            host.AdvanceClock(1000);
            Click(Middle(list, item));
            return Selected(list);
        };
        EXPECT_THAT(click(0), ElementsAre(0));
        host.KeyDown(VK_CONTROL);
        EXPECT_THAT(click(2), ElementsAre(0, 2));
        EXPECT_THAT(click(0), ElementsAre(2));
        host.KeyUp(VK_CONTROL);
        host.KeyDown(VK_SHIFT);
        EXPECT_THAT(click(1), ElementsAre(0, 1));
        host.KeyUp(VK_SHIFT);
        // A press on one of several selected items may drag them all.
        notices.clear();
        const Point from = Middle(list, 0) + Point{100, 100};
        host.AdvanceClock(1000);
        host.Drag(from, from + Point{20, 0});
        host.RunUntilIdle();
        EXPECT_THAT(notices, testing::Contains(LVN_BEGINDRAG));
        EXPECT_THAT(Selected(list), ElementsAre(0, 1));
        DestroyWindow(list);
    }
}

TEST_F(Lists, ATipIsAboutTheItemUnderTheMouse) {
    const WindowHandle list = Make(LVS_REPORT | WS_VSCROLL, 100);
    SendMessage(list, LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_INFOTIP, LVS_EX_INFOTIP);
    std::vector<int> items;
    answer = [&](uint32_t message, WParam, LParam lparam) {
        if (message == WM_NOTIFY && FromLParam<NotifyHeader>(lparam)->code == LVN_GETINFOTIP) {
            auto& tip = *FromLParam<ListViewInfoTip>(lparam);
            items.push_back(tip.item);
            tip.text = "A photo";
        }
        return 0;
    };
    host.MovePointer(Middle(list, 2) + Point{100, 100});
    host.RunUntilIdle();
    host.AdvanceClock(600);
    EXPECT_THAT(items, ElementsAre(2));
    host.Wheel(-1);
    host.RunUntilIdle();
    host.AdvanceClock(600);
    EXPECT_THAT(items, ElementsAre(2, 2 + system_metrics.wheel_lines));
}

TEST_F(Lists, OwnersMayDrawItemsAndHeader) {
    const WindowHandle list = Make(LVS_REPORT, 3);
    std::vector<uintptr_t> items;
    answer = [&](uint32_t message, WParam, LParam lparam) -> LResult {
        if (message != WM_NOTIFY || FromLParam<NotifyHeader>(lparam)->code != NM_CUSTOMDRAW)
            return 0;
        const auto& draw = *FromLParam<const CustomDraw>(lparam);
        if (draw.stage == CDDS_PREPAINT)
            return CDRF_NOTIFYITEMDRAW;
        items.push_back(draw.item);
        return CDRF_SKIPDEFAULT;
    };
    std::vector<uintptr_t> header_items;
    AddProcedure(list, [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) -> LResult {
        if (m != WM_NOTIFY || FromLParam<NotifyHeader>(lp)->code != NM_CUSTOMDRAW)
            return CallNextProcedure(w, m, wp, lp);
        if (FromLParam<const CustomDraw>(lp)->stage != CDDS_PREPAINT)
            header_items.push_back(FromLParam<const CustomDraw>(lp)->item);
        return CDRF_NOTIFYITEMDRAW;
    });
    RedrawWindow(list, nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    host.RunUntilIdle();
    EXPECT_THAT(items, ElementsAre(0, 1, 2));
    EXPECT_THAT(header_items, ElementsAre(0, 1));
    notices.clear();
    Click({30, 8});
    EXPECT_THAT(notices, testing::Contains(LVN_COLUMNCLICK));
}

} // namespace
} // namespace platform
