// The program as processes of its own, on a real display with a window manager.
#include <csignal>
#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include "albumist/shell/application/supply_interfaces.h"
#include "albumist/shell/testing/session_manager.h"
#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/objects/class_table.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_display.h"
#include "platform/testing/private_folders.h"
#include "platform/testing/source_path.h"

using namespace platform;
using testing::HasSubstr;

namespace {

class RealProgram : public testing::Test {
protected:
    static bool ComesToFront(const std::string& title) {
        return Soon(
            [&] { return OutputOf("xdotool getactivewindow getwindowname 2>&1") == title + "\n"; });
    }
    // Presses keys in the main window once that has this title.
    static bool PressIn(const std::string& title, const std::string& keys) {
        const bool is_active = ComesToFront(title);
        OutputOf("xdotool " + keys);
        return is_active;
    }
    std::string AlbumText() const {
        std::error_code error;
        return ReadFile(ProgramPath(album), error).value_or("");
    }
    void SaveEmptyAlbum() const { SaveAlbum(""); }
    void SaveAlbum(const std::string& script) const {
        OutputOf("cd " + folders.system_home() + " && echo '" + script +
                 "save_album(\"summer.album\");' >s.ici && '" +
                 SystemPath(GetProgramFolder() + "album_script") + "' s.ici");
    }
    // Their names, beside the person's albums.
    std::vector<std::string> KeptCopies() const {
        std::vector<std::string> names;
        for (const auto& file : std::filesystem::directory_iterator(folders.system_home()))
            if (file.path().extension() == ".album")
                names.push_back(file.path().filename());
        return names;
    }
    static bool IsOffered(const Guid& class_id) {
        for (const RunningServer& server : FindRunningServers(class_id))
            RemoveAbandonedServer(server);
        return !FindRunningServers(class_id).empty();
    }

    PrivateFolders folders;
    TestPrinters printers;
    PrivateDisplay display{folders.system_home(), 1280, 800};
    const std::string program_path = SystemPath(GetProgramFolder() + "Albumist");
    const std::string program = "'" + program_path + "'"; // For the shell.
    const std::string album = folders.system_home() + "/summer.album";
    const std::string photo = "'" + SourcePath("data/samples/photos/dawn.jpg") + "'";
};

TEST_F(RealProgram, SaysSoWithoutADisplay) {
    const std::string output = OutputOf("DISPLAY= " + program + " 2>&1; echo $?");
    EXPECT_THAT(output, testing::MatchesRegex("[^\n]*display[^\n]*\n1\n"));
}

TEST_F(RealProgram, AStartThatFailsEndsWith1) {
    Companion failing(program + " " + album);
    ASSERT_TRUE(PressIn("Albumist", "key Return"));
    EXPECT_EQ(failing.WaitForExitCode(), 1);
}

TEST_F(RealProgram, ASecondStartHandsItsPathsToTheFirst) {
    SaveEmptyAlbum();
    Companion first(program);
    ASSERT_TRUE(Soon([] { return IsOffered(supply_photos_v2_class); }));
    Companion second("env -C '" + SourcePath("data/samples/photos") + "' " + program +
                     " dawn.jpg " + album);
    EXPECT_EQ(second.WaitForExitCode(), 0);

    ASSERT_TRUE(PressIn("summer.album - Albumist", "key ctrl+s"));
    ASSERT_TRUE(Soon([&] { return AlbumText().find("dawn.jpg") != std::string::npos; }));
    ASSERT_TRUE(PressIn("summer.album - Albumist", "key ctrl+q"));
    EXPECT_EQ(first.WaitForExitCode(), 0);

    std::error_code error;
    const std::string entry = ".local\\share\\applications\\albumist-album.desktop";
    EXPECT_THAT(ReadFile(folders.home() + entry, error),
                testing::Optional(HasSubstr(program_path)));
    EXPECT_EQ(Companion(program + " -unregister").WaitForExitCode(), 0);
    EXPECT_FALSE(PathFileExists(folders.home() + entry));
}

TEST_F(RealProgram, AStartThatPrintsDoesSoBesideTheRunningOne) {
    SaveAlbum("add_photos(array(\"C:" + SourcePath("data/samples/photos/fjord.jpg") + "\"));");
    Companion first(program);
    ASSERT_TRUE(PressIn("Untitled - Albumist", "key Escape"));
    const auto settings = [&] {
        return OutputOf("cat " + folders.system_home() + "/.config/albumist/*");
    };
    const std::string settings_before = settings();
    const std::string album_before = AlbumText();

    EXPECT_EQ(Companion(program + " -pt " + album + " Photo").WaitForExitCode(), 0);
    EXPECT_FALSE(printers.Printed().empty());
    EXPECT_THAT(printers.Printed(), testing::Each(HasSubstr("summer")));
    EXPECT_EQ(AlbumText(), album_before);
    EXPECT_EQ(settings(), settings_before);

    for (const std::string& arguments : {" -pt " + album + " Nowhere", std::string(" -p")}) {
        Companion failing(program + arguments);
        ASSERT_TRUE(PressIn("Albumist", "key Return")) << arguments;
        EXPECT_EQ(failing.WaitForExitCode(), 1) << arguments;
    }
    ASSERT_TRUE(PressIn("Untitled - Albumist", "key ctrl+q"));
    EXPECT_EQ(first.WaitForExitCode(), 0);
}

TEST_F(RealProgram, ASecondStartSaysWhatItWaitsFor) {
    Companion first(program);
    ASSERT_TRUE(PressIn("Untitled - Albumist", "key Escape"));
    kill(first.id(), SIGSTOP);
    Companion second(program);
    EXPECT_TRUE(
        Soon([] { return !OutputOf("xdotool search --onlyvisible --name '^Albumist$'").empty(); }));
    kill(first.id(), SIGCONT);
    EXPECT_EQ(second.WaitForExitCode(), 0);
}

TEST_F(RealProgram, AChangedAlbumKeepsTheSessionFromEnding) {
    SessionManager session;
    {
        const Companion unchanged(program);
        ASSERT_TRUE(PressIn("Untitled - Albumist", "key shift"));
        ASSERT_TRUE(Soon([&] { return session.clients() == 1; }));
        EXPECT_TRUE(session.LogOut());
    }
    ASSERT_TRUE(Soon([&] { return session.clients() == 0; }));
    Companion changed(program + " " + photo);
    ASSERT_TRUE(PressIn("Untitled - Albumist", "key shift"));
    ASSERT_TRUE(Soon([&] { return session.clients() == 1; }));
    EXPECT_FALSE(session.LogOut());
    ASSERT_TRUE(PressIn("Albumist", "key Tab space")); // Not to save it.
    EXPECT_EQ(changed.WaitForExitCode(), 0);
    EXPECT_THAT(KeptCopies(), testing::IsEmpty());
}

TEST_F(RealProgram, AStartWhileTheLastOneIsEndingGetsItsWindow) {
    Companion ending(program + " " + photo);
    ASSERT_TRUE(PressIn("Untitled - Albumist", "key shift"));
    kill(ending.id(), SIGTERM);
    ASSERT_TRUE(PressIn("Albumist", "key shift")); // The question whether to save.
    EXPECT_EQ(Companion(program).WaitForExitCode(), 0);
    ASSERT_TRUE(PressIn("Albumist", "key Tab space")); // Not to save it.
    EXPECT_EQ(ending.WaitForExitCode(), 0);
    ASSERT_TRUE(PressIn("Untitled - Albumist", "key ctrl+q"));
    EXPECT_TRUE(Soon([] { return !IsOffered(supply_photos_v2_class); }));
}

// A key would tell that somebody is there, even if it only arrives after the signal.
TEST_F(RealProgram, PhotosOutliveAQuestionThatNobodyAnswers) {
    Companion ending(program + " " + photo);
    ASSERT_TRUE(ComesToFront("Untitled - Albumist"));
    kill(ending.id(), SIGTERM);
    OutputOf("xdotool search --sync --onlyvisible --name '^Albumist$'"); // Whether to save.
    EXPECT_EQ(Companion(program + " " + photo).WaitForExitCode(), 0);
    EXPECT_EQ(ending.WaitForExitCode(), 128 + SIGTERM);

    ASSERT_TRUE(PressIn("Albumist", "key Tab space")); // Not to open the copy.
    ASSERT_TRUE(PressIn("Untitled - Albumist", "key ctrl+q"));
    ASSERT_TRUE(PressIn("Albumist", "key Tab space")); // Not to save what came.
    EXPECT_TRUE(Soon([] { return !IsOffered(supply_photos_v2_class); }));
}

TEST_F(RealProgram, WhatADisplayTookAlongIsOfferedByTheNextStart) {
    Companion lost(program + " " + photo);
    ASSERT_TRUE(PressIn("Untitled - Albumist", "key shift"));
    OutputOf("xdotool windowkill $(xdotool getactivewindow)"); // As when the display goes.
    EXPECT_TRUE(lost.WaitForExitCode());
    ASSERT_EQ(KeptCopies().size(), 1u);

    Companion next(program);
    OutputOf("xdotool search --sync --onlyvisible --name '^Untitled - Albumist$'");
    ASSERT_TRUE(PressIn("Albumist", "key Return")); // The question stands before that window.
    ASSERT_TRUE(PressIn(KeptCopies().front() + " - Albumist", "key ctrl+q"));
    EXPECT_EQ(next.WaitForExitCode(), 0);
}

// Names are what a screen reader says; a control without one cannot be found.
TEST_F(RealProgram, AScreenReaderFindsEveryControlByItsName) {
    const std::string tree =
        OutputOf("env QT_LINUX_ACCESSIBILITY_ALWAYS_ON=1 dbus-run-session -- /usr/bin/python3 '" +
                 SourcePath("albumist/shell/testing/read_screen.py") +
                 "' setpriv --pdeathsig KILL " + program + " 2>&1");
    for (const char* line :
         {"frame: Untitled - Albumist", "menu item: File", "push button: Add page",
          "push button: New album", "check box: Do not enhance new photos"})
        EXPECT_THAT(tree, HasSubstr(line));
    EXPECT_THAT(tree, HasSubstr("opened: menu item: New"));
    for (const char* kind :
         {"push button", "check box", "radio button", "combo box", "text", "slider"})
        EXPECT_THAT(tree, testing::Not(HasSubstr(std::string(kind) + ": \n")));
}

// It holds on to its objects until it is killed.
[[noreturn]] void SupplyAPhotoAndStay() {
    ObjectRef supply_object, photo_object;
    if (CreateObject("Albumist.ABSupplyPhotos", supply_object) != S_OK ||
        CreateObject("Albumist.ABNewPhoto", photo_object) != S_OK)
        _exit(1);
    const auto supply = Dispatch<IAB_SupplyPhotos>(supply_object);
    const auto photo = Dispatch<IAB_NewPhoto>(photo_object);
    photo->set_photopath(SourcePath("data/samples/photos/fjord.jpg"));
    if (supply->Begin("a test", 1) || supply->AddPhoto(photo) || supply->End(false, ""))
        _exit(1);
    for (;;)
        raise(SIGSTOP);
}

TEST_F(RealProgram, AClientStartsItAndMayDie) {
    ASSERT_EQ(Companion(program + " -register").WaitForExitCode(), 0);
    const pid_t client = fork();
    if (client == 0)
        SupplyAPhotoAndStay();
    int status = 0;
    waitpid(client, &status, WUNTRACED);
    ASSERT_TRUE(WIFSTOPPED(status));
    const std::string server = OutputOf("xdotool search --sync --name Untitled getwindowpid");
    kill(client, SIGKILL);
    waitpid(client, nullptr, 0);

    // There is a photo to lose, so it asks. The second button is No.
    ASSERT_TRUE(PressIn("Untitled - Albumist", "key ctrl+q"));
    ASSERT_TRUE(PressIn("Albumist", "key Tab space"));
    EXPECT_TRUE(Soon([&] {
        return !std::filesystem::exists("/proc/" + std::to_string(std::stoi(server)) + "/exe");
    }));
}

} // namespace
