// The real package, made from a program folder of a few small files, and once from the true one.
#include <filesystem>
#include <fstream>
#include <thread>

#include "install/setup/launcher.h"
#include "platform/base/lock.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/registry.h"
#include "platform/controls/controls.h"
#include "platform/installer/session.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/source_path.h"
#include "platform/testing/window_test.h"

using namespace platform;
namespace fs = std::filesystem;

namespace {

using Files = std::map<std::string, std::string>;

void Put(const fs::path& file, const std::string& contents) {
    fs::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << contents;
}

std::string Contents(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator(stream), {}};
}

Files AllIn(const fs::path& folder) {
    Files files;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        files[entry.path().lexically_relative(folder)] =
            entry.is_directory() ? "" : Contents(entry);
    return files;
}

int ExitCodeOf(std::vector<std::string> command) {
    std::error_code error;
    const Process process = Process::Start(std::move(command), error);
    return process ? process.WaitWithin(std::chrono::minutes(5)).value_or(-1) : -1;
}

class Installation : public WindowTest {
protected:
    Installation() {
        Put(build / "bin/Albumist",
            "#!/bin/sh\necho \"$1\" > '" + (work / "started").string() + "'\n");
        fs::permissions(build / "bin/Albumist", fs::perms::owner_exec, fs::perm_options::add);
        Put(build / "bin/albumist.svg", "icon");
        Put(build / "art/Frames/Old oak.frm", "oak");
        Put(build / "art/Themes/Sea.thm", "sea");
        for (const char* name :
             {"setup", "msihooks.so", "msihooks.res", "libplatform_installer.so"})
            fs::copy(SystemPath(GetProgramFolder() + name), build / "bin" / name);
        MakeMedium();
    }

    void MakeMedium() {
        ASSERT_EQ(ExitCodeOf({SourcePath("install/package/make_package"), build, medium}), 0);
    }
    void ChangePackage(const std::string& sql) {
        ASSERT_EQ(ExitCodeOf({"msibuild", medium / "ab.msi", "-q", sql}), 0);
    }

    unsigned StartSetup(const std::vector<std::string>& arguments, bool with_dialogs) {
        return RunSetup(ProgramPath(medium.string()), ReadSetupOptions(arguments), with_dialogs);
    }
    unsigned InstallQuietly() { return StartSetup({"--quiet"}, false); }

    // The desktop's tools go on by themselves; these are the last files that they write.
    void WaitForTheDesktop() {
        for (const char* file : {"mime/version", "applications/mimeinfo.cache"})
            for (int i = 0; i < 6000 && !fs::exists(home / ".local/share" / file); ++i)
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }

    static WindowHandle Control(const std::string& text) {
        for (const WindowHandle dialog : EnumWindows())
            for (const WindowHandle child : GetChildren(dialog))
                if (IsWindowVisible(child) && GetWindowText(child) == text)
                    return child;
        return 0;
    }
    // The button may be in a dialog that follows the work on another thread.
    void ThenPress(const std::string& text, int tries = 6000) {
        host.Then([=, this] {
            ASSERT_GT(tries, 0) << text;
            if (const WindowHandle button = Control(text))
                return void(SendMessage(button, BM_CLICK));
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            ThenPress(text, tries - 1);
        });
    }

    const fs::path home = folders.system_home();
    const fs::path work = fs::temp_directory_path();
    const fs::path build = work / "build", medium = work / "medium";
    const fs::path root = home / ".local/opt/albumist";
};

TEST_F(Installation, InstallsUpgradesAndLeavesOnlyWhatIsThePersonsOwn) {
    EXPECT_EQ(ExitCodeOf({"msiinfo", "tables", medium / "ab.msi"}), 0);
    ASSERT_EQ(InstallQuietly(), ERROR_SUCCESS);
    WaitForTheDesktop();
    EXPECT_EQ(Contents(root / "art/Frames/Old oak.frm"), "oak");
    EXPECT_EQ(Contents(root / "license.rtf"), Contents(medium / "LICENSE.RTF"));
    EXPECT_FALSE(fs::exists(root / "bin/setup"));
    for (const char* entry : {"albumist.desktop", "albumist-album.desktop"}) {
        const fs::path file = home / ".local/share/applications" / entry;
        EXPECT_EQ(ExitCodeOf({"desktop-file-validate", file}), 0);
        EXPECT_THAT(Contents(file), testing::HasSubstr((root / "bin/Albumist").string()));
    }
    EXPECT_THAT(Contents(home / ".local/share/mime/globs2"), testing::HasSubstr("*.album"));

    Put(root / "art/Frames/Mine.frm", "mine");
    Put(root / "art/Themes/Outdated.thm", "");
    Put(home / "letter.txt", "dear");
    Put(medium / "art_upgraded.txt",
        "Themes\\Outdated.thm ..\\..\\..\\..\\letter.txt " + std::string(2000, 'x'));
    fs::remove(build / "art/Frames/Old oak.frm");
    Put(build / "art/Themes/Sea.thm", "new sea");
    MakeMedium();
    ASSERT_EQ(InstallQuietly(), ERROR_SUCCESS);
    EXPECT_EQ(AllIn(root / "art"), (Files{{"Frames", ""},
                                          {"Frames/Mine.frm", "mine"},
                                          {"Themes", ""},
                                          {"Themes/Sea.thm", "new sea"}}));

    std::error_code error; // What a parent setup was told is for it to clear.
    UserRegistry().RemoveTree("HKEY_LOCAL_MACHINE\\Software\\Halvex", error);
    ThenPress("Remove");
    ThenPress("Close");
    ASSERT_EQ(StartSetup({}, true), ERROR_SUCCESS);
    EXPECT_EQ(Contents(work / "started"), "/unregister\n");

    fs::remove_all(home / ".cache"); // Of the font library, if the computer has none for all.
    EXPECT_EQ(AllIn(home), (Files{{".config", ""},
                                  {".local", ""},
                                  {".local/opt", ""},
                                  {".local/opt/albumist", ""},
                                  {".local/opt/albumist/art", ""},
                                  {".local/opt/albumist/art/Frames", ""},
                                  {".local/opt/albumist/art/Frames/Mine.frm", "mine"},
                                  {"letter.txt", "dear"}}));
}

TEST_F(Installation, TheInstalledProgramOpensAThemedAlbumAndPrintsIt) {
    const fs::path true_build = SystemPath(GetProgramFolder() + "..");
    ASSERT_EQ(ExitCodeOf({SourcePath("install/package/make_package"), true_build, medium}), 0);
    ASSERT_EQ(InstallQuietly(), ERROR_SUCCESS);
    WaitForTheDesktop();
    Put(work / "print.ici", R"(
        add_photos(interval(argv, 1));
        ART_themes_set_current_theme(album, "Seaside", 1, 1, 1);
        ALB_checkpoint(album);
        if (!save_album("Summer.album") || !open_album("Summer.album"))
            fail("The album did not come back.");
        settle();
        if (ART_themes_get_current_theme_name(album) != "Seaside")
            fail("The theme is missing.");
        if (!print_album("PDF file") || nels(messages()))
            fail("The album was not printed.");)");
    EXPECT_EQ(ExitCodeOf({"env", "-u", "DISPLAY", "-u", "WAYLAND_DISPLAY", "-C", work,
                          root / "bin/album_script", "print.ici",
                          SourcePath("data/samples/photos/alps.jpg")}),
              0);
    EXPECT_EQ(ExitCodeOf({"pdfimages", "-list", home / "Summer.pdf"}), 0);
}

TEST_F(Installation, AnUpgradeIntoAnotherFolderTakesOwnArtworkAlong) {
    ASSERT_EQ(InstallQuietly(), ERROR_SUCCESS);
    WaitForTheDesktop();
    Put(root / "art/Frames/Mine.frm", "mine");
    ASSERT_EQ(StartSetup({"--quiet", home / "moved"}, false), ERROR_SUCCESS);
    EXPECT_EQ(Contents(home / "moved/art/Frames/Mine.frm"), "mine");
    EXPECT_EQ(Contents(home / "moved/art/Themes/Sea.thm"), "sea");
    EXPECT_EQ(AllIn(root),
              (Files{{"art", ""}, {"art/Frames", ""}, {"art/Frames/Mine.frm", "mine"}}));
    fs::remove_all(root);

    // And on, from a folder in which nothing is the person's own.
    fs::remove(home / "moved/art/Frames/Mine.frm");
    ASSERT_EQ(StartSetup({"--quiet", home / "again"}, false), ERROR_SUCCESS);
    EXPECT_FALSE(fs::exists(home / "moved"));
}

TEST_F(Installation, TheDialogTakesTheFolderThatWasGiven) {
    const std::string folder = home / "my tools";
    const auto start = [&](const std::string& given, const char* button) {
        host.Then([&] {
            EXPECT_TRUE(Control(folder));
            EXPECT_TRUE(IsWindowEnabled(Control("Install")));
        });
        ThenPress(button);
        return StartSetup({"--quiet", given}, true);
    };
    EXPECT_EQ(start(folder, "Cancel"), ERROR_INSTALL_USEREXIT);
    ASSERT_EQ(start(folder + "/", "Install"), ERROR_SUCCESS);
    WaitForTheDesktop();
    EXPECT_TRUE(fs::exists(folder + "/bin/Albumist"));
}

TEST_F(Installation, RefusesToReplaceAPersonsFiles) {
    const fs::path folder = home / "tools";
    const std::pair<const char*, const char*> cases[] = {
        {"installed.txt", "file list of mine\nand more\n"},
        {"installed.txt", "file letter.txt\n"},
        {"License.rtf", "mine"},
        {"bin/Albumist", "mine"},
        {"art/Themes/Sea.thm", "mine"},
    };
    for (const auto& [name, contents] : cases) {
        Put(folder / name, contents);
        Put(folder / "letter.txt", "dear");
        const Files before = AllIn(folder);
        testing::internal::CaptureStderr();
        EXPECT_EQ(StartSetup({"--quiet", folder}, false), ERROR_INSTALL_FAILURE);
        EXPECT_THAT(testing::internal::GetCapturedStderr(),
                    testing::ContainsRegex("already a file .*" + fs::path(name).stem().string()));
        EXPECT_EQ(AllIn(folder), before) << name;
        EXPECT_FALSE(fs::exists(home / ".local"));
        fs::remove_all(folder);
    }
}

TEST_F(Installation, InstallsAgainWhereTheSettingsNoLongerNameIt) {
    ASSERT_EQ(InstallQuietly(), ERROR_SUCCESS);
    WaitForTheDesktop();
    const Files installed = AllIn(root);
    std::error_code error;
    UserRegistry().RemoveTree("HKEY_LOCAL_MACHINE\\Software\\Installer", error);
    fs::remove(root / "art/Frames/Old oak.frm");
    // What a setup leaves that was killed.
    const std::string of_dead_process = ".albumist-999999999";
    Put(root / (".setup" + of_dead_process) / "f1", "unpacked");
    fs::rename(root / "license.rtf", root / ("license.rtf" + of_dead_process));
    fs::rename(root / "bin/albumist.svg", root / ("bin/albumist.svg" + of_dead_process));
    ASSERT_EQ(InstallQuietly(), ERROR_SUCCESS);
    EXPECT_EQ(AllIn(root), installed);

    fs::remove_all(root);
    EXPECT_EQ(InstallQuietly(), ERROR_SUCCESS);
}

TEST_F(Installation, ASecondSetupKnowsWhatTheFirstHasDoneMeanwhile) {
    ASSERT_EQ(InstallQuietly(), ERROR_SUCCESS);
    Put(build / "art/Themes/New.thm", "new");
    MakeMedium();
    host.Then([&] { EXPECT_EQ(InstallQuietly(), ERROR_SUCCESS); });
    for (const char* button : {"Install again", "Install", "Close"})
        ThenPress(button);
    EXPECT_EQ(StartSetup({}, true), ERROR_SUCCESS);
    WaitForTheDesktop();
    EXPECT_EQ(Contents(root / "art/Themes/New.thm"), "new");
}

TEST_F(Installation, ASetupThatWaitsForAnotherCanBeGivenUp) {
    NamedMutex other("setup");
    other.Lock();
    ThenPress("Install");
    for (const int key : {VK_TAB, VK_RETURN})
        host.Then([=, this] { host.Key(key); });
    EXPECT_EQ(StartSetup({}, true), ERROR_INSTALL_USEREXIT);
    EXPECT_EQ(AllIn(home), Files());
}

TEST_F(Installation, EnterPressedTwiceGivesNothingUp) {
    NamedMutex other("setup"); // Else it might be done between the two.
    other.Lock();
    for (int i = 0; i < 2; i++)
        host.Then([&] { host.Key(VK_RETURN); });
    host.Then([&] { other.Unlock(); });
    ThenPress("Close");
    ASSERT_EQ(StartSetup({}, true), ERROR_SUCCESS);
    WaitForTheDesktop();
}

TEST_F(Installation, AFoldersNameMayHoldWhatMeansSomethingElsewhere) {
    const fs::path folder = home / "12\" $HOME `x` 100% \\ --folder y";
    ASSERT_EQ(StartSetup({"--quiet", folder}, false), ERROR_SUCCESS);
    WaitForTheDesktop();
    EXPECT_TRUE(fs::exists(folder / "bin/Albumist"));
    for (const char* entry : {"albumist.desktop", "albumist-album.desktop"}) {
        const fs::path file = home / ".local/share/applications" / entry;
        EXPECT_EQ(ExitCodeOf({"desktop-file-validate", file}), 0);
        ASSERT_EQ(ExitCodeOf({"gio", "launch", file, "/my album"}), 0);
        for (int i = 0; i < 6000 && Contents(work / "started").empty(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_EQ(Contents(work / "started"), "/my album\n");
        fs::remove(work / "started");
    }
}

TEST_F(Installation, ATransformChangesTheLanguage) {
    const installer::Session session(ProgramPath((medium / "ab.msi").string()),
                                     {{"TRANSFORMS", ":japanese"}}, false);
    EXPECT_EQ(session.Get("Install"), "インストール");
    EXPECT_EQ(session.Get("AB_LicenseLanguage"), "JA");
}

TEST_F(Installation, AsksForTheRegionAndKeepsItsLicence) {
    Put(medium / "LICENSE_EN_EUROPE.RTF", "{\\rtf1 For Europe}");
    Put(medium / "LICENSE_EN_ASIA.RTF", "{\\rtf1 For Asia}");
    {
        installer::Session session(ProgramPath((medium / "ab.msi").string()), {}, false);
        std::error_code error;
        const auto hooks = Module::Load(ProgramPath((medium / "msihooks.dll").string()), error);
        const auto load =
            reinterpret_cast<unsigned (*)(MSIHANDLE)>(hooks->Symbol("CA_LoadLicenses"));
        ASSERT_EQ(load(installer::SessionHandle(session)), ERROR_SUCCESS);
        EXPECT_EQ(session.database.Query("SELECT `Value`, `Order`, `Y` FROM `RadioButton`"),
                  (std::vector<installer::Row>{{"EUROPE", "1", "0"}, {"ASIA", "2", "20"}}));
    }
    host.Then([] { EXPECT_FALSE(IsWindowEnabled(Control("Install"))); });
    ThenPress("Cancel");
    EXPECT_EQ(StartSetup({}, true), ERROR_INSTALL_USEREXIT);
    EXPECT_EQ(AllIn(home), Files());

    ThenPress("Asia");
    host.Then([] { EXPECT_TRUE(Control("For Asia") && !Control("For Europe")); });
    ThenPress("Install");
    ASSERT_EQ(StartSetup({"Software\\Halvex\\My Suite"}, true), ERROR_SUCCESS);
    WaitForTheDesktop();
    EXPECT_EQ(Contents(root / "license.rtf"), "{\\rtf1 For Asia}");
    EXPECT_EQ(
        ReadRegistry("HKEY_LOCAL_MACHINE\\Software\\Halvex\\My Suite", "APPLICATION_COMPLETED"),
        RegistryValue(1u));
}

TEST_F(Installation, AFailureLeavesWhatWasThere) {
    ASSERT_EQ(InstallQuietly(), ERROR_SUCCESS);
    WaitForTheDesktop();
    const Files before = AllIn(home / ".local");
    Put(build / "art/Themes/Sea.thm", std::string(300000, 's'));
    MakeMedium();
    const std::string package = Contents(medium / "ab.msi");
    const auto expect_refusal = [&](const char* what) {
        EXPECT_NE(InstallQuietly(), ERROR_SUCCESS) << what;
        EXPECT_EQ(AllIn(home / ".local"), before) << what;
        Put(medium / "ab.msi", package);
    };

    Put(medium / "ab.msi", package.substr(0, package.size() / 2));
    expect_refusal("half a package");
    std::string spoilt = package;
    Put(medium / "ab.msi", spoilt.replace(package.find("MSCF"), 4, "none"));
    expect_refusal("no cabinet");
    ChangePackage("UPDATE File SET FileName = '../../../out' WHERE FileName = 'Sea.thm'");
    expect_refusal("a file outside");
    ChangePackage("UPDATE Directory SET DefaultDir = '..' WHERE DefaultDir = 'Themes'");
    expect_refusal("a folder outside");

    {
        const platform::FullDisk full(200000);
        expect_refusal("a full disk");
    }

    fs::remove(medium / "LICENSE.RTF");
    expect_refusal("no licence");
}

TEST_F(Installation, ActionsDoNothingWithoutTheirFolders) {
    Put(work / "Art/a.frm", "");
    Put(work / "Program/b", "");
    Put(work / "license.rtf", "");
    Put(medium / "art_upgraded.txt", "a.frm");
    installer::Session session(ProgramPath((medium / "ab.msi").string()), {}, false);
    std::error_code error;
    const auto hooks = Module::Load(ProgramPath((medium / "msihooks.dll").string()), error);
    const Files before = AllIn(work);
    const fs::path was_current = fs::current_path();
    fs::current_path(work);
    for (const char* action : {"CA_DeleteArtwork", "CA_DeleteListedFiles", "CA_UnInstall_1_0",
                               "CA_CopyArtworkFromOtherInstall", "CA_CopySelectedLicenseFile"}) {
        const auto run = reinterpret_cast<unsigned (*)(MSIHANDLE)>(hooks->Symbol(action));
        EXPECT_EQ(run(installer::SessionHandle(session)), ERROR_SUCCESS);
        EXPECT_TRUE(AllIn(work) == before) << action;
    }
    fs::current_path(was_current);
}

} // namespace
