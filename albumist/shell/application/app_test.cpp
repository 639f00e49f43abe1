// The program's start, its end, and what it does about errors.
#include <filesystem>
#include <fstream>
#include <set>
#include <sys/stat.h>

#include "albumist/document/album_shell.h"
#include "albumist/document/kept_copy.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/application.h"
#include "albumist/language/commands.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/application/language.h"
#include "albumist/shell/testing/program_fixture.h"
#include "albumist/views/main_view.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/registry.h"
#include "platform/base/temporary.h"
#include "platform/shell/uri.h"
#include "platform/testing/await.h"
#include "platform/testing/every_moment.h"
#include "platform/testing/silent_disk.h"
#include "platform/windows/system.h"

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class Application : public ProgramTest {
protected:
    std::string SaveAlbumWithOnePhoto() {
        const std::string path = folders.home() + "summer.album";
        Start({SamplePhoto(0)});
        EXPECT_TRUE(document().DoSave(path));
        End();
        return path;
    }
    // In the person's folder, by name.
    std::vector<std::string> Albums() {
        std::error_code error;
        std::vector<std::string> paths;
        for (const FolderEntry& entry : ListFolder(folders.home(), "*.album", error))
            paths.push_back(folders.home() + entry.name);
        return paths;
    }

    // For tests that write the list of artwork anew, which others may be reading.
    std::string OwnArtFolderSwitch() {
        std::error_code error;
        CreateDirectories(folders.home() + "art\\themes", error);
        return "-art:" + folders.home() + "art";
    }

    // Puts a script's function in the place of the program's, which stays as `real_NAME`.
    static void ReplaceScript(const std::string& name, const std::string& function) {
        ici::Interpreter& ici = Scripting();
        ici.define(ici.globals(), "real_" + name, ici.fetch(ici.default_scope(), name));
        script::call("parse",
                     "extern told; told = told == NULL ? array() : told; " + name + " = [func " +
                         function + "];",
                     ici.default_scope());
    }
};

TEST_F(Application, OpensTheFirstAlbumAndAddsAllOtherPaths) {
    const std::string album = SaveAlbumWithOnePhoto();
    Start({SystemPath(SamplePhoto(1)), SystemPath(album), "/no/other.ALBUM",
           FileUri(SamplePhoto(2))});
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg", "dawn.jpg", "dunes.jpg"));
    EXPECT_EQ(GetWindowText(frame()), "summer.album - Albumist");
    EXPECT_THAT(app().recent_files()->paths(), ElementsAre(album));
}

TEST_F(Application, ReadsItsOwnSwitchesByThreeLetters) {
    Start();
    APP_CommandLine line;
    line.Parse({"/cache", "/ART" + folders.home(), "-Register", "near.jpg"});
    EXPECT_TRUE(line.IsArtCacheMode());
    EXPECT_TRUE(line.IsRegisterMode());
    EXPECT_EQ(SystemPath(line.GetArtFolder()), SystemPath(GetFullPathName(folders.home())));
    EXPECT_THAT(line.CopyPhotoPaths(), ElementsAre(GetFullPathName("near.jpg")));
}

TEST_F(Application, SaysWhyItCannotStart) {
    const std::pair<std::string, std::string> cases[] = {
        {"/art:/no/art", "Can't access /no/art: It is no longer there."},
        {"/art", "Can't access : "},
        {"-art:" + SamplePhoto(0), "alps.jpg is not a directory"},
        {"/no/such.album", "Could not open “/no/such.album”"},
    };
    for (const auto& [argument, text] : cases) {
        host.message_box_answers = {IDOK};
        EXPECT_FALSE(running.emplace().Start({argument}));
        EXPECT_THAT(Messages().back(), HasSubstr(text));
    }
}

TEST_F(Application, StartsWithoutArtworkAndTellsOfAPhotoThatIsNone) {
    host.message_box_answers = {IDOK, IDOK};
    Start({"-art:" + folders.home(), "/no/such.jpg", SamplePhoto(0)});
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("themes"), HasSubstr("“such.jpg”")));
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
}

TEST_F(Application, ASilentDriveOfItsArtworkIsNotCalledMissing) {
    const std::string own_art = OwnArtFolderSwitch();
    const SilentDisk disk(SystemPath(folders.home() + "art\\themes"));
    host.message_box_answers = {IDOK};
    // No dialog comes before the window: a disk that is known to be silent is not asked again.
    host.Then([] { EXPECT_TRUE(GetMainFrame()); });
    Start({own_art});
    host.RunUntilIdle();
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("does not answer")));
}

TEST_F(Application, FallsBackFromCountryToLanguageToEnglish) {
    std::error_code error;
    const auto install = [&](const std::string& name) {
        CopyFile(FindModule("Albumist_9.dll"), folders.home() + name, false, error);
    };
    EXPECT_EQ(LoadLanguageModule(0x40C, folders.home()), std::nullopt);
    install("Albumist_9.res");
    EXPECT_EQ(LoadLanguageModule(0x40C, folders.home()), 9);
    install("Albumist_C.res");
    EXPECT_EQ(LoadLanguageModule(0x40C, folders.home()), 0xC);
    install("Albumist_40C.res");
    EXPECT_EQ(LoadLanguageModule(0x40C, folders.home()), 0x40C);

    for (const auto& [text, language] : {std::pair<std::string, LanguageId>("40C", 0x40C),
                                         {"0", GetUserDefaultUILanguage()},
                                         {"xyz", GetUserDefaultUILanguage()}}) {
        UserRegistry().Write("HKEY_CURRENT_USER\\Software\\ORVANE\\Albumist", "PreferredLanguage",
                             text, error);
        EXPECT_EQ(PreferredLanguage(), language);
    }
    EXPECT_EQ(KeyOfLanguage(0x40C), "french");
    EXPECT_EQ(KeyOfLanguage(0x804), "schinese");
    EXPECT_EQ(KeyOfLanguage(0x404), "");
}

TEST_F(Application, AsksBeforeWorkIsLost) {
    Start({SamplePhoto(0)});
    host.message_box_answers = {IDCANCEL, IDCANCEL};
    Command(ID_FILE_NEW);
    Command(ID_APP_EXIT);
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));

    host.message_box_answers = {IDNO};
    Command(ID_FILE_NEW);
    EXPECT_THAT(PhotoNames(), IsEmpty());
    Command(ID_APP_EXIT);
    EXPECT_EQ(GetMainFrame(), nullptr);
}

TEST_F(Application, AsksForPatienceWhenADiskFallsSilentInASave) {
    const std::string album = SaveAlbumWithOnePhoto();
    Start({album});
    AddPhotos(1);
    // Without the patience of this thread, which asks no disk that still owes an answer.
    const auto bytes = [file = SystemPath(album)] {
        std::ifstream stream(file);
        return std::string(std::istreambuf_iterator<char>(stream), {});
    };
    const std::string old = bytes();
    const auto save_to_silent_disk =
        [&](SilentDisk::Call call, const std::function<void(std::optional<SilentDisk>&)>& then) {
            std::optional<SilentDisk> disk(call);
            host.Then([&] {
                EXPECT_FALSE(IsWindowEnabled(frame()));
                EXPECT_THAT(GetDlgItemText(GetActiveWindow(), IDC_PROGRESS_TITLE),
                            HasSubstr("“summer.album”"));
                then(disk);
            });
            Command(ID_FILE_SAVE);
            EXPECT_TRUE(IsWindowEnabled(frame()));
            EXPECT_EQ(host.WaitingSteps(), 0u);
        };

    save_to_silent_disk(SilentDisk::Call::flush, [&](auto&) { host.Key(VK_ESCAPE); });
    EXPECT_TRUE(document().IsModified());
    EXPECT_EQ(bytes(), old);

    // Nobody else has changed what is written after all.
    save_to_silent_disk(SilentDisk::Call::replace, [&](auto&) { host.Key(VK_ESCAPE); });
    Await(host, [&] { return bytes() != old; });
    AddPhotos(1);

    const std::string before = bytes();
    save_to_silent_disk(SilentDisk::Call::flush, [](auto& disk) { disk.reset(); }); // Only slow.
    EXPECT_FALSE(document().IsModified());
    EXPECT_NE(bytes(), before);
}

// Each of them could last for ever, before any dialog.
TEST_F(Application, OpensAndSavesWithoutAQuestionOfItsOwnToTheDisk) {
    const std::string folder = folders.home() + "server";
    std::error_code error;
    CreateDirectory(folder, error);
    Start({SamplePhoto(0)});
    ASSERT_TRUE(document().DoSave(folder + "\\summer.album"));
    End();

    Start();
    SetDiskPatience(DiskPatience(0)); // So that this thread asks by itself.
    const DiskWatch disk(SystemPath(folder));
    EXPECT_TRUE(app().Open(folder + "\\summer.album"));
    AddPhotos(1);
    Command(ID_FILE_SAVE);
    EXPECT_FALSE(document().IsModified());
    std::set<std::string> calls;
    for (const DiskCall& call : disk.own_calls())
        calls.insert(call.name + " " + call.path);
    EXPECT_THAT(calls, IsEmpty());
}

TEST_F(Application, KeepsACopyUntilSomebodyHasDecided) {
    Start();
    for (const uint32_t deciding : {ID_FILE_NEW, ID_APP_EXIT}) {
        AddPhotos(1);
        std::optional<bool> may_end;
        host_event::AskToEnd([&](bool answer) { may_end = answer; });
        Settle();
        EXPECT_EQ(may_end, false);
        EXPECT_EQ(Albums().size(), 1u);
        host.message_box_answers = {IDNO};
        Command(deciding);
        EXPECT_EQ(Albums().size(), 0u);
    }

    Start({SamplePhoto(0)});
    host_event::DisplayLost(); // Now nobody is asked.
    Settle();
    End();
    EXPECT_EQ(Albums().size(), 1u);
    host.message_box_answers = {IDYES, IDCANCEL}; // The photos of this start come first.
    Start({SamplePhoto(1)});
    EXPECT_THAT(PhotoNames(), ElementsAre("dawn.jpg"));
    End();
    host.message_box_answers = {IDYES};
    Start();
    EXPECT_THAT(Messages().back(), HasSubstr("(unsaved changes)"));
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
    End();
    Start(); // It is offered once.
}

// Also when the question is one that only a button answers.
TEST_F(Application, EndsWithItsDisplayWhateverItAsksBefore) {
    for (const bool can_save : {false, true}) {
        Start({SamplePhoto(0)});
        if (!can_save)
            ReplaceScript("ALB_can_save", "(album) { return 0; }");
        host.Then([] { host_event::DisplayLost(); });
        Command(ID_APP_EXIT);
        EXPECT_EQ(GetMainFrame(), nullptr);
        End();
    }
    EXPECT_THAT(Albums(), SizeIs(1));
}

TEST_F(Application, KeepsItsSettingsWhenTheSessionEndsWithoutAnAnswer) {
    Start();
    APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    preferences.SetPhotoEditorPath("chosen");
    host_event::EndUnanswered([] {});
    Settle();
    preferences.Load();
    EXPECT_EQ(preferences.GetPhotoEditorPath(), "chosen");
}

// They have a home in common, and end at the same moment.
TEST_F(Application, ProgramsOfTwoDisplaysKeepACopyEach) {
    const std::string other = SystemPath(folders.home() + "Untitled (unsaved changes).album");
    const auto be_quicker = [&](const DiskCall& call) {
        if (call.path == other && (call.name == "open" || call.name == "rename"))
            mknod(other.c_str(), S_IFREG | 0600, 0);
    };
    Start({SamplePhoto(0)});
    {
        const DiskWatch disk(SystemPath(folders.home()), be_quicker);
        host_event::DisplayLost();
        Settle();
    }
    End();
    EXPECT_THAT(Albums(), SizeIs(2));
    EXPECT_EQ(std::filesystem::file_size(other), 0u);

    host.Then([] { host_event::DisplayLost(); }); // Nobody answers the question.
    Start();
    End();
    host.message_box_answers = {IDYES};
    Start();
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
    // Each notes its copy, and leaves that of a program which still runs to this.
    APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    std::optional<OwnEnding> note(std::in_place);
    std::error_code error;
    ASSERT_TRUE(WriteFile(ProgramPath(other), "an album", error));
    preferences.NoteKeptCopy(note->text(), ProgramPath(other));
    End();
    Start();
    End();
    note.reset();
    host.message_box_answers = {IDNO};
    Start();
    EXPECT_THAT(Messages().back(), HasSubstr(other));
    End();
    Start(); // It is offered once.
}

TEST_F(Application, KilledAtAnyMomentItLeavesNoCopyThatIsNotOffered) {
#ifdef ALBUMIST_THREAD_SANITIZER
    GTEST_SKIP() << "The thread sanitizer ends copies of a process that start a thread.";
#endif
    Start({SamplePhoto(0)});
    const auto keep = [&] {
        SetDiskPatience(DiskPatience(0));
        AB_KeptCopy().Write(document());
    };
    std::set<size_t> seen;
    AtEveryMomentOf(keep, [&] {
        const std::vector<std::string> albums = Albums();
        seen.insert(albums.size());
        std::vector<std::string> noted;
        for (const auto& [note, path] : GetAlbumShell().GetPreferences().GetKeptCopies())
            noted.push_back(path);
        EXPECT_THAT(noted, testing::IsSupersetOf(albums));
    });
    EXPECT_THAT(seen, ElementsAre(0, 1));
}

TEST_F(Application, ACopyIsOfferedByOneProgramOnly) {
    const std::string copy = SamplePhoto(0);
    Start();
    const APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    preferences.NoteKeptCopy(OwnEnding().text(), copy);
    int asked = 0, opened = 0;
    const OpenCopy open = [&](const std::string&) {
        opened++;
        EXPECT_THAT(preferences.GetKeptCopies(), SizeIs(1)); // The program may be killed now.
        return true;
    };
    const IsCopyWanted ask = [&](const std::string&) {
        asked++;
        OfferKeptCopies(ask, open); // As another program does meanwhile.
        return true;
    };
    OfferKeptCopies(ask, open);
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(opened, 1);
    EXPECT_THAT(preferences.GetKeptCopies(), SizeIs(0));

    // Its program was killed before it had written anything.
    std::error_code error;
    const std::string empty = GetTempFileName("ab", error);
    preferences.NoteKeptCopy(OwnEnding().text(), empty);
    OfferKeptCopies(ask, open);
    EXPECT_EQ(asked, 1);
    EXPECT_FALSE(PathFileExists(empty));
    EXPECT_THAT(preferences.GetKeptCopies(), SizeIs(0));

    // One that an earlier version has noted may belong to any program that runs.
    GetAlbumShell().GetPreferences().SetString("kept_copy", copy);
    End();
    {
        const NamedMutex first("Albumist_V2_Instance-1"), second("Albumist_V2_Instance-2");
        Start();
        End();
    }
    host.message_box_answers = {IDNO};
    Start();
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("alps.jpg")));
    End();
    Start(); // It is offered once.
}

TEST_F(Application, ACopyThatNobodyWantsGoesAlsoFromASlowDisk) {
    Start();
    AddPhotos(1);
    host_event::AskToEnd([](bool) {});
    Settle();
    std::optional<SilentDisk> disk(SystemPath(Albums().at(0)));
    host.message_box_answers = {IDNO};
    host.Then([&] {
        disk.reset();
        host_event::AskToEnd([](bool) {}); // Somebody is impatient.
        host.RunUntilIdle();
    });
    Command(ID_APP_EXIT);
    EXPECT_THAT(Albums(), IsEmpty());
}

TEST_F(Application, AnAlbumMayTakeThePlaceOfItsCopy) {
    Start();
    const auto new_copy = [&] {
        const std::vector<std::string> before = Albums();
        AddPhotos(1);
        host_event::AskToEnd([](bool) {});
        Settle();
        std::vector<std::string> added;
        std::ranges::set_difference(Albums(), before, std::back_inserter(added));
        return added.at(0);
    };
    const std::string worked_on = new_copy(); // By another program.
    std::ofstream(SystemPath(worked_on), std::ios::app) << "\n";
    const std::string saved = new_copy();
    EXPECT_TRUE(PathFileExists(worked_on));
    EXPECT_TRUE(document().DoSave(saved));
    EXPECT_TRUE(PathFileExists(saved));
    const std::string opened = new_copy();
    EXPECT_TRUE(app().Open(opened));
    EXPECT_TRUE(PathFileExists(opened));
}

TEST_F(Application, KeepsItsAlbumWhenAnotherCannotBeOpened) {
    const std::string album = SaveAlbumWithOnePhoto();
    Start({album});
    host.message_box_answers = {IDOK};
    EXPECT_EQ(app().OpenDocumentFile(SamplePhoto(1)), nullptr);
    Settle();
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
    EXPECT_EQ(document().path_name(), album);
}

// The window goes on behind the message. The person may log out, which leaves no copy of an album
// that is only being opened, or switch its own printer on.
TEST_F(Application, OpensAnAlbumThatFitsNoPrinterWhichIsThere) {
    const std::string own = "default = yes\nresolutions = 300\npaper = 20 130 180 Small";
    const auto page_width = [&] { return document().settings()->GetPageSize().width; };
    printers.Describe("Lab 10", own);
    const std::string album = SaveAlbumWithOnePhoto();
    printers.Remove("Lab 10");
    Start();
    host.message_box_answers = {IDOK};
    EXPECT_TRUE(app().Open(album));
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("fit together")));
    EXPECT_NE(page_width(), 130);

    Command(ID_FILE_NEW);
    AddPhotos(1);
    host.message_box_answers = {IDNO};
    host.Then([] { host_event::AskToEnd([](bool may_end) { EXPECT_TRUE(may_end); }); });
    host.Then([&] {
        EXPECT_THAT(Albums(), ElementsAre(album));
        printers.Describe("Lab 10", own);
        NotifySettingChange("devices");
    });
    host.Then([&] { host.Key(VK_RETURN); });
    EXPECT_TRUE(app().OpenDocumentFile(album));
    EXPECT_EQ(page_width(), 130);
    EXPECT_FALSE(IsEnabled(ID_EDIT_UNDO));
}

TEST_F(Application, OpensItsOwnAlbumAnewOnlyWhenSomebodyElseHasSavedIt) {
    const std::string album = SaveAlbumWithOnePhoto();
    const std::string theirs = folders.home() + "theirs.album";
    Start({album});
    AddPhotos(1);
    EXPECT_TRUE(document().DoSave(theirs, false));
    document().Undo();
    document().SetModifiedFlag(true);
    app().OpenDocumentFile(album);
    EXPECT_TRUE(document().IsModified());
    EXPECT_THAT(PhotoNames(), SizeIs(1));

    std::filesystem::rename(SystemPath(theirs), SystemPath(album));
    host.message_box_answers = {IDNO};
    app().OpenDocumentFile(album);
    Settle();
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("Save the changes")));
    EXPECT_THAT(PhotoNames(), SizeIs(2));
}

TEST_F(Application, RemembersItsWindowButNotFromAStartThatShowedNone) {
    const Rect place = {30, 40, 930, 740};
    Start();
    MoveWindow(frame(), place);
    Command(ID_VIEW_THREE_COLUMNS);
    End();
    EXPECT_FALSE(running.emplace().Start({"-cache", OwnArtFolderSwitch()}));
    Start();
    EXPECT_EQ(GetWindowRect(frame()), place);
    EXPECT_EQ(dynamic_cast<AB_MainView&>(view()).GetNumColumns(), 3);
}

TEST_F(Application, RecoversFromAnErrorInACommand) {
    Start({OwnArtFolderSwitch(), SamplePhoto(0)});
    ReplaceScript("ALB_undo", "(album, key) { push(told, key); real_ALB_undo(album, key); }");
    ReplaceScript("ALB_invalidate_all_igobs",
                  "(album) { ALB_page_remove(album.pages[1]); fail(\"broken\"); }");
    const Point middle = {500, 250};
    const uint32_t before = host.Pixel(frame(), middle);

    host.message_box_answers = {IDOK};
    Command(ID_RELOAD_ARTWORK);
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("broken")));
    const ici::Value told = Scripting().fetch(Scripting().default_scope(), "told");
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told.at(0).text(), "exception");
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
    EXPECT_TRUE(IsWindowEnabled(frame()));
    EXPECT_EQ(host.Pixel(frame(), middle), before);

    const Point in_page_row = {780, 500};
    const uint32_t tray = host.Pixel(frame(), in_page_row);
    Command(ID_VIEW_PAGE_ROW);
    EXPECT_NE(host.Pixel(frame(), in_page_row), tray) << "The window draws no more.";
}

TEST_F(Application, SaysSoAndEndsWith1WhenItCannotRecover) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto fail_twice = [&] {
        Start({SamplePhoto(0)});
        ReplaceScript("ALB_undo", "(album, key) { fail(\"broken\"); }");
        host.message_box_answers = {IDOK};
        host.Then([&] {
            std::fputs(Messages().back().c_str(), stderr);
            // The fixture will have no chance to.
            std::filesystem::remove_all(std::filesystem::path(folders.system_home()).parent_path());
            host.Key(VK_RETURN);
        });
        Command(ID_EDIT_UNDO);
    };
    EXPECT_EXIT(fail_twice(), testing::ExitedWithCode(1), "could not put the album back in order");
}

TEST_F(Application, IsUsableAgainWhenTheArtFolderCouldNotBeRead) {
    Start();
    ReplaceScript("ART_ensure_art_cache_available",
                  "(force) { APP_update_cache_pb(50); fail(\"broken\"); }");
    const size_t windows = EnumWindows().size();
    host.message_box_answers = {IDOK};
    Command(ID_UPDATE_ART_CACHE);
    EXPECT_TRUE(IsWindowEnabled(frame()));
    EXPECT_EQ(EnumWindows().size(), windows);
    EXPECT_EQ(app().GetCacheUpdateDialog(), nullptr);
}

TEST_F(Application, TellsAnErrorOfIdleTimeOnceAndGoesOn) {
    Start();
    ReplaceScript("ALB_on_idle", "(album) { ALB_on_idle = real_ALB_on_idle; fail(\"broken\"); }");
    host.message_box_answers = {IDOK};
    Settle();
    AddPhotos(1);
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("broken")));
    EXPECT_THAT(PhotoNames(), ElementsAre("alps.jpg"));
}

} // namespace
