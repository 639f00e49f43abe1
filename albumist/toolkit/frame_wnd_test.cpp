// The frame with its menus, bars and views.

#include "albumist/language/application.h"
#include "albumist/language/main_window.h"
#include "albumist/screen/bridge/shapes.h"
#include "albumist/toolkit/dialog_bar.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/menu_wnd.h"
#include "albumist/toolkit/program_frame.h"
#include "albumist/toolkit/toolkit_test.h"
#include "albumist/toolkit/view.h"
#include "platform/classes/command_ids.h"
#include "platform/controls/tool_tip.h"
#include "platform/dialogs/menu_bar.h"

using namespace platform;

namespace {

constexpr uint32_t first_command = 500;

class FrameWithMenus : public AB_FrameWnd {
public:
    std::vector<int> opened; // Positions.
    std::vector<uint32_t> commands;

protected:
    const MessageMap& GetMessageMap() const override {
        static constexpr MessageEntry entries[] = {
            OnMessage<WM_INITMENUPOPUP, &FrameWithMenus::OnOpen>(),
            OnCommand<&FrameWithMenus::OnChosen>(first_command, first_command + 9)};
        static const MessageMap map = {entries, &AB_FrameWnd::GetMessageMap()};
        return map;
    }
    void OnOpen(MenuHandle menu, int position) {
        opened.push_back(position);
        OnInitMenuPopup(menu, position);
    }
    void OnChosen(uint32_t id) { commands.push_back(id); }
};

class SkinnedFrame : public ToolkitTest {
protected:
    SkinnedFrame() {
        const MenuHandle file = CreatePopupMenu();
        AppendMenu(file, MF_CHECKED, first_command, "&new\tCtrl+N");
        AppendMenu(file, MF_SEPARATOR, 0);
        const MenuHandle more = CreatePopupMenu();
        AppendMenu(more, 0, first_command + 1, "Deep");
        AppendMenu(file, MF_POPUP, more, "More");
        const MenuHandle edit = CreatePopupMenu();
        AppendMenu(edit, MF_GRAYED, 900, "&undo");
        AppendMenu(edit, MF_DEFAULT, first_command + 2, "&unite");
        AppendMenu(bar, MF_POPUP, file, " File ");
        AppendMenu(bar, MF_POPUP, edit, " Edit ");
        frame.Create({.text = "A frame",
                      .style = default_frame_style | WS_VISIBLE,
                      .x = 100,
                      .y = 100,
                      .width = 408,
                      .height = 368}); // A client area of 400 by 300.
        SetMenu(frame, bar);
        DrawMenuBar(frame);
        host.RunUntilIdle();
    }

    Point Title(int item) { return Middle(frame.GetMenuBarCell(item)); }
    static std::vector<WindowHandle> OpenMenus() {
        std::vector<WindowHandle> windows = EnumWindows();
        std::erase_if(windows, [](WindowHandle one) {
            return !dynamic_cast<VQK_MenuWnd*>(CWnd::FromHandle(one));
        });
        return windows;
    }
    static std::string Describe(MenuHandle menu) {
        std::string text;
        for (const MenuEntry& item : GetMenuItems(menu))
            text += item.text + std::to_string(item.state) + "(" + Describe(item.submenu) + ")";
        return text;
    }
    template <class View>
    View& AddView() {
        const CCreateContext context = {.new_view_class = &RuntimeClassOf<View>()};
        auto& view = static_cast<View&>(CreateView(context, frame, AFX_IDW_PANE_FIRST));
        frame.RecalcLayout();
        return view;
    }

    const MenuHandle bar = CreatePopupMenu();
    FrameWithMenus frame;
};

TEST_F(SkinnedFrame, MenusOpenByPressAndSlideAndCloseByASecondPress) {
    const std::string before = Describe(bar);
    host.MovePointer(Title(0));
    EXPECT_EQ(ColourAt(frame, frame.GetMenuBarCell(0).corner() - Point{97, 86}), skins::tint);
    host.Press();
    host.Then([&] { host.MovePointer(Title(1)); });
    host.Then([&] { host.Release(); });
    host.Then([&] {
        ASSERT_EQ(OpenMenus().size(), 1u);
        const Rect cell = frame.GetMenuBarCell(1);
        EXPECT_EQ(GetWindowRect(OpenMenus()[0]).corner(), (Point{cell.left, cell.bottom}));
        host.Click(Title(1));
    });
    host.RunUntilIdle();
    EXPECT_THAT(frame.opened, testing::ElementsAre(0, 1));
    EXPECT_THAT(OpenMenus(), testing::IsEmpty());
    EXPECT_EQ(Describe(bar), before);
}

// Which leaves the frame and comes back when the next menu opens.
TEST_F(SkinnedFrame, ArrowKeysGoOnFromATitleUnderTheMouse) {
    host.Click(Title(0));
    host.Then([&] { host.Key(VK_RIGHT); });
    host.Then([&] { host_event::PointerLeft(Title(0)); });
    host.Then([&] { host.MovePointer(Title(0)); });
    host.Then([&] { host.Key(VK_ESCAPE); });
    host.RunUntilIdle();
    EXPECT_THAT(frame.opened, testing::ElementsAre(0, 1));
}

TEST_F(SkinnedFrame, MenusAreDrawnAndChosenFrom) {
    const auto pixel = [&](int y) { return ColourOf(host.Pixel(OpenMenus().back(), {18, y})); };
    host.Then([&] {
        EXPECT_EQ(GetWindowRect(OpenMenus()[0]).height(), 3 + 28 + 5 + 28 + 3);
        EXPECT_EQ(pixel(3 + 28 + 2), skins::hair);
        host.Key(VK_DOWN);
    });
    host.Then([&] {
        EXPECT_EQ(pixel(5), skins::tint);
        host.Key(VK_DOWN);
        host.Key(VK_RIGHT);
    });
    host.Then([&] {
        EXPECT_EQ(OpenMenus().size(), 2u);
        EXPECT_EQ(pixel(5), white);
        host.Key(VK_RETURN);
    });
    frame.TrackMenuBarPopup(0);
    host.Then([&] { host.Type("Uu"); }); // Not the grey item, and not the other case.
    frame.TrackMenuBarPopup(1);
    host.RunUntilIdle();
    EXPECT_THAT(frame.commands, testing::ElementsAre(first_command + 1, first_command + 2));
    EXPECT_EQ(host.beeps, 1);
}

// Whoever lets go of the mouse late would choose what lies there.
TEST_F(SkinnedFrame, NoMenuCoversItsTitle) {
    const Rect screen = GetWorkArea();
    const auto menu_at = [&](int y) {
        MoveWindow(frame, {100, y, 508, y + 368});
        Rect menu;
        host.Then([&] {
            menu = GetWindowRect(OpenMenus().at(0));
            host.Key(VK_ESCAPE);
        });
        host.Click(Title(0));
        host.RunUntilIdle();
        return menu;
    };
    const Rect above = menu_at(screen.bottom - 100);
    EXPECT_EQ(above.bottom, frame.GetMenuBarCell(0).top);
    for (int y = 0; y < screen.height(); y += 30)
        AppendMenu(GetSubMenu(bar, 0), 0, first_command, "One more");
    const Rect beside = menu_at(screen.height() / 2);
    EXPECT_EQ(beside.left, frame.GetMenuBarCell(0).right);
}

TEST(SkinnedMenu, ShortensRecentFiles) {
    const std::string text = "&1 /home/me/A && B/At the sea of 2026/12:30 && 13:10.album";
    EXPECT_EQ(VQK_MenuWnd::ShortenRecentFiles({text, ID_FILE_MRU_FIRST}),
              "1 /home/me/A && B/A.../12:30 && 13:10.album");
    EXPECT_EQ(VQK_MenuWnd::ShortenRecentFiles({text, ID_FILE_OPEN}), text);
}

TEST(SkinnedKeys, TheKeysThatEditAreLeftToAField) {
    using enum Accelerator::Modifiers;
    const AcceleratorTable kept =
        VQK_FilterEditAccelerators(CreateAcceleratorTable({{virtual_key | control, 'C', 1},
                                                           {virtual_key | control | shift, 'C', 2},
                                                           {virtual_key | shift, VK_INSERT, 3},
                                                           {virtual_key | control, 'S', 4}}));
    EXPECT_THAT(*kept, testing::ElementsAre(testing::Field(&Accelerator::command, 2u),
                                            testing::Field(&Accelerator::command, 4u)));
}

TEST_F(SkinnedFrame, AFieldWithTheFocusKeepsItsKeysFromTheFrame) {
    FrameWithMenus main;
    ASSERT_TRUE(main.LoadFrame(IDA_MAIN, default_frame_style | WS_VISIBLE));
    const auto has = [&](uint32_t command) {
        return std::ranges::count(*main.GetDefaultAccelerator(), command, &Accelerator::command) >
               0;
    };
    SetFocus(AddControl("Edit", 1, {0, 0, 90, 24}, "", 0, main));
    EXPECT_TRUE(has(ID_FILE_SAVE) && !has(ID_EDIT_COPY));
    EXPECT_TRUE(has(ID_EDIT_UNDO)); // Of what was done before.
    host.Type("7");
    host.RunUntilIdle();
    EXPECT_FALSE(has(ID_EDIT_UNDO));
    SetFocus(main);
    EXPECT_TRUE(has(ID_EDIT_COPY));
}

TEST_F(SkinnedFrame, F1AsksAboutTheOpenMessage) {
    frame.prompt_context = 77;
    SetFocus(frame);
    host.Key(VK_F1);
    host.RunUntilIdle();
    EXPECT_THAT(services.help_topics, testing::ElementsAre(77));
}

TEST_F(SkinnedFrame, ABarTakesTheSizeOfItsLayout) {
    const VQK_FrameIds tinted = skins::Centre(IDB_MENU_HIGHLIGHT);
    VQK_DialogBar side;
    side.AttachToRoot(frame, &tinted);
    ASSERT_TRUE(side.Create(frame, IDD_ART_CACHE, CBRS_ALIGN_RIGHT, 1));
    CL_Container(CL_Kind::row, side).Place({0, 0, 50, 0});
    EXPECT_EQ(ColourAt(frame, {4 + 349, 300}), skins::ground);
    EXPECT_EQ(ColourAt(frame, {4 + 350, 300}), skins::tint);
    ToolTipText tip;
    tip.code = TTN_NEEDTEXT;
    tip.flags = TTF_IDISHWND;
    tip.id = AddControl("Button", ID_FILE_SAVE, {}, "", 0, side);
    side.SendMessage(WM_NOTIFY, tip.id, AsLParam(&tip));
    EXPECT_EQ(tip.text, "Save");
    frame.ShowControlBar(side, false, false);
    EXPECT_EQ(ColourAt(frame, {4 + 350, 300}), skins::ground);
}

TEST_F(SkinnedFrame, AViewScrollsByArrowsTrackThumbAndWheel) {
    auto& view = AddView<VQK_ScrollView>();
    view.SetScrollSizes({300, 3001}, {100, 250}, {10, 20});
    EXPECT_EQ(GetClientRect(view), (Rect{0, 0, 384, 300}));
    vwd_node* mark =
        VWDX_CreateQuadNode(view.GetDisplay(), {{{0, 30}, {9, 30}, {9, 39}, {0, 39}}}, black);
    view.GetViewContent().AppendChild(mark);
    const auto position = [&] {
        host.RunUntilIdle();
        return view.GetScrollPosition().y;
    };
    const auto on = [&](VQK_ScrollPart part) {
        return Middle(view.GetScrollBar(VQK_Axis::vertical).GetPartRect(part)) + Point{100, 100};
    };

    host.MovePointer(on(VQK_LINE_FORWARD));
    host.Press();
    EXPECT_EQ(position(), 20);
    EXPECT_EQ(ColourAt(frame, {4 + 5, 64 + 15}), black);
    host.AdvanceClock(2 * 70);
    EXPECT_EQ(position(), 20);
    host.AdvanceClock(2 * 70);
    EXPECT_EQ(position(), 60);
    EXPECT_EQ(ColourAt(frame, {4 + 5, 64 - 25}), skins::ground); // Cut at the view's edge.
    host.MovePointer({300, 300});
    host.RunUntilIdle();
    host.AdvanceClock(500);
    host.Release();
    EXPECT_EQ(position(), 60);

    host.Click(on(VQK_PAGE_FORWARD));
    EXPECT_EQ(position(), 310);
    host.Drag(on(VQK_THUMB), on(VQK_THUMB) + Point{-50, (300 - 32) / 2});
    EXPECT_EQ(position(), 310 + 1500);
    view.SendMessage(WM_VSCROLL, MakeLong(SB_THUMBPOSITION, 5));
    SetFocus(view);
    host.Wheel(1);
    EXPECT_EQ(position(), 1810 - 60);
    EXPECT_FALSE(view.IsTrackingScrollBar());
}

TEST_F(SkinnedFrame, APlainViewStepsByTenthsAndSurvivesHavingNoRoom) {
    auto& view = AddView<VQK_View>();
    SetScrollInfo(view, SB_HORZ, {.maximum = 999, .page = 400});
    host.Click({100 + 4 + 395, 100 + 64 + 295});
    host.RunUntilIdle();
    EXPECT_EQ(GetScrollPos(view, SB_HORZ), 40);
    host.MovePointer(Middle(view));
    for (const auto& [notches, position] : {std::pair(-1, 160), {1, 40}}) {
        host.Wheel(notches);
        host.RunUntilIdle();
        EXPECT_EQ(GetScrollPos(view, SB_HORZ), position);
    }
    const Point on_thumb =
        Middle(view.GetScrollBar(VQK_Axis::horizontal).GetPartRect(VQK_THUMB)) + Point{100, 100};
    host.MovePointer(on_thumb);
    host.Press();
    host.RunUntilIdle();
    EXPECT_TRUE(view.IsTrackingScrollBar());
    MoveWindow(view, {0, 0, 32, 40});
    host.MovePointer(on_thumb + Point{50, 0});
    host.Release();
    host.RunUntilIdle();
    EXPECT_EQ(GetScrollPos(view, SB_HORZ), 40);

    EXPECT_EQ(VQK_PlaceViewThumb({.page = 30}, 232, 16).length, 31);
    const VQK_Thumb last = VQK_PlaceViewThumb({0, 0, 2'000'000'000, 9, 2'000'000'000}, 232, 16);
    EXPECT_EQ(last.offset + last.length, 200);
}

} // namespace
