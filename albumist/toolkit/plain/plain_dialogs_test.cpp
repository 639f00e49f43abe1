// The dialogs and helpers without a skin.

#include "albumist/language/application.h"
#include "albumist/language/toolkit.h"
#include "albumist/toolkit/plain/choose_folder.h"
#include "albumist/toolkit/plain/progress_dialog.h"
#include "albumist/toolkit/plain/slow_disk.h"
#include "albumist/toolkit/plain/steps.h"
#include "albumist/toolkit/plain/web_link.h"
#include "albumist/toolkit/plain/wizard.h"
#include "albumist/toolkit/scene/window_hook.h"
#include "albumist/toolkit/splitter_bar.h"
#include "albumist/toolkit/toolkit_test.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/controls/controls.h"
#include "platform/objects/threads.h"
#include "platform/shell/special_folder.h"

using namespace platform;
using testing::ElementsAre;

namespace {

using PlainWindows = ToolkitTest;

struct OptionalPage : UT_WizardPage {
    OptionalPage(unsigned id, bool is_included) : UT_WizardPage(id), included(is_included) {}
    bool IsIncluded() override { return included; }
    bool CanGoNext() override { return ready; }
    bool included;
    bool ready = true;
};

class AskingWizard : public UT_WizardDialog {
public:
    AskingWizard() : UT_WizardDialog(0) {
        DialogTemplate frame;
        frame.style = WS_POPUP | WS_CAPTION;
        frame.place = {0, 0, 200, 100};
        for (const unsigned id :
             {IDC_WIZARD_BACK, IDC_WIZARD_NEXT, IDC_WIZARD_CANCEL, IDC_WIZARD_PAGES})
            frame.controls.push_back(
                {"Button", id, WS_VISIBLE | WS_TABSTOP, 0, "", {0, 0, 50, 14}});
        InitModalIndirect(frame);
    }
    void Press(unsigned id) { SendDlgItemMessage(window(), id, BM_CLICK); }
    std::vector<unsigned> asked;

protected:
    bool CanEnterPage(UT_WizardPage& page) override {
        asked.push_back(page.template_id());
        return true;
    }
};

TEST_F(PlainWindows, AWizardPassesOverExcludedPages) {
    AskingWizard wizard;
    auto& first = wizard.AddPage(std::make_unique<OptionalPage>(IDD_PROGRESS, true));
    wizard.AddPage(std::make_unique<OptionalPage>(IDD_ART_CACHE, false));
    auto& third = wizard.AddPage(std::make_unique<OptionalPage>(IDD_CHOOSE_FOLDER, true));
    host.Then([&] {
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(wizard, IDC_WIZARD_BACK)));
        EXPECT_EQ(GetDlgItemText(wizard, IDC_WIZARD_NEXT), "Next");
        wizard.Press(IDC_WIZARD_NEXT);
        EXPECT_THAT(wizard.asked, ElementsAre(IDD_PROGRESS, IDD_ART_CACHE, IDD_CHOOSE_FOLDER));
        EXPECT_TRUE(IsWindowVisible(third) && !IsWindowVisible(first));
        EXPECT_EQ(GetDlgItemText(wizard, IDC_WIZARD_NEXT), "Finish");
        SetFocus(GetDlgItem(third, IDC_SUBFOLDERS));
        host.Key(VK_F1);
    });
    host.Then([&] {
        wizard.Press(IDC_WIZARD_BACK);
        EXPECT_EQ(wizard.GetCurrentPage(), &first);
        EXPECT_EQ(GetFocus(), GetDlgItem(wizard, IDC_WIZARD_NEXT));
        third.included = false;
        wizard.Press(IDC_WIZARD_NEXT);
    });
    EXPECT_EQ(wizard.DoModal(), IDOK);
    EXPECT_THAT(services.help_topics, ElementsAre(IDD_PROGRESS));

    AskingWizard broken;
    broken.AddPage(std::make_unique<OptionalPage>(0, true));
    EXPECT_EQ(broken.DoModal(), IDC_WIZARD_CANCEL);
}

TEST_F(PlainWindows, CancelIsNeverWhatEnterPressesByItself) {
    AskingWizard wizard;
    auto& page = wizard.AddPage(std::make_unique<OptionalPage>(IDD_PROGRESS, true));
    const auto next = [&] { return GetDlgItem(wizard, IDC_WIZARD_NEXT); };
    const auto set_ready = [&](bool ready) {
        page.ready = ready;
        wizard.RefreshButtons();
        EXPECT_FALSE(GetWindowStyle(GetDlgItem(wizard, IDC_WIZARD_CANCEL)) & BS_DEFPUSHBUTTON);
    };
    host.Then([&] {
        SetFocus(next());
        for (int turn = 0; turn < 2; turn++) {
            set_ready(false);
            EXPECT_EQ(GetFocus(), wizard.window());
            set_ready(true);
            EXPECT_EQ(GetFocus(), next());
        }
        wizard.Press(IDC_WIZARD_CANCEL);
    });
    EXPECT_EQ(wizard.DoModal(), IDCANCEL);
}

TEST_F(PlainWindows, AProgressDialogShowsWhatItsClientHears) {
    const auto client = RC_Make<UT_ProgressClient>();
    DLG_ProgressDialog progress(0, "Title", "Wait", client);
    host.Then([&] { client->Report(40, "", "Photo 2"); });
    host.Then([&] {
        EXPECT_EQ(GetWindowText(progress), "Title");
        EXPECT_EQ(GetDlgItemText(progress, IDC_PROGRESS_TEXT), "Photo 2");
        host.Key(VK_ESCAPE);
    });
    EXPECT_EQ(progress.DoModal(), IDCANCEL);
}

TEST_F(PlainWindows, ManySlowStepsGetADialogThatCanBeCancelled) {
    OpenDialog({200, 100}, WS_CAPTION);
    SetActiveWindow(dialog);
    std::string seen; // For each step: whether the window was free, or waited for the dialog.
    const auto run = [&](int count, const std::function<bool()>& third_step) {
        seen.clear();
        return DLG_RunSteps("Title", "Wait", count, [&](int i) {
            // A busy machine only makes the slow step slower still.
            for (const uint32_t start = GetTickCount(); i == 1 && GetTickCount() - start < 30;) {
            }
            seen += IsWindowEnabled(dialog) ? 'f' : 'w';
            return i != 2 || third_step();
        });
    };
    const auto wait_without_dialog = [&] {
        InvalidateRect(dialog);
        host.Key(VK_ESCAPE);
        DoAside([] {});
        Message left;
        EXPECT_FALSE(PeekMessage(left, false, 0, WM_PAINT, WM_PAINT));
        EXPECT_TRUE(PeekMessage(left, true, 0, WM_KEYDOWN, WM_KEYDOWN));
        return true;
    };
    EXPECT_TRUE(run(5, wait_without_dialog));
    EXPECT_EQ(seen, "fffff");
    EXPECT_TRUE(run(10, [] { return true; }));
    EXPECT_EQ(seen, "ffwwwwwwww");
    EXPECT_FALSE(run(10, [&] { return host.Key(VK_ESCAPE), true; }));
    EXPECT_EQ(seen, "ffw");
    const auto cancel_while_waiting = [&] {
        host.Key(VK_ESCAPE);
        DoAside([] {});
        Message left;
        EXPECT_FALSE(PeekMessage(left, false, 0, WM_KEYDOWN, WM_KEYDOWN));
        return true;
    };
    EXPECT_FALSE(run(100, cancel_while_waiting));
    EXPECT_EQ(seen, "www");
    EXPECT_FALSE(run(10, [] { return false; }));
    EXPECT_THROW(run(10, []() -> bool { throw std::runtime_error("full"); }), std::runtime_error);
    EXPECT_TRUE(IsWindowEnabled(dialog));
}

struct PaintWatch : UT_WindowHook {
    bool WindowProc(WindowHandle window, uint32_t message, WParam, LParam, LResult&) override {
        if (message == WM_PAINT)
            painted.set_value(IsWindowEnabled(window));
        return false;
    }
    std::promise<bool> painted;
};

TEST_F(PlainWindows, WindowsArePaintedWhileAStepWaitsForOtherWork) {
    OpenDialog({200, 100}, WS_CAPTION);
    host.RunUntilIdle();
    PaintWatch watch;
    watch.Attach(dialog);
    InvalidateRect(dialog);
    std::future<bool> painted = watch.painted.get_future();
    bool before_any_dialog = false;
    const auto wait = [&](int) {
        const auto work = [&] { before_any_dialog = painted.get(); };
        return DLG_WaitFor(std::async(std::launch::async, work), "Title", "Wait");
    };
    EXPECT_TRUE(DLG_RunSteps("Title", "Wait", 1, wait));
    EXPECT_TRUE(before_any_dialog);
}

TEST_F(PlainWindows, EnterPressedTwiceDoesNotCancelTheStepsThatItHasStarted) {
    OpenDialog({200, 100}, WS_CAPTION);
    SetActiveWindow(dialog);
    const auto press = [&](int) { return host.Key(VK_RETURN), host.Key(VK_SPACE), true; };
    press(0);
    host.Key(VK_ESCAPE); // Not meant for a dialog that is still to come.
    EXPECT_TRUE(DLG_RunSteps("Title", "Wait", 100, press));
}

TEST_F(PlainWindows, WhoeverGoesOnTypingDoesNotCancelAWait) {
    std::promise<void> answer;
    host.Then([&] {
        host.Type("a b");
        host.Key(VK_RETURN);
        host.Then([&] { answer.set_value(); });
    });
    EXPECT_TRUE(DLG_WaitFor(answer.get_future(), "Title", "Wait"));
}

TEST_F(PlainWindows, WhoHasCancelledTheStepsNeedNotCancelTheirWaitsToo) {
    std::promise<void> answer;
    bool has_waited = true;
    const auto wait = [&](int) {
        host.Key(VK_ESCAPE);
        host.Then([&] { answer.set_value(); }); // When there is nothing else to do.
        return has_waited = DLG_WaitFor(answer.get_future(), "Title", "Wait");
    };
    EXPECT_FALSE(DLG_RunSteps("Title", "Wait", 100, wait));
    EXPECT_FALSE(has_waited);
    host.RunUntilIdle();
}

TEST_F(PlainWindows, ASilentHomeFolderIsCalledByItsNameInAListOfTheDisk) {
    std::promise<void> answer;
    const std::shared_future<void> answered = answer.get_future().share();
    const std::future<void> home = StartDiskWork(GetHomeFolder(), [=] { answered.wait(); });
    std::string text;
    while (!IsSilent(GetHomeFolder()))
        std::this_thread::yield();
    host.Then([&] {
        text = GetDlgItemText(GetActiveWindow(), IDC_PROGRESS_TITLE);
        answer.set_value();
    });
    EXPECT_TRUE(DLG_AskDisk("C:\\", [=] { answered.wait(); }));
    EXPECT_THAT(text, testing::HasSubstr(DisplayPath(PathStripPath(GetHomeFolder()))));
}

TEST_F(PlainWindows, TheirFrameIsThatOfASkinnedDialog) {
    DLG_ProgressDialog plain(0, "", "", nullptr);
    ASSERT_TRUE(plain.Create(IDD_PROGRESS));
    const Size size = GetWindowRect(plain).size();
    OpenDialog(size, WS_CAPTION | WS_SYSMENU | DS_MODALFRAME);
    MoveWindow(plain, MakeRect({600, 100}, size));
    ShowWindow(plain, SW_SHOW);
    EXPECT_TRUE(*GetWindowRgn(plain) == *GetWindowRgn(dialog));

    const Point beside_cross = {size.width - 19, 9};
    for (const WindowHandle window : {plain.window(), dialog.window()}) {
        EXPECT_EQ(ColourAt(window, {200, 0}), skins::line);
        EXPECT_EQ(ColourAt(window, {200, 9}), skins::ground);
        host.MovePointer(GetWindowRect(window).corner() + beside_cross);
        EXPECT_EQ(ColourAt(window, beside_cross), skins::red);
        host.MovePointer(Middle(window));
        EXPECT_EQ(ColourAt(window, beside_cross), skins::ground);
    }
}

TEST_F(PlainWindows, AFolderIsChosen) {
    const std::string top = PathAppend(GetHomeFolder(), "top");
    std::error_code error;
    for (const char* name : {"a\\inner", "b", ".hidden"})
        CreateDirectories(PathAppend(top, name), error);
    WriteFile(PathAppend(top, "0.txt"), "", error);
    std::string path = PathAppend(top, "a\\gone\\,,");
    AB_ChooseFolder chooser(path, "");
    host.Then([&] {
        EXPECT_EQ(GetWindowText(chooser), "Choose a folder");
        SetFocus(GetDlgItem(chooser, IDC_FOLDER_UP));
        SendDlgItemMessage(chooser, IDC_FOLDER_UP, BM_CLICK);
        EXPECT_EQ(SendDlgItemMessage(chooser, IDC_SUBFOLDERS, LB_GETCOUNT), 2);
        EXPECT_EQ(GetFocus(), GetDlgItem(chooser, IDC_FOLDER_UP)); // Enter goes on upwards.
        SetFocus(GetDlgItem(chooser, IDC_SUBFOLDERS));
        SendDlgItemMessage(chooser, IDC_SUBFOLDERS, LB_SETCURSEL, 1);
        host.Key(VK_RETURN);
    });
    EXPECT_EQ(chooser.DoModal(), IDOK);
    EXPECT_EQ(path, PathAppend(top, "b"));
}

struct SplitterParent : UT_WindowHook {
    bool WindowProc(WindowHandle, uint32_t message, WParam, LParam lparam,
                    LResult& result) override {
        if (message != WM_NOTIFY)
            return false;
        auto& notice = *FromLParam<NotifyHeader>(lparam);
        if (notice.code == UT_SPLITTER_GET_RANGE) {
            static_cast<UT_SplitterRange&>(notice).minimum = minimum;
            static_cast<UT_SplitterRange&>(notice).maximum = 300;
        } else if (notice.code == UT_SPLITTER_MOVED) {
            ends.push_back(static_cast<UT_SplitterMove&>(notice).to);
        }
        result = 1;
        return true;
    }
    int minimum = 150;
    std::vector<int> ends;
};

TEST_F(PlainWindows, ASplitterBarKeepsToItsRange) {
    OpenDialog();
    SplitterParent parent;
    parent.Attach(dialog);
    UT_SplitterBar bar;
    ASSERT_TRUE(bar.Create(dialog, false, {96, 0, 102, 200}, 1)); // At 200 on the screen.
    host.Drag({202, 200}, {450, 220});
    host.RunUntilIdle();
    host.AdvanceClock(1000);
    host.MovePointer({202, 200});
    host.Press();
    host.MovePointer({250, 200});
    host.Key(VK_ESCAPE);
    host.Release();
    EXPECT_EQ(ColourAt(dialog, {150, 100}), skins::ground);
    EXPECT_EQ(ColourAt(dialog, {151, 100}), skins::ground);
    EXPECT_FALSE(bar.ClampToRange());
    parent.minimum = 220;
    EXPECT_FALSE(bar.Track());
    EXPECT_TRUE(bar.ClampToRange());
    EXPECT_THAT(parent.ends, ElementsAre(300, 200, 220));
}

struct TellingHook : UT_WindowHook {
    TellingHook(std::string& to, char as) : log(to), name(as) {}
    ~TellingHook() override { log += '~'; }
    bool WindowProc(WindowHandle, uint32_t message, WParam, LParam, LResult&) override {
        if (message == WM_APP)
            log += name;
        return false;
    }
    std::string& log;
    char name;
};

TEST_F(PlainWindows, HooksAreAskedFromTheNewestOn) {
    OpenDialog();
    std::string log;
    UT_WindowHook::GiveToWindow(std::make_unique<TellingHook>(log, 'a'), dialog);
    TellingHook later(log, 'b');
    later.Attach(dialog);
    dialog.SendMessage(WM_APP);
    EXPECT_EQ(later.Detach(), dialog.window());
    dialog.SendMessage(WM_APP);
    DestroyWindow(dialog);
    EXPECT_EQ(log, "baa~");
}

TEST_F(PlainWindows, LinksGetTheVersionWhenTheyAskForIt) {
    ResourceWriter texts;
    for (const unsigned id : {IDS_LINK_QUERY, IDS_LINK_PRODUCT, IDS_LINK_LANGUAGE})
        texts.Add(resource_type::string, id, *LoadString(id));
    texts.Add(resource_type::string, 1, "https://a.example/");
    texts.Add(resource_type::string, 2, "https://a.example/?");
    std::error_code error;
    SetResourceModule(Resources::FromMemory(texts.Contents(), error));
    for (const unsigned id : {1, 2, 3})
        OpenWebLink(id);
    ASSERT_EQ(host.opened.size(), 2u);
    EXPECT_EQ(host.opened[0].target, "https://a.example/");
    EXPECT_EQ(host.opened[1].target,
              "https://a.example/?product=albumist&language=en&version=1.2.3.4");
}

} // namespace
