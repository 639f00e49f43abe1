#include "albumist/language/application.h"
#include "albumist/language/toolkit.h"
#include "albumist/toolkit/files/choose.h"
#include "albumist/toolkit/files/files_test.h"
#include "albumist/toolkit/files/select_photos_dialog.h"
#include "platform/base/patience.h"
#include "platform/base/test_folder.h"
#include "platform/shell/recent_documents.h"
#include "platform/shell/shortcut_test.h"
#include "platform/testing/silent_disk.h"

using namespace platform;

namespace {

using FileDialog = FilesTest;

FD_FileDialogParams AlbumRequest(bool open) {
    FD_FileDialogParams params = {.open = open, .help_id = HID_OPEN_ALBUM};
    params.flags = open ? FD_FILE_MUST_EXIST : FD_FOLDER_MUST_EXIST | FD_ASK_TO_REPLACE;
    params.AddFilter("Albums", ".album");
    params.AddAllFilesFilter();
    return params;
}

const FD_FileDialogParams photo_request = {.flags = FD_RESTORE_DIRECTORY | FD_SEVERAL_FILES |
                                                    FD_FILE_MUST_EXIST | FD_NOT_IN_RECENT,
                                           .filter = "Photos|*.jpg *.png|"};

// ---- Moving about

TEST_F(FileDialog, OpensWhereTheNameTheFolderOrTheDocumentsAre) {
    Make({"Trips/", "Pictures/2004/", "Pictures2/"});
    const std::string cases[][3] = {{Path("Trips/a.album"), Path("Pictures"), "Trips"},
                                    {Path("Gone/a.album"), Path("Pictures/2004"), "Pictures/2004"},
                                    {"a.album", Path("Pictures2"), "Pictures2"},
                                    {Path("Gone/a.album"), Path("Gone/too"), "Documents"}};
    for (const auto& one : cases)
        Run(FD_FileDialog({.initial_folder = one[1], .file_name = one[0]}), [&] {
            EXPECT_EQ(shown->GetCurrentFolder(), Path(one[2]));
            EXPECT_EQ(Name(), "a.album");
        });
}

TEST_F(FileDialog, TheTreeStartsWithTheUsersPlaces) {
    const auto places = [&] {
        Command(ID_FILES_REFRESH);
        const FD_FolderTree& tree = shown->GetFolderTree();
        const TreeItem top = tree.GetRelative(0, TVGN_ROOT);
        Texts names = {tree.GetItemText(top)};
        for (TreeItem item = tree.GetRelative(top, TVGN_CHILD); item;
             item = tree.GetRelative(item, TVGN_NEXT))
            names.push_back(tree.GetItemText(item));
        return names;
    };
    Run(FD_FileDialog({}), [&] {
        EXPECT_EQ(places(), (Texts{"Desktop", "Home", "Documents", "Pictures", "Computer"}));
        std::filesystem::remove(System("Desktop"));
        std::filesystem::remove(System("Documents"));
        EXPECT_EQ(places(), (Texts{"Home", "Pictures", "Computer"}));
        EXPECT_EQ(shown->GetCurrentFolder() + "\\", folders.home());
        Type("/usr\n");
        Command(IDC_FILES_UP);
        Command(IDC_FILES_UP);
        EXPECT_EQ(GetWindowText(Control(IDC_FILES_FOLDER)), "Computer");
        EXPECT_EQ(shown->GetCurrentFolder(), "");
    });
}

TEST_F(FileDialog, FoldersOpenFromTheListAlsoNewHiddenAndLinkedOnes) {
    Make({"Documents/a/b/", "Documents/.secret/c.album", "Pictures/d.album"});
    std::filesystem::create_directory_symlink(System("Pictures"), System("Documents/link"));
    std::filesystem::create_symlink(System("nowhere"), System("Documents/lost.album"));
    const Texts chosen = Run(FD_FileDialog(AlbumRequest(true)), [&] {
        EXPECT_EQ(Listed(), (Texts{"a", "link", "lost.album"}));
        host.DoubleClick(PlaceOf("a"));
        Wait();
        Click("b");
        host.Key(VK_RETURN);
        Wait();
        EXPECT_EQ(shown->GetCurrentFolder(), Path("Documents/a/b"));
        EXPECT_EQ(GetCurrentDirectory(), Path("Documents/a/b"));
        Make({"Documents/new/"});
        GoTo("Documents/new");
        Type("~/Documents/.secret\n");
        EXPECT_EQ(Listed(), Texts{"c.album"});
        EXPECT_EQ(Name(), "");
        Type("../link\n");
        Type("d\n");
    });
    EXPECT_EQ(chosen, Texts{Path("Documents/link/d.album")});
}

TEST_F(FileDialog, BackGoesThroughTheNewestThirtyFolders) {
    for (int i = 0; i < 35; i++)
        Make({"Documents/" + std::to_string(i) + "/"});
    Run(FD_FileDialog({}), [&] {
        EXPECT_FALSE(IsWindowEnabled(Control(IDC_FILES_BACK)));
        for (int i = 0; i < 35; i++)
            GoTo("Documents/" + std::to_string(i));
        for (int i = 0; i < 40; i++)
            host.Chord({VK_MENU}, VK_LEFT);
        Pump();
        EXPECT_EQ(shown->GetCurrentFolder(), Path("Documents/5"));
        GoTo("Pictures");
        Command(ID_FILES_REFRESH);
        EXPECT_EQ(shown->GetCurrentFolder(), Path("Pictures"));
        EXPECT_FALSE(IsWindowEnabled(Control(IDC_FILES_BACK)));
    });
}

TEST_F(FileDialog, FoldersThatVanishDoNoHarm) {
    Make({"Documents/a/", "Pictures/b/", "Pictures/c/"});
    Run(FD_FileDialog({}), [&] {
        FD_FolderTree& tree = shown->GetFolderTree();
        GoTo("Documents/a");
        const TreeItem stale = tree.GetSelectedItem();
        GoTo("Pictures/b");
        GoTo("Pictures");
        tree.SendMessage(TVM_DELETEITEM, 0, static_cast<LParam>(stale));
        std::filesystem::remove(System("Pictures/b"));
        std::filesystem::remove(System("Pictures/c"));
        Command(IDC_FILES_BACK);
        EXPECT_EQ(List().GetProblem(), Text(IDS_FOLDER_IS_GONE));
        Command(IDC_FILES_BACK);
        EXPECT_EQ(shown->GetCurrentFolder(), Path("Documents"));
        EXPECT_EQ(List().GetProblem(), "");
        std::filesystem::remove(System("Documents/a"));
        host.DoubleClick(PlaceOf("a"));
        Wait();
        EXPECT_EQ(Listed(), Texts());
    });
}

TEST_F(FileDialog, AFolderWithNamesButNoFilesToReadSaysSo) {
    if (geteuid() == 0)
        GTEST_SKIP() << "Root may read everything.";
    Make({"Documents/a.jpg"});
    chmod(System("Documents").c_str(), 0400);
    Run(FD_FileDialog({}), [&] { EXPECT_EQ(List().GetProblem(), Text(IDS_FOLDER_UNREADABLE)); });
    chmod(System("Documents").c_str(), 0700);
}

TEST_F(FileDialog, KeysInTheTreeFillTheListWhenTheyRest) {
    Run(FD_FileDialog({}), [&] {
        SetFocus(shown->GetFolderTree());
        host.Key(VK_DOWN);
        Wait(199);
        EXPECT_EQ(shown->GetCurrentFolder(), Path("Documents"));
        Wait(1);
        EXPECT_EQ(shown->GetCurrentFolder(), Path("Pictures"));
        Command(IDHELP);
    });
    Run(FD_FileDialog(AlbumRequest(true)), [&] { Command(IDHELP); });
    EXPECT_THAT(program.help_topics, testing::ElementsAre(HID_OPEN_ALBUM));
}

TEST_F(FileDialog, EachClassKeepsItsPlacement) {
    Rect moved;
    const auto splitter_to = [&](int x) {
        const Point from = Middle(Control(IDC_FILES_SPLITTER));
        host.Drag(from, {x, from.y});
        Wait();
    };
    Run(FD_FileDialog({}), [&] {
        moved = Inflate(GetWindowRect(*shown), 30, 20);
        MoveWindow(*shown, moved);
        splitter_to(moved.right);
        EXPECT_EQ(GetWindowRect(List()).width(), 130);
        splitter_to(moved.left);
        List().SetColumnWidth(FD_TYPE_COLUMN, 77);
        List().SortBy(FD_SIZE_COLUMN, false);
        Command(ID_FILES_LARGE);
    });
    Run(FD_FileDialog({.view_style = ID_FILES_MEDIUM}), [&] {
        EXPECT_EQ(GetWindowRect(*shown), moved);
        EXPECT_EQ(GetWindowRect(shown->GetFolderTree()).width(), 130);
        const FD_FileViewState state = List().GetState();
        EXPECT_EQ(state.view_style, ID_FILES_LARGE);
        EXPECT_EQ(state.column_widths[FD_TYPE_COLUMN], 77);
        EXPECT_TRUE(state.sort_column == FD_SIZE_COLUMN && !state.ascending);
    });
    Run(FD_SelectPhotosDialog({}), [&] {
        const Size first = GetWindowRect(*shown).size();
        EXPECT_EQ(first, Inflate(moved, -30, -20).size());
        EXPECT_TRUE(first.width <= 800 && first.height <= 600);
        MinMaxInfo limits;
        shown->SendMessage(WM_GETMINMAXINFO, 0, AsLParam(&limits));
        EXPECT_EQ(limits.minimum_track_size, first);
    });
    for (auto& [name, placement] : FD_GetPlacements())
        placement.window_rect = {0, 0, 9000, 9000}; // From a larger screen.
    Run(FD_FileDialog({}), [&] { EXPECT_EQ(GetWindowRect(*shown), GetWorkArea()); });
}

// ---- Slow and silent drives

// After this a disk counts as silent, before a dialog asks whether to wait for it.
constexpr std::chrono::milliseconds silence{500};

TEST_F(FileDialog, ReadsTheDesktopsSettingsOnceForAnOpening) {
    Make({".config/user-dirs.dirs"}, "XDG_PICTURES_DIR=\"$HOME/Bilder\"\n");
    Make({"Bilder/2004/", "Bilder/2005/", "Trips/"});
    const DiskWatch watch(System(".config/user-dirs.dirs"));
    Run(FD_SelectPhotosDialog(photo_request), [&] {
        EXPECT_EQ(shown->GetCurrentFolder(), Path("Bilder"));
        const auto is_opening = [](const DiskCall& call) { return call.name == "open"; };
        EXPECT_EQ(std::ranges::count_if(watch.calls(), is_opening), 1);
        Make({".config/user-dirs.dirs"}, "");
        Command(ID_FILES_REFRESH);
        GoTo("Pictures");
        EXPECT_EQ(GetWindowText(Control(IDC_FILES_FOLDER)), "Pictures");
    });
}

TEST_F(FileDialog, TheWindowDoesNotLookForTheLastPhotoFolderItself) {
    Make({"Trips/"});
    program.preferences->SetPhotoDir(Path("Trips"));
    const DiskWatch watch(System("Trips"));
    FD_SelectPhotosDialog dialog(photo_request);
    EXPECT_FALSE(watch.calls().empty());
    EXPECT_TRUE(watch.own_calls().empty());
}

TEST_F(FileDialog, AnAlbumIsSavedElsewhereWhenTheHomeFolderIsAway) {
    const TestFolder stick;
    program.preferences->SetPhotoDir(stick.path());
    const auto save = [&] {
        EXPECT_EQ(Run(FD_FileDialog(AlbumRequest(false)),
                      [&] {
                          EXPECT_EQ(shown->GetCurrentFolder() + "\\", stick.path());
                          while (IsWindowEnabled(Control(IDC_FILES_UP)) &&
                                 !shown->GetCurrentFolder().empty())
                              Command(IDC_FILES_UP);
                          EXPECT_EQ(MessageOf([&] { Type("new\n"); }), Text(IDS_CANNOT_SAVE_HERE));
                          Type(stick.system() + "/new\n");
                      }),
                  Texts{stick.path() + "new.album"});
    };
    std::filesystem::rename(folders.system_home(), folders.system_home() + "_away");
    save();
    std::filesystem::remove_all(folders.system_home()); // The desktop's list is there.
    std::filesystem::rename(folders.system_home() + "_away", folders.system_home());

    SetDiskPatience(silence);
    {
        const SilentDisk disk(folders.system_home());
        save();
    }
    SetDiskPatience(DiskPatience(0));
}

TEST_F(FileDialog, ASilentDriveIsNotCalledMissing) {
    Make({"Server/a.album"});
    Run(FD_FileDialog(AlbumRequest(true)), [&] {
        GoTo("Server");
        SetDiskPatience(silence);
        const SilentDisk disk(System("Server"));
        EXPECT_EQ(MessageOf([&] { Type("a\n"); }), Text(IDS_DRIVE_IS_SILENT, System("Server/a")));
        List().SetFilter("*.txt");
        EXPECT_EQ(List().GetProblem(), Text(IDS_FOLDER_IS_SILENT));
        GoTo("Documents");
        EXPECT_EQ(List().GetProblem(), "");
    });
    SetDiskPatience(DiskPatience(0));
}

TEST_F(FileDialog, ASlowDriveIsCalledByItsNameAlsoFromElsewhere) {
    Make({"Stick/"});
    Run(FD_FileDialog(AlbumRequest(false)), [&] {
        std::optional<SilentDisk> disk(System("Stick"));
        std::string text;
        host.Then([&] {
            text = GetDlgItemText(GetActiveWindow(), IDC_PROGRESS_TITLE);
            disk.reset();
        });
        // Not letter by letter: the names that complete it are asked of the drive.
        SetDlgItemText(GetActiveWindow(), IDC_FILES_NAME, System("Stick") + "/new");
        Type("\n");
        EXPECT_EQ(text, Text(IDS_SLOW_DISK_TEXT, "Stick"));
    });
}

// ---- Choosing

TEST_F(FileDialog, RefusedNamesSayWhyAndLeaveItOpen) {
    Make({"Documents/a.album"});
    Make({"Documents/lost.lnk"}, MakeShortcut(Path("Pictures/lost.album"), "x"));
    Make({"Documents/one.lnk"}, MakeShortcut(Path("Documents/two.lnk"), "x"));
    Make({"Documents/two.lnk"}, MakeShortcut(Path("Documents/one.lnk"), "x"));
    mkfifo(System("Documents/pipe.album").c_str(), 0600);
    mkfifo(System("Documents/pipe.lnk").c_str(), 0600);
    const std::string long_name(256, 'n');
    const std::pair<std::string, std::string> cases[] = {
        {"b", Text(IDS_NO_SUCH_FILE, System("Documents/b.album"))},
        {"gone/a.album", Text(IDS_NO_SUCH_FOLDER, System("Documents/gone"))},
        {"lpt9.doc", Text(IDS_BAD_FILE_NAME, "lpt9.doc")},
        {R"("a" "a")", Text(IDS_BAD_FILE_NAME, R"("a" "a")")},
        {long_name, Text(IDS_NAME_TOO_LONG, long_name)},
        {"pipe", Text(IDS_NOT_A_FILE, "pipe.album")},
        {"one.lnk", Text(IDS_ENDLESS_SHORTCUT, "one.lnk")},
        {"lost.lnk", Text(IDS_NO_SUCH_FILE, System("Pictures/lost.album"))}};
    Run(FD_FileDialog(AlbumRequest(true)), [&] {
        Type("pipe.lnk\n");
        for (const auto& one : cases)
            EXPECT_EQ(MessageOf([&] { Type(one.first + "\n"); }), one.second);
        EXPECT_TRUE(IsOpen());
    });
    EXPECT_EQ(GetRecentDocuments(), Texts());
}

TEST_F(FileDialog, PatternsFilterAndShortcutsLeadOn) {
    Make({"Documents/a.ALBUM", "Documents/b.txt", "Pictures/c.album"});
    Make({"Documents/file.lnk"}, MakeShortcut(Path("Pictures/c.album"), "x"));
    Make({"Documents/folder.lnk"}, MakeShortcut(Path("Pictures"), "x"));
    const Texts chosen = Run(FD_FileDialog(AlbumRequest(true)), [&] {
        EXPECT_EQ(Listed(), (Texts{"a.ALBUM", "folder.lnk"}));
        Type("*.txt\n");
        EXPECT_EQ(Listed(), (Texts{"b.txt", "folder.lnk"}));
        EXPECT_EQ(Name(), "*.txt");
        Type("*.*\n");
        EXPECT_EQ(Listed().size(), 4u);
        EXPECT_EQ(Name(), "");
        Type("file.lnk\n");
    });
    EXPECT_EQ(chosen, Texts{Path("Pictures/c.album")});
    EXPECT_EQ(GetRecentDocuments(), chosen);
}

TEST_F(FileDialog, ATypedPatternLeavesEveryKindToChoose) {
    Make({"Documents/a.album", "Documents/b.txt"});
    Run(FD_FileDialog(AlbumRequest(true)), [&] {
        const WindowHandle kinds = Control(IDC_FILES_TYPE);
        const auto kind = [&] { return GetComboChoice(kinds); };
        Type("*.txt\n");
        EXPECT_EQ(kind(), -1);
        EXPECT_EQ(GetWindowText(kinds), "*.txt");
        Type("*.*\n");
        EXPECT_EQ(kind(), 1);
        EXPECT_EQ(Listed().size(), 2u);
        Type("*.txt\n");
        host.Click(Middle(kinds));
        Wait();
        host.Key(VK_HOME);
        host.Key(VK_RETURN);
        Wait();
        EXPECT_EQ(Listed(), Texts{"a.album"});
    });
}

TEST_F(FileDialog, EnterTakesATypedNameAndAButtonBeforeASelectedFolder) {
    Make({"Documents/a.album", "Documents/sub/b.album"});
    const auto select_folder = [&] {
        Click("sub");
        EXPECT_TRUE(List().IsFolderItem(List().GetCurrentItem()));
    };
    EXPECT_EQ(Run(FD_FileDialog(AlbumRequest(true)),
                  [&] {
                      select_folder();
                      Type("a\n");
                  }),
              Texts{Path("Documents/a.album")});
    Run(FD_FileDialog(AlbumRequest(true)), [&] {
        select_folder();
        SetFocus(Control(IDCANCEL));
        host.Key(VK_RETURN);
        Pump();
        EXPECT_FALSE(IsOpen());
    });
}

TEST_F(FileDialog, EnterAddsAllPhotosThoughAFolderIsSelectedWithThem) {
    Make({"Pictures/a.jpg", "Pictures/b.jpg", "Pictures/sub/c.jpg"});
    EXPECT_EQ(Run(FD_SelectPhotosDialog(photo_request),
                  [&] {
                      GoTo("Pictures");
                      Click("sub");
                      host.Chord({VK_CONTROL}, 'A');
                      EXPECT_TRUE(List().IsFolderItem(List().GetCurrentItem()));
                      host.Key(VK_RETURN);
                      Pump();
                  }),
              (Texts{Path("Pictures/a.jpg"), Path("Pictures/b.jpg")}));
}

TEST_F(FileDialog, TheEndingIsAddedUnlessTheNameFitsTheKind) {
    const auto saved_as = [&](const std::string& typed, int kind) {
        FD_FileDialogParams params = AlbumRequest(false);
        params.AddFilter("Texts", ".txt");
        params.filter_index = kind;
        const Texts chosen = Run(FD_FileDialog(params), [&] { Type(typed + "\n"); });
        return chosen.empty() ? "" : std::string(PathStripPath(chosen[0]));
    };
    EXPECT_EQ(saved_as("Trip 24.12.2026", 0), "Trip 24.12.2026.album");
    EXPECT_EQ(saved_as("Trip 24.12.2026", 1), "Trip 24.12.2026.album");
    EXPECT_EQ(saved_as("trip.ALBUM", 0), "trip.ALBUM");
    EXPECT_EQ(saved_as("trip.album", 1), "trip.album");
    EXPECT_EQ(saved_as("trip.txt", 2), "trip.txt");
}

TEST_F(FileDialog, SavingAsksBeforeItReplaces) {
    Make({"Documents/old.album", "Documents/kept.album", "Documents/sub/"});
    chmod(System("Documents/kept.album").c_str(), 0444);
    const Texts chosen = Run(FD_FileDialog(AlbumRequest(false)), [&] {
        EXPECT_EQ(MessageOf([&] { Type("kept\n"); }), Text(IDS_FILE_IS_READ_ONLY, "kept.album"));
        EXPECT_EQ(MessageOf([&] { Type("old\n"); }, IDNO),
                  Text(IDS_ASK_TO_REPLACE, System("Documents/old.album")));
        EXPECT_TRUE(host.message_boxes.back().flags & MB_DEFBUTTON2);
        GoTo("../..");
        while (!shown->GetCurrentFolder().empty())
            Command(IDC_FILES_UP);
        EXPECT_EQ(MessageOf([&] { Type("new\n"); }), Text(IDS_CANNOT_SAVE_HERE));
        GoTo("Documents");
        Type("At 12:30");
        host.DoubleClick(PlaceOf("sub"));
        Wait();
        Command(IDOK);
    });
    EXPECT_EQ(chosen, Texts{Path("Documents/sub/At 12:30.album")});
    EXPECT_EQ(
        Run(FD_FileDialog(AlbumRequest(false)), [&] { MessageOf([&] { Type("old\n"); }, IDYES); }),
        Texts{Path("Documents/old.album")});
}

TEST_F(FileDialog, EveryNameThatIsListedCanBeChosen) {
    const Texts names = {"12:30.jpg", "say \"hi\".jpg", "who?.jpg", "end.",
                         "aux.jpg",   "caf\xE9.jpg",    " blank "};
    for (const std::string& name : names)
        Make({"Documents/" + name});
    FD_FileDialogParams params = AlbumRequest(true);
    params.filter_index = 1;
    for (const std::string& name : names)
        EXPECT_EQ(Run(FD_FileDialog(params), [&] { host.DoubleClick(PlaceOf(name)); }),
                  Texts{Path("Documents/" + name)});
}

TEST_F(FileDialog, ClicksGatherPhotosInTheOrderOfTheList) {
    Make({"Pictures/a b.jpg", "Pictures/b.PNG", "Pictures/c.jpg", "Pictures/d/"});
    EXPECT_EQ(Run(FD_SelectPhotosDialog(photo_request),
                  [&] {
                      EXPECT_FALSE(IsWindowEnabled(Control(IDOK)));
                      Click("c.jpg");
                      EXPECT_TRUE(IsWindowEnabled(Control(IDOK)));
                      EXPECT_EQ(Name(), "c.jpg");
                      for (const char* label : {"d", "b.PNG", "a b.jpg", "b.PNG"})
                          Click(label);
                      EXPECT_EQ(Name(), "");
                      host.DoubleClick(PlaceOf("c.jpg"));
                  }),
              (Texts{Path("Pictures/a b.jpg"), Path("Pictures/c.jpg")}));
    program.preferences->SetBool("windows_image_selection", true);
    EXPECT_EQ(Run(FD_SelectPhotosDialog(photo_request),
                  [&] {
                      Click("c.jpg");
                      Click("b.PNG");
                      EXPECT_EQ(List().GetSelectedPaths(false), Texts{"b.PNG"});
                      EXPECT_EQ(MessageOf([&] { Type("\"c.jpg\" \"x.jpg\" \"y.jpg\"\n"); }),
                                Text(IDS_NO_SUCH_FILE, System("Pictures/x.jpg")));
                      Type("\"c.jpg\" \"a b.jpg\"\n");
                  }),
              (Texts{Path("Pictures/c.jpg"), Path("Pictures/a b.jpg")}));
}

TEST_F(FileDialog, ThePickerShowsNoNameThatIsNotChosen) {
    Make({"Pictures/a.jpg", "Pictures/b.jpg"});
    EXPECT_EQ(Run(FD_SelectPhotosDialog(photo_request),
                  [&] {
                      Click("a.jpg");
                      EXPECT_EQ(Name(), "a.jpg");
                      Click("a.jpg");
                      EXPECT_EQ(Name(), "");
                      Click("a.jpg");
                      GoTo("Documents");
                      EXPECT_EQ(Name(), "");
                      GoTo("Pictures");
                      Type("b.jpg");
                      Click("a.jpg");
                      Click("a.jpg");
                      EXPECT_EQ(Name(), "");

                      // A flick that is over before the program sees it drags nothing.
                      host.Drag(PlaceOf("a.jpg"), {5, 5});
                      Wait();
                      host.DoubleClick(PlaceOf("b.jpg"));
                  }),
              (Texts{Path("Pictures/a.jpg"), Path("Pictures/b.jpg")}));
}

TEST_F(FileDialog, TypedNamesAreCompleted) {
    Make({"Pictures/Summer/beach.jpg", "Pictures/Summer/boat.jpg", "Pictures/.Sunk/"});
    const Texts chosen = Run(FD_SelectPhotosDialog(photo_request), [&] {
        const auto press = [&](uint32_t key) {
            host.Key(key);
            Pump();
            return Name();
        };
        Type("~/pic");
        EXPECT_EQ(press(VK_TAB), "~/Pictures/");
        EXPECT_EQ(press(VK_TAB), "~/Pictures/Summer/");
        EXPECT_EQ(press(VK_DOWN), "~/Pictures/Summer/beach.jpg");
        EXPECT_EQ(press(VK_TAB), "~/Pictures/Summer/boat.jpg");
        press(VK_ESCAPE);
        EXPECT_TRUE(IsOpen());
        press(VK_TAB);
        EXPECT_EQ(GetFocus(), Control(IDC_FILES_TYPE));
        Type("../Pictures/Summer/b");
        const Rect field = GetWindowRect(Control(IDC_FILES_NAME));
        host.Click({field.left + 20, field.bottom + 30});
        press(VK_RETURN);
    });
    EXPECT_EQ(chosen, Texts{Path("Pictures/Summer/boat.jpg")});
}

// ---- The photo picker

TEST_F(FileDialog, ThePickerRemembersItsFolderOnlyAfterAChoice) {
    Make({"Trips/a.jpg"});
    const std::string directory = GetCurrentDirectory();
    program.preferences->SetInt("fetch_view_style", 7);
    Run(FD_SelectPhotosDialog(photo_request), [&] {
        EXPECT_EQ(GetWindowText(*shown), Text(IDS_PICK_PHOTOS));
        EXPECT_EQ(shown->GetCurrentFolder(), Path("Pictures"));
        EXPECT_EQ(List().GetViewStyle(), ID_FILES_SMALL);
        EXPECT_TRUE(shown->SelectPath(Path("Trips/a.jpg")));
        Command(IDOK);
    });
    Run(FD_SelectPhotosDialog(photo_request), [&] {
        GoTo("Documents");
        Command(ID_FILES_DETAILS);
    });
    EXPECT_EQ(GetCurrentDirectory(), directory);
    FD_GetPlacements().clear(); // As in the next run of the program.
    Run(FD_SelectPhotosDialog(photo_request), [&] {
        EXPECT_EQ(shown->GetCurrentFolder(), Path("Trips"));
        EXPECT_EQ(List().GetViewStyle(), ID_FILES_DETAILS);
    });

    std::string missing = Path("Gone/a.jpg");
    host.Then([&] {
        EXPECT_EQ(GetWindowText(GetActiveWindow()), Text(IDS_PICK_MISSING_PHOTO));
        host.Key(VK_RETURN);
    });
    EXPECT_TRUE(FD_ChooseMissingPhoto(missing));
    EXPECT_EQ(missing, Path("Trips/a.jpg"));
    EXPECT_EQ(GetRecentDocuments(), Texts());

    std::filesystem::remove_all(System("Trips"));
    Run(FD_SelectPhotosDialog(photo_request),
        [&] { EXPECT_EQ(shown->GetCurrentFolder(), Path("Pictures")); });
}

} // namespace
