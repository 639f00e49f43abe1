#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

#include "albumist/export/texts.h"
#include "albumist/language/commands.h"
#include "albumist/language/export.h"
#include "albumist/language/toolkit.h"
#include "albumist/shell/testing/program_fixture.h"
#include "platform/base/path.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"

namespace {

using namespace platform;
using namespace testing;

class ExportWizard : public ProgramTest {
protected:
    ExportWizard() {
        Start();
        AddPhotos(2);
    }

    // Everything happens in the open wizard, and must close it.
    void InWizard(std::function<void()> steps) {
        host.Then([this, steps] {
            wizard = GetActiveWindow();
            steps();
        });
        Command(ID_EXPORT);
    }

    WindowHandle Control(unsigned id) const {
        for (const WindowHandle page : GetChildren(wizard))
            if (IsWindowVisible(page) && GetDlgItem(page, id))
                return GetDlgItem(page, id);
        return GetDlgItem(wizard, id);
    }
    std::string Text(unsigned id) const { return GetWindowText(Control(id)); }
    bool Enabled(unsigned id) const { return IsWindowEnabled(Control(id)); }
    void Press(unsigned id) { SendMessage(Control(id), BM_CLICK); }
    void Go(unsigned id) {
        host.RunUntilIdle();
        Press(id);
        host.RunUntilIdle();
    }
    void AwaitEnd() {
        while (!Enabled(IDC_WIZARD_NEXT))
            host.RunUntilIdle();
    }
    void GoToQuality() {
        Go(IDC_WIZARD_NEXT);
        host.Type("~/trip");
        Go(IDC_WIZARD_NEXT);
    }

    WindowHandle wizard = 0;
    const std::string folder = SystemPath(folders.home() + "trip");
};

TEST_F(ExportWizard, BackForgetsNothing) {
    InWizard([&] {
        Go(IDC_EXPORT_PICTURES);
        Go(IDC_WIZARD_NEXT);
        host.Type(folder); // It has the focus, and its text is selected.
        Go(IDC_WIZARD_BACK);
        EXPECT_TRUE(GetButtonCheck(Control(IDC_EXPORT_PICTURES)));
        EXPECT_EQ(Text(IDC_EXPORT_DESCRIPTION), platform::LoadText(IDS_EXPORT_ABOUT_PICTURES));
        Go(IDC_WIZARD_NEXT);
        EXPECT_EQ(Text(IDC_EXPORT_FOLDER), folder);
        Go(IDC_WIZARD_NEXT);
        host.Key(VK_DOWN);
        Go(IDC_WIZARD_BACK);
        Go(IDC_WIZARD_NEXT);
        EXPECT_EQ(GetComboChoice(Control(IDC_EXPORT_QUALITY)), 2);
        SetFocus(Control(IDC_WIZARD_BACK));
        for (int i = 0; i < 3; i++) { // Nothing is typed over the folder's name.
            host.Key(VK_SPACE);
            host.RunUntilIdle();
        }
        EXPECT_TRUE(GetButtonCheck(Control(IDC_EXPORT_PICTURES)));
        Go(IDC_WIZARD_NEXT);
        EXPECT_EQ(Text(IDC_EXPORT_FOLDER), folder);
        Go(IDC_WIZARD_NEXT);
        EXPECT_EQ(Text(IDC_WIZARD_NEXT), "Export");
        Press(IDC_WIZARD_CANCEL);
    });
    EXPECT_FALSE(std::filesystem::exists(folder));
}

TEST_F(ExportWizard, ABadFolderKeepsItsPage) {
    const std::pair<std::string, unsigned> cases[] = {
        {"", IDS_EXPORT_NO_FOLDER},
        {"trip", IDS_EXPORT_BAD_FOLDER},
        {folder + "#2", IDS_EXPORT_BAD_NAME},
        {DisplayPath(SamplePhoto(0)), IDS_EXPORT_IS_FILE},
    };
    InWizard([&] {
        Go(IDC_WIZARD_NEXT);
        for (const auto& [typed, complaint] : cases) {
            SetWindowText(Control(IDC_EXPORT_FOLDER), typed);
            host.message_box_answers = {IDOK};
            Go(IDC_WIZARD_NEXT);
            EXPECT_EQ(Messages().back(), platform::LoadText(complaint));
            EXPECT_TRUE(Control(IDC_EXPORT_FOLDER));
        }
        Press(IDC_WIZARD_CANCEL);
    });
}

TEST_F(ExportWizard, AsksOnceBeforeItReplacesAnExport) {
    InWizard([&] {
        GoToQuality();
        Press(IDC_WIZARD_NEXT);
        AwaitEnd();
        EXPECT_EQ(Text(IDC_EXPORT_SECOND_LINE), folder + "/");
        EXPECT_FALSE(Enabled(IDC_WIZARD_CANCEL));

        Go(IDC_WIZARD_BACK);
        host.Then([&] { host.Key(VK_RETURN); }); // A key that is pressed too often deletes nothing.
        Press(IDC_WIZARD_NEXT);
        host.message_box_answers = {IDNO, IDYES};
        Go(IDC_WIZARD_BACK);
        Go(IDC_WIZARD_NEXT);
        EXPECT_TRUE(Control(IDC_EXPORT_FOLDER));
        Go(IDC_WIZARD_NEXT);
        Press(IDC_WIZARD_NEXT);
        AwaitEnd();
        EXPECT_EQ(Text(IDC_WIZARD_NEXT), "Finish");
        Press(IDC_WIZARD_NEXT);
    });
    EXPECT_THAT(Messages(), AllOf(SizeIs(3), Each(HasSubstr("such as “main.html”"))));
    EXPECT_THAT(host.opened, SizeIs(2));
}

TEST_F(ExportWizard, CancelEndsTheExportAndNotTheWizard) {
    InWizard([&] {
        GoToQuality();
        Press(IDC_WIZARD_NEXT);
        EXPECT_FALSE(Enabled(IDC_WIZARD_BACK) || Enabled(IDC_WIZARD_NEXT));
        EXPECT_EQ(Text(IDC_EXPORT_STATUS), EW_Text(IDS_EXPORT_PAGE_STATUS, 1));
        Press(IDC_WIZARD_CANCEL);
        AwaitEnd();
        EXPECT_EQ(Text(IDC_EXPORT_FIRST_LINE), platform::LoadText(IDS_EXPORT_CANCELLED));
        Press(IDC_WIZARD_NEXT);
    });
    EXPECT_FALSE(std::filesystem::exists(folder));
}

TEST_F(ExportWizard, EnterPressedTwiceDoesNotCancelWhatItHasStarted) {
    InWizard([&] {
        GoToQuality();
        Press(IDC_WIZARD_NEXT);
        EXPECT_NE(GetFocus(), Control(IDC_WIZARD_CANCEL)); // Though nothing else can be pressed.
        host.Key(VK_RETURN);
        AwaitEnd();
        EXPECT_EQ(Text(IDC_EXPORT_FIRST_LINE), platform::LoadText(IDS_EXPORT_DONE));
        EXPECT_EQ(GetFocus(), Control(IDC_WIZARD_NEXT));
        Press(IDC_WIZARD_NEXT);
    });
}

// A pipe that nobody reads holds up its writer, as such a disk does.
TEST_F(ExportWizard, NobodyWaitsForASilentDisk) {
    const std::filesystem::path pipe = SystemPath(folders.home() + "pipe");
    const std::filesystem::path silent = folder + "/main.html";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    InWizard([&] {
        GoToQuality();
        Press(IDC_WIZARD_NEXT);
        std::filesystem::create_hard_link(pipe, silent);
        while (!std::filesystem::exists(folder + "/spacer.html"))
            host.RunUntilIdle();
        std::filesystem::remove(silent); // Whoever has opened it still waits.
        Press(IDC_WIZARD_CANCEL);
        EXPECT_EQ(Text(IDC_EXPORT_FIRST_LINE), platform::LoadText(IDS_EXPORT_CANCELLING));
        Press(IDC_WIZARD_CANCEL);
    });
    const int reader = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
    while (std::filesystem::exists(folder))
        std::this_thread::yield();
    close(reader);
}

} // namespace
