// The main window, and the commands of its menus.
#include <regex>

#include "albumist/document/album_pages.h"
#include "albumist/document/photo_transfer.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/album_commands.h"
#include "albumist/language/application.h"
#include "albumist/language/commands.h"
#include "albumist/shell/testing/program_fixture.h"
#include "albumist/views/main_view.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/dialogs/dialogs.h"
#include "platform/shell/execute.h"

using namespace platform;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class MainWindow : public ProgramTest {
protected:
    using ProgramTest::ProgramTest;

    int PageRow() { return frame().GetSplitter().GetRowInfo(AB_SplitterWnd::page_row).current; }
    void ResizeTo(Size size) {
        MoveWindow(frame(), MakeRect({}, size));
        Settle();
    }
    void ClickControl(unsigned id) {
        const Rect place = GetWindowRect(GetDlgItem(GetActiveWindow(), id));
        host.Click({place.left + 8, (place.top + place.bottom) / 2});
    }
    void ThenClick(unsigned id) {
        host.Then([this, id] { ClickControl(id); });
    }
    void ThenSetText(unsigned id, const std::string& text) {
        host.Then([=] { SetDlgItemText(GetActiveWindow(), id, text); });
    }
};

TEST_F(MainWindow, IsCentredAndNeverSmallerThanItsControls) {
    Start();
    const Rect area = GetWorkArea();
    EXPECT_EQ(GetWindowRect(frame()),
              MakeRect({(area.width() - 800) / 2, (area.height() - 600) / 2}, {800, 600}));
    ResizeTo({100, 100});
    EXPECT_EQ(GetWindowRect(frame()).size(), (Size{area.width() / 2, 550}));
}

struct MainWindowOnSmallScreen : MainWindow {
    MainWindowOnSmallScreen() : MainWindow({800, 600}) {}
};

TEST_F(MainWindowOnSmallScreen, IsMaximised) {
    Start();
    EXPECT_TRUE(IsZoomed(frame()));
    EXPECT_EQ(GetWindowPlacement(frame()).normal_position, Inflate(GetWorkArea(), -10, -10));
}

TEST_F(MainWindowOnSmallScreen, ComesBackWithinIt) {
    Start();
    ShowWindow(frame(), SW_RESTORE);
    MoveWindow(frame(), {300, 200, 1900, 1200});
    End();
    Start();
    EXPECT_EQ(GetWindowRect(frame()), GetWorkArea());
}

struct MainWindowOnLowScreen : MainWindow {
    MainWindowOnLowScreen() : MainWindow({1000, 180}) {}
};

TEST_F(MainWindowOnLowScreen, PageRowKeepsItsHeightWhereItFits) {
    Start();
    ShowWindow(frame(), SW_RESTORE);
    ResizeTo({800, 600});
    EXPECT_EQ(PageRow(), 105);
    ResizeTo({1000, 900});
    EXPECT_EQ(PageRow(), 105);
    ResizeTo({1000, 180});
    EXPECT_LT(PageRow(), 105);
    ResizeTo({800, 600});
    EXPECT_EQ(PageRow(), 105);

    Command(ID_VIEW_PAGE_ROW);
    EXPECT_EQ(PageRow(), 0);
    ResizeTo({1000, 180});
    EXPECT_FALSE(IsEnabled(ID_VIEW_PAGE_ROW));
    ResizeTo({1000, 900});
    EXPECT_EQ(PageRow(), 0);
    Command(ID_VIEW_PAGE_ROW);
    EXPECT_EQ(PageRow(), 105);
}

TEST_F(MainWindow, StatusLineFollowsTheAlbum) {
    Start();
    EXPECT_EQ(StatusText(), "Add some photos to begin.");
    const AB_PhotoToAdd photos[] = {{SamplePhoto(0)}, {SamplePhoto(1)}};
    document().AddPhoto(photos);
    EXPECT_EQ(StatusText(), "Adding photo 1 of 2...");
    Settle();
    const std::string hint = "Drag a photo to move it. Double-click to edit it.";
    EXPECT_EQ(StatusText(), hint);

    script::call("MF_set_status", "Reading");
    frame().SetMessageText(ID_FILE_SAVE);
    frame().SetMessageText(AFX_IDS_IDLEMESSAGE);
    EXPECT_EQ(StatusText(), "Reading");
    script::call("MF_set_status", "");
    EXPECT_EQ(StatusText(), hint);

    Command(ID_SELECT_ALL);
    Command(ID_EDIT_CUT);
    EXPECT_EQ(StatusText(), "Add some photos to begin.");
    Command(ID_EDIT_PASTE);
    EXPECT_EQ(StatusText(), hint);

    frame().SetBackgroundBusy(true);
    EXPECT_EQ(GetWindowText(frame()), "Untitled - Albumist - busy");
}

TEST_F(MainWindow, EveryMenuItemHasAHandlerAndAHint) {
    Start();
    const MenuHandle bar = GetMenu(frame());
    std::vector<uint32_t> items;
    for (int title = 0; title < GetMenuItemCount(bar); title++) {
        const MenuHandle menu = GetSubMenu(bar, title);
        for (int i = 0; i < GetMenuItemCount(menu); i++)
            items.push_back(GetMenuItemInfo(menu, static_cast<uint32_t>(i), MF_BYPOSITION)->id);
    }
    std::erase(items, 0);
    EXPECT_THAT(items, testing::Not(testing::Contains(ID_CAMERA_PHOTOS)));
    for (const uint32_t id : items) {
        EXPECT_TRUE(frame().OnCmdMsg({.id = id, .only_ask = true})) << id;
        EXPECT_NE(frame().GetMessageString(id), "") << id;
    }
}

TEST_F(MainWindow, KeysGiveCommands) {
    Start({SamplePhoto(0)});
    host.Chord({VK_CONTROL}, '4');
    host.Chord({VK_CONTROL}, 'Z');
    Settle();
    EXPECT_EQ(dynamic_cast<AB_MainView&>(view()).GetNumColumns(), 4);
    EXPECT_THAT(PhotoNames(), IsEmpty());
    host.Chord({VK_CONTROL, VK_SHIFT}, 'Z');
    Settle();
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
}

TEST_F(MainWindow, PastesPhotosAsOneStep) {
    Start({SamplePhoto(0)});
    SetClipboard({{{CF_TEXT, "words"}}});
    EXPECT_FALSE(IsEnabled(ID_EDIT_PASTE));

    const std::string log = folders.home() + "formats.txt";
    app().GetPreferences().SetString("log_drag_and_drop_to_file", log);
    SetClipboard(document().BeginPhotoDrag(Photos()));
    EXPECT_TRUE(IsEnabled(ID_EDIT_PASTE));
    std::error_code error;
    EXPECT_EQ(ReadFile(log, error),
              "Is acceptable?:\n FileName\n failed: 15\n Albumist.SupplyPhotos\n"
              " Albumist.AlbumPhotos\n\n");

    Command(ID_EDIT_PASTE);
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg", "alps.jpg"));
    Command(ID_EDIT_UNDO);
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
}

TEST_F(MainWindow, ADroppedAlbumIsOpenedAndGetsThePhotosBesideIt) {
    Start({SamplePhoto(0)});
    const std::string album = folders.home() + "summer.album";
    document().DoSave(album);
    EXPECT_FALSE(IsEnabled(ID_FILE_SAVE));
    Command(ID_FILE_NEW);

    const Point place = GetWindowRect(view()).corner() + Point{80, 80};
    const DataObject files = {{MakeFileDrop({SamplePhoto(1), album})}};
    AddPhotos(1);
    for (const std::string& missing : {album, folders.home() + "gone.album"}) {
        host.message_box_answers = {missing == album ? IDCANCEL : IDNO, IDOK};
        host.DropFrom(place, {{MakeFileDrop({SamplePhoto(1), missing})}});
        Settle();
        EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
    }
    host.message_box_answers = {IDNO};
    host.DropFrom(place, files);
    Settle();
    EXPECT_EQ(GetFocus(), view().window());
    EXPECT_EQ(document().path_name(), album);
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg", "dawn.jpg"));
    Command(ID_FILE_SAVE);
    EXPECT_FALSE(document().IsModified());
}

TEST_F(MainWindow, AsksForOneTo99PhotosPerPage) {
    Start();
    AddPhotos(6);
    const auto pages = [&] { return document().pages().GetPages()->size(); };
    const size_t before = pages();
    host.Then([] { EXPECT_EQ(GetDlgItemText(GetActiveWindow(), IDC_PER_PAGE_COUNT), "4"); });
    ThenSetText(IDC_PER_PAGE_COUNT, "1");
    ThenClick(IDCANCEL);
    Command(ID_PHOTOS_PER_PAGE);
    EXPECT_EQ(pages(), before);

    for (const char* text : {"0", "100", "1"}) {
        ThenSetText(IDC_PER_PAGE_COUNT, text);
        ThenClick(IDOK);
    }
    host.message_box_answers = {IDOK, IDOK};
    Command(ID_PHOTOS_PER_PAGE);
    EXPECT_GE(pages(), 6u);
    EXPECT_EQ(app().GetPreferences().GetFetchNumPhotos(4), 1);
}

TEST_F(MainWindow, PreferencesChangeOnlyWithOK) {
    Start();
    const APP_Prefs& preferences = app().GetPreferences();
    for (const int button : {IDCANCEL, IDOK}) {
        ThenClick(IDC_IN_INCHES);
        ThenClick(IDC_TURN_TO_LEFT);
        ThenClick(IDC_CLICK_REPLACES);
        ThenClick(IDC_PRINT_SEPARATELY);
        ThenSetText(IDC_EDITOR_PATH, "/no/editor");
        host.message_box_answers = {IDOK};
        ThenClick(IDOK);
        ThenSetText(IDC_EDITOR_PATH, "/bin/sh");
        ThenClick(static_cast<unsigned>(button));
        Command(ID_PREFERENCES);

        const bool changed = button == IDOK;
        EXPECT_EQ(preferences.GetBool("measurement_units"), changed);
        EXPECT_EQ(preferences.GetCameraRotationDirection(), !changed);
        EXPECT_EQ(preferences.GetWindowsImageSelection(), changed);
        EXPECT_EQ(preferences.GetPrintPagesSeparately(), !changed);
        EXPECT_EQ(preferences.GetPhotoEditorPath(), changed ? "C:\\bin\\sh" : "");
    }
}

TEST_F(MainWindow, HelpOpensPagesOfTheProgramFolder) {
    Start();
    const std::pair<uint32_t, std::string> cases[] = {{ID_HELP_CONTENTS, "index.html"},
                                                      {ID_TUTORIAL, "tutorial.html"},
                                                      {ID_READ_ME, "readme.html"},
                                                      {ID_HELP_KEYS, "keys.html"},
                                                      {ID_LAST_WEB_LINK, "index.html"}};
    for (const auto& [id, page] : cases) {
        Command(id);
        EXPECT_THAT(host.opened.back().target, EndsWith(page));
    }
    host.Then([] { EXPECT_EQ(GetDlgItemText(GetActiveWindow(), IDC_VERSION), "Version 2.0.0.0"); });
    ThenClick(IDC_ABOUT_LINK);
    ThenClick(IDOK);
    host.opened.clear();
    Command(ID_APP_ABOUT);
    app().ShowHelp(0, HH_HELP_CONTEXT);
    ASSERT_EQ(host.opened.size(), 1u);
    EXPECT_THAT(host.opened[0].target, testing::StartsWith("file://"));

    app().GetPreferences().SetBool("show_help_id", true);
    host.message_box_answers = {IDOK};
    app().ShowHelp(IDD_PHOTOS_PER_PAGE, HH_HELP_CONTEXT);
    EXPECT_THAT(Messages().back(),
                EndsWith(">Context\r\n  mode = HH_HELP_CONTEXT\r\n  topic = 000000cc"));
    EXPECT_THAT(host.opened.back().target, EndsWith("pages.html#per-page"));
}

TEST_F(MainWindow, NoLinkOfTheHelpLeadsNowhere) {
    const std::string folder = GetProgramFolder() + "help\\English\\Albumist\\";
    const std::regex link(R"re((?:href="|src="|\n\d+ )([^"#\n]+)#?([^"\n]*))re");
    std::error_code error;
    const std::vector<FolderEntry> files = ListFolder(folder, "*.html;*.txt", error);
    ASSERT_THAT(files, testing::Not(IsEmpty()));
    for (const FolderEntry& file : files) {
        const std::string text = *ReadFile(folder + file.name, error);
        for (std::sregex_iterator at(text.begin(), text.end(), link), end; at != end; ++at) {
            const std::string wanted = at->length(2) ? "id=\"" + at->str(2) + "\"" : "";
            EXPECT_THAT(ReadFile(folder + at->str(1), error), testing::Optional(HasSubstr(wanted)))
                << file.name << ": " << at->str(0);
        }
    }
}

} // namespace
