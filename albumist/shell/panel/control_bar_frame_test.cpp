#include "albumist/shell/panel/control_bar_frame.h"

#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/photo_transfer.h"
#include "albumist/foundation/script_call.h"
#include "albumist/shell/panel/panel_test.h"
#include "albumist/shell/panel/photo_size_popup.h"
#include "albumist/toolkit/layout.h"
#include "albumist/views/page.h"
#include "albumist/views/page_manager.h"

using namespace platform;
using namespace testing;

namespace {

constexpr unsigned all_tabs[] = {IDC_PHOTOS_TAB, IDC_ALBUM_TAB, IDC_PAPER_TAB,
                                 IDC_ART_TAB,    IDC_TEXT_TAB,  IDC_PRINT_TAB};

class PanelFrame : public PanelTest {
protected:
    Size BarSize(unsigned id) { return GetWindowRect(GetDlgItem(frame(), id)).size(); }

    // Each control in sight lies wholly in the windows around it, and on no other control.
    void ExpectAllFits() {
        for (const Window control : GetDescendants(frame())) {
            if (!IsWindowVisible(control) || !IsChild(Control(IDD_PANEL_BAR), control))
                continue;
            SCOPED_TRACE(GetDlgCtrlID(control));
            const Rect place = GetWindowRect(control);
            EXPECT_FALSE(place.empty());
            EXPECT_EQ(Intersect(place, GetWindowRect(GetParent(control))), place);
            for (const Window other : GetChildren(GetParent(control))) {
                if (other != control && IsWindowVisible(other)) {
                    EXPECT_TRUE(Intersect(place, GetWindowRect(other)).empty())
                        << GetDlgCtrlID(other);
                }
            }
        }
    }

    void DragSliderTo(int position) {
        const Window slider = Control(IDC_PHOTO_SIZE_SLIDER);
        SetSliderPosition(slider, position);
        SendMessage(GetParent(slider), WM_VSCROLL, SB_ENDSCROLL, slider);
        Settle();
    }
};

TEST_F(PanelFrame, TheBarsHaveTheirMeasuresAndGiveWayToTheirTwins) {
    Start();
    EXPECT_FALSE(document().IsModified());
    EXPECT_EQ(BarSize(IDD_TAB_BAR).width, 124);
    EXPECT_EQ(BarSize(IDD_PANEL_BAR).width, 254);
    EXPECT_EQ(BarSize(IDD_ACTION_BAR).height, 48);
    EXPECT_EQ(TextOf(IDC_LAYOUTS_BUTTON), "Layout...");
    EXPECT_LE(GetWindowRect(Control(IDC_PHOTO_SIZE_BUTTON)).right,
              GetWindowRect(Control(IDC_SELECT_ALL_BUTTON)).left);

    Click(IDC_NARROW_TABS);
    Click(IDC_COLLAPSE_PANEL);
    EXPECT_EQ(BarSize(IDD_NARROW_TAB_BAR).width, 65);
    EXPECT_FALSE(Control(ID_ADD_PHOTOS));
    EXPECT_EQ(GetWindowRect(Control(IDC_SELECT_NONE_BUTTON)).right,
              GetWindowRect(Control(IDD_ACTION_BAR)).right - 3);

    // A tab opens the panel again, and is checked in both bars.
    Click(IDC_PAPER_TAB);
    EXPECT_TRUE(Control(IDC_PAPER_SIZE));
    Command(ID_VIEW_TAB_NAMES);
    EXPECT_EQ(TextOf(IDC_PAPER_TAB), "Paper");
    for (unsigned tab : all_tabs)
        EXPECT_EQ(IsChecked(Control(tab)), tab == IDC_PAPER_TAB);

    // Every album begins with the photos.
    Command(ID_VIEW_SIDE_PANEL);
    Command(ID_FILE_NEW);
    EXPECT_TRUE(Control(ID_ADD_PHOTOS));
}

TEST_F(PanelFrame, EveryPageFitsTheSmallestWindow) {
    StartWithPrinter("Photo");
    MoveWindow(frame(), {});
    AddPhotos(1);
    Select({Photos().front()});
    for (int type = 0; type < std::ssize(settings().GetAlbumTypeNames()); type++) {
        Click(IDC_ALBUM_TAB);
        Choose(IDC_ALBUM_TYPE, type);
        for (unsigned tab : all_tabs) {
            SCOPED_TRACE(testing::Message() << "kind " << type << ", tab " << tab);
            Click(tab);
            ExpectAllFits();
            EXPECT_EQ(BarSize(IDD_PANEL_BAR).width, 254);
        }
    }
}

TEST_F(PanelFrame, NoButtonOfTheActionBarIsCutOffInTheSmallestWindow) {
    StartWithPrinter("Photo");
    MoveWindow(frame(), {});
    Settle();
    int end = GetWindowRect(Control(IDD_ACTION_BAR)).left;
    for (const unsigned id : {IDC_LAYOUTS_BUTTON, IDC_ADD_PAGE_BUTTON, IDC_PHOTO_SIZE_BUTTON,
                              IDC_SELECT_ALL_BUTTON, IDC_SELECT_NONE_BUTTON}) {
        const Rect place = GetWindowRect(Control(id));
        EXPECT_GE(place.left, end) << id;
        EXPECT_GE(place.width(), CL_TextExtent(Control(id), TextOf(id)).width) << id;
        end = place.right;
    }
    EXPECT_LE(end, GetWindowRect(frame()).right);
}

TEST_F(PanelFrame, TheActionBarFollowsSelectionAndKindOfAlbum) {
    StartWithPrinter("Photo");
    AddPhotos(3);
    Command(ID_SELECT_ALL);
    Click(IDC_SELECT_NONE_BUTTON);
    for (unsigned id : {IDC_LAYOUTS_BUTTON, IDC_PHOTO_SIZE_BUTTON, IDC_SELECT_NONE_BUTTON})
        EXPECT_FALSE(CanUse(id)) << id;
    Click(IDC_SELECT_ALL_BUTTON);
    EXPECT_TRUE(CanUse(IDC_LAYOUTS_BUTTON));

    const size_t pages = document().pages().GetPages()->size();
    for (size_t added = 1; added <= 6; added++) {
        Click(IDC_ADD_PAGE_BUTTON);
        EXPECT_EQ(document().pages().GetPages()->size(), pages + added);
    }
    const AV_PageManager& manager = *view().page_manager();
    const int behind_it = document().settings()->HasBackCover() ? 1 : 0;
    EXPECT_TRUE(manager.IsPageFullyVisible(
        *manager.GetPage(static_cast<int>(manager.pages().size()) - behind_it)));

    const int narrow = GetWindowRect(Control(IDC_ADD_PAGE_BUTTON)).width();
    Click(IDC_PAPER_TAB);
    Click(IDC_DUPLEX);
    EXPECT_EQ(TextOf(IDC_ADD_PAGE_BUTTON), "Add 2 pages");
    EXPECT_GT(GetWindowRect(Control(IDC_ADD_PAGE_BUTTON)).width(), narrow);

    Click(IDC_ALBUM_TAB);
    Choose(IDC_ALBUM_TYPE, "Rows and columns");
    for (unsigned id : {IDC_LAYOUTS_BUTTON, IDC_ADD_PAGE_BUTTON, IDC_PHOTO_SIZE_BUTTON})
        EXPECT_FALSE(CanUse(id)) << id;
    EXPECT_FALSE(IsEnabled(ID_FRONT_COVER));
}

TEST_F(PanelFrame, CommandsAreRightAlsoBehindAMessage) {
    Start();
    const std::vector<std::string> paths = {SamplePhoto(0), folders.home()};
    document().AddPhoto(PhotosAtPaths(paths));
    const std::function<void()> see = [&] {
        if (script::call<bool>("ALB_can_cancel_activity", document().album()))
            return host.Then(see); // The picture is still being drawn.
        EXPECT_FALSE(CanUse(ID_STOP_ADDING));
        ClickWithoutWaiting(IDOK);
    };
    host.Then(see);
    Settle();
    EXPECT_EQ(Messages().size(), 1u);
}

TEST_F(PanelFrame, TheLayoutChooserMarksWhatThePagesShareAndFollowsUndo) {
    Start();
    AddPhotos(8);
    Select({Page(1)});
    Click(IDC_LAYOUTS_BUTTON);
    const Window chooser = GetParent(Control(IDC_ASSISTED));
    EXPECT_EQ(GetOwner(chooser), frame().window());
    Click(IDC_LAYOUT_RING);
    EXPECT_EQ(document().pages().PageGetLayoutNumber(Page(1)), 7);
    Click(IDC_LAYOUT_CURVE);
    ASSERT_EQ(GetActiveWindow(), chooser);
    host.Chord({VK_CONTROL}, 'Z');
    Settle();
    EXPECT_TRUE(IsChecked(Control(IDC_LAYOUT_RING)));
    EXPECT_FALSE(IsChecked(Control(IDC_LAYOUT_CURVE)));

    const bool assisted = IsChecked(Control(IDC_ASSISTED));
    Click(IDC_ASSISTED);
    EXPECT_EQ(document().pages().PageGetUseAssisted(Page(1)), !assisted);

    // A question holds up both windows, whichever of them is active.
    host.Then([&] {
        EXPECT_FALSE(IsWindowEnabled(frame()) || IsWindowEnabled(chooser));
        ClickWithoutWaiting(IDCANCEL);
    });
    Command(ID_FILE_NEW);

    Select({Page(1), Page(2)});
    EXPECT_FALSE(IsChecked(Control(IDC_LAYOUT_RING)));
    EXPECT_FALSE(IsChecked(Control(IDC_ASSISTED)));

    // Without a selection it hides; closed, it comes again where the person left it.
    Command(ID_SELECT_NONE);
    EXPECT_FALSE(IsWindowVisible(chooser));
    Select({Page(1)});
    Click(IDC_LAYOUTS_BUTTON);
    EXPECT_TRUE(IsWindowVisible(chooser));
    const Rect moved = Move(GetWindowRect(chooser), {40, 90});
    MoveWindow(chooser, moved);
    SendMessage(chooser, WM_CLOSE);
    Settle();
    EXPECT_FALSE(IsWindow(chooser));
    Click(IDC_LAYOUTS_BUTTON);
    EXPECT_EQ(GetWindowRect(GetParent(Control(IDC_ASSISTED))), moved);
}

TEST_F(PanelFrame, TheLayoutChooserShowsThePaperAndStandsBesideThePages) {
    Start();
    AddPhotos(5);
    MoveWindow(frame(), {0, 0, 1280, 1000});
    const auto picture = [&] {
        const Rect place = GetWindowRect(Control(IDC_LAYOUT_TWO));
        std::vector<uint32_t> pixels;
        for (int x = place.left; x < place.right; ++x)
            pixels.push_back(
                host.Pixel(GetParent(Control(IDC_LAYOUT_TWO)),
                           Point{x, (place.top + place.bottom) / 2} -
                               GetWindowRect(GetParent(Control(IDC_LAYOUT_TWO))).corner()));
        return pixels;
    };
    Select({Page(1)});
    Click(IDC_LAYOUTS_BUTTON);
    const std::vector<uint32_t> upright = picture();
    SendMessage(GetParent(Control(IDC_ASSISTED)), WM_CLOSE);
    Click(IDC_PAPER_TAB);
    Click(IDC_LANDSCAPE);
    Click(IDC_LAYOUTS_BUTTON);
    EXPECT_NE(picture(), upright);

    Click(IDC_LAYOUT_TWO);
    const ici::Root photos = document().pages().PagePhotos(Page(1));
    ASSERT_EQ(photos->size(), 2u);
    const auto centre = [&](int index) {
        return ICI_Fetch(document().photos().PhotoGetInfo(ICI_Fetch(photos, index)), "centre"_key);
    };
    EXPECT_NEAR(ICI_FetchFloat(centre(0), 1), ICI_FetchFloat(centre(1), 1), 1);

    for (int page = 0; page < 2; ++page) {
        host.MovePointer({});
        Select({Page(page)});
        const AV_Page& shown = *view().FindPageItem(Page(page))->GetPage();
        const Rect sheet =
            MakeRect(view().FromScene(shown.sheet_rect().corner()), shown.sheet_rect().size());
        EXPECT_TRUE(Intersect(ClientToScreen(view(), Intersect(sheet, GetClientRect(view()))),
                              GetWindowRect(GetParent(Control(IDC_ASSISTED))))
                        .empty())
            << page;
    }

    // It stands on another page. That is selected too when photos flow on to it, but the next click
    // is to hit the same button.
    Click(IDC_COLLAPSE_PANEL);
    host.MovePointer({});
    Select({Page(0)});
    Select({Page(1)});
    const Rect place = GetWindowRect(Control(IDC_LAYOUT_ONE));
    Click(IDC_LAYOUT_ONE);
    EXPECT_EQ(GetWindowRect(Control(IDC_LAYOUT_ONE)), place);
}

TEST_F(PanelFrame, TheSizeSliderSetsEverySelectedPageInOneStep) {
    EXPECT_EQ(DLG_PhotoSizeDlg::PositionOfFactor(1.0 / 9), 25);
    EXPECT_EQ(DLG_PhotoSizeDlg::PositionOfFactor(0), 0);
    EXPECT_EQ(DLG_PhotoSizeDlg::FactorOfPosition(0), 0);
    Start();
    AddPhotos(8);
    const ScriptObjects pages = {Page(1), Page(2)};
    document().pages().SetPagesPhotoSizeFactor(pages, 0.5);
    Select(pages);
    Click(IDC_PHOTO_SIZE_BUTTON);
    EXPECT_EQ(GetSliderPosition(Control(IDC_PHOTO_SIZE_SLIDER)), 65);

    const int steps = document().GetUndoIndex();
    DragSliderTo(50);
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);
    for (const ici::Root& page : pages)
        EXPECT_NEAR(document().pages().PageGetPhotoSizeFactor(page), 1.0 / 3, 1e-9);
    host.Chord({VK_CONTROL}, 'Z');
    Settle();
    EXPECT_EQ(GetSliderPosition(Control(IDC_PHOTO_SIZE_SLIDER)), 65);
    EXPECT_THAT(Unexplained(), IsEmpty());

    Click(IDC_PAPER_TAB);
    EXPECT_FALSE(Control(IDC_PHOTO_SIZE_SLIDER));

    // A question that comes up while it is open stays when it closes.
    Click(IDC_PHOTO_SIZE_BUTTON);
    ASSERT_EQ(GetActiveWindow(), GetParent(Control(IDC_PHOTO_SIZE_SLIDER)));
    bool asked = false;
    host.Then([&] {
        EXPECT_FALSE(Control(IDC_PHOTO_SIZE_SLIDER));
        asked = Control(IDCANCEL) != 0;
        ClickWithoutWaiting(IDCANCEL);
    });
    Command(ID_FILE_NEW);
    EXPECT_TRUE(asked);
    EXPECT_EQ(GetActiveWindow(), frame().window());

    // A page without a layout has no size to set.
    document().pages().SetPagesLayout(pages, 0);
    Select(pages);
    EXPECT_FALSE(CanUse(IDC_PHOTO_SIZE_BUTTON));
}

TEST_F(PanelFrame, KeysThatTheClickedControlMakesNothingOfGoToThePages) {
    Start();
    AddPhotos(20);
    const auto press = [&](uint32_t key) {
        host.Key(key);
        Settle();
        return view().GetScrollPosition().y;
    };
    Click(IDC_PHOTOS_TAB);
    EXPECT_GT(press(VK_END), 0);
    EXPECT_EQ(press(VK_HOME), 0);

    Click(IDC_ART_TAB);
    SetFocus(Control(IDC_THEMES));
    EXPECT_EQ(press(VK_END), 0); // It goes to the last theme.
    Select({Photos().front()});
    Click(IDC_PHOTO_FRAMES_TAB);
    press(VK_DELETE);
    EXPECT_EQ(Photos().size(), 19u);

    // It is for a letter here, for what the photo wears, or for a sheet that was ticked.
    const std::pair<unsigned, unsigned> places[] = {{IDC_ART_TAB, IDC_PHOTO_FRAMES},
                                                    {IDC_ALBUM_TAB, IDC_PRINTER},
                                                    {IDC_PRINT_TAB, IDC_PRINT_CHOSEN},
                                                    {IDC_TEXT_TAB, IDC_TEXT_EDITOR},
                                                    {IDC_TEXT_TAB, IDC_FONT}};
    Select({Photos().front()});
    for (const auto& [tab, id] : places)
        for (const uint32_t key : {VK_DELETE, VK_BACK}) {
            Click(tab);
            SetFocus(Control(id));
            press(key);
            EXPECT_EQ(Photos().size(), 19u) << id;
        }
}

// The letters go nowhere where no text is in sight, and the page must not go for them.
TEST_F(PanelFrame, BackspaceTakesBackLettersAndNotThePhoto) {
    Start();
    AddPhotos(2);
    const std::pair<unsigned, bool> places[] = {{IDC_PHOTOS_TAB, true}, {IDC_ALBUM_TAB, false}};
    for (const auto& [tab, is_in_pages] : places) {
        Select({Photos().front()});
        Click(tab);
        if (is_in_pages)
            SetFocus(view());
        host.Type("The Hillz");
        host.Key(VK_BACK);
        host.Key(VK_BACK);
        host.Type("ls ");
        host.Chord({VK_CONTROL}, VK_BACK);
        host.Type("Caf");
        host.Key(VK_PACKET); // An accent.
        host.Key(VK_BACK);
        Settle();
        EXPECT_EQ(Photos().size(), 2u) << tab;
    }
    host.Type("s");
    host.Key(VK_DELETE);
    Settle();
    EXPECT_EQ(Photos().size(), 1u);
    Select({Photos().front()});
    host.Key(VK_BACK);
    Settle();
    EXPECT_EQ(Photos().size(), 0u);
}

TEST_F(PanelFrame, TabGoesRoundThePagesAndAllBars) {
    Start();
    SetFocus(view());
    for (const bool back : {false, true}) {
        std::set<Window> seen;
        for (Window now = 0; now != view().window() && seen.size() < 40; seen.insert(now)) {
            back ? host.Chord({VK_SHIFT}, VK_TAB) : host.Key(VK_TAB);
            Settle();
            now = GetFocus();
        }
        EXPECT_EQ(GetFocus(), view().window());
        for (const unsigned id : {IDC_PHOTOS_TAB, IDC_COLLAPSE_PANEL, 57600u, IDC_ADD_PAGE_BUTTON})
            EXPECT_TRUE(seen.contains(Control(id))) << id;
    }
}

// Fast hands let go of the key that led to a button only while Space is down.
TEST_F(PanelFrame, SpacePressesTheButtonsBesideThePages) {
    Start();
    SetFocus(view());
    host.KeyDown(VK_SHIFT);
    host.Key(VK_TAB); // To "Select all".
    host.KeyDown(VK_SPACE);
    host.KeyUp(VK_SHIFT);
    host.KeyUp(VK_SPACE);
    Settle();
    EXPECT_FALSE(view().GetSelectedItems().empty());
}

// Strokes of Space that come too many press no other button, as Save beside Undo. Words press none.
TEST_F(PanelFrame, UndoneToTheEndNothingElseIsPressed) {
    Start();
    for (int i = 0; i < 2; i++)
        Command(ID_ADD_PAGE);
    const int steps = document().GetUndoIndex();
    Click(IDC_LAYOUTS_BUTTON);
    const Rect chooser = GetWindowRect(GetParent(Control(IDC_ASSISTED)));
    SetFocus(Control(ID_EDIT_UNDO));
    host.Type("by the North");
    host.Chord({VK_SHIFT}, VK_SPACE); // Fast hands are with the next letter already.
    host.Type("Sea");
    Settle();
    EXPECT_EQ(document().GetUndoIndex(), steps);
    host.Click({chooser.right - 12, chooser.top + 12}); // Its cross ends the words.
    Settle();
    EXPECT_FALSE(Control(IDC_ASSISTED));
    SetFocus(Control(ID_EDIT_UNDO));
    for (int i = 0; i < 5; i++) {
        host.Key(VK_SPACE);
        Settle();
    }
    EXPECT_FALSE(CanUse(ID_EDIT_UNDO));
    EXPECT_EQ(document().GetUndoIndex(), steps - 2);
    // Nor when the album changes behind a dialog.
    Command(ID_ADD_PAGE);
    SetFocus(Control(ID_EDIT_UNDO));
    const Window dialog = CreateWindow({.class_name = "Button",
                                        .style = WS_POPUP | WS_VISIBLE,
                                        .width = 50,
                                        .height = 20,
                                        .parent = frame()});
    Command(ID_EDIT_UNDO);
    DestroyWindow(dialog);
    Settle();
    EXPECT_EQ(GetFocusedControl(), Control(ID_EDIT_UNDO));
    host.Key(VK_TAB);
    Settle();
    EXPECT_EQ(GetFocus(), Control(ID_EDIT_REDO));
}

TEST_F(PanelFrame, F1OpensTheHelpOfWhatIsInSight) {
    Start();
    const auto page_for_f1 = [&] {
        host.opened.clear();
        host.Key(VK_F1);
        Settle();
        return host.opened.empty() ? "" : host.opened.back().target;
    };
    const std::pair<unsigned, std::string> pages[] = {{IDC_ALBUM_TAB, "album.html#kinds"},
                                                      {IDC_PAPER_TAB, "album.html#paper"},
                                                      {IDC_ART_TAB, "art.html"},
                                                      {IDC_TEXT_TAB, "text.html"},
                                                      {IDC_PRINT_TAB, "print.html"}};
    for (const auto& [tab, page] : pages) {
        Click(tab);
        EXPECT_THAT(page_for_f1(), EndsWith(page));
    }
    Select({Page(0)});
    Click(IDC_LAYOUTS_BUTTON);
    EXPECT_THAT(page_for_f1(), EndsWith("pages.html#layouts"));
}

} // namespace
