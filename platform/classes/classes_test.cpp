#include "platform/classes/classes.h"

#include <fstream>
#include <future>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/base/resource_records.h"
#include "platform/base/test_folder.h"
#include "platform/dialogs/dialogs.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

using testing::ElementsAre;
using Log = std::vector<std::string>;
Log events; // What the classes below tell.

std::vector<std::string> TakeEvents() {
    return std::exchange(events, {});
}

class TestDocument : public CDocument {
public:
    static constexpr std::string_view class_name = "TestDocument";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<TestDocument>(); }
    ~TestDocument() override { events.push_back("document ends"); }
    bool OnOpenDocument(std::string_view path) override {
        return path.ends_with("good.t") && CDocument::OnOpenDocument(path);
    }
    bool OnSaveDocument(std::string_view path) override {
        events.push_back("save " + std::string(path));
        return CDocument::OnSaveDocument(path);
    }
    void OnPlain() { events.push_back("document command"); }
    const MessageMap& GetMessageMap() const override {
        static constexpr MessageEntry entries[] = {OnCommand<&TestDocument::OnPlain>(1),
                                                   OnCommand<&TestDocument::OnPlain>(2)};
        static const MessageMap map = {entries, &CDocument::GetMessageMap()};
        return map;
    }
};

class TestView : public CScrollView {
public:
    static constexpr std::string_view class_name = "TestView";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<TestView>(); }
    ~TestView() override { events.push_back("view ends"); }
    void OnRange(uint32_t id) { events.push_back("view range " + std::to_string(id)); }
    void OnUpdateRange(CCmdUI& state) { state.Enable(state.id != 11); }
    void OnThrow() { throw CException("Out of paper"); }
    void OnBadPaint() { throw CException("never shown"); }
    const MessageMap& GetMessageMap() const override {
        static constexpr MessageEntry entries[] = {
            OnCommand<&TestView::OnRange>(10, 12),
            OnUpdateCommand<&TestView::OnUpdateRange>(10, 12), OnCommand<&TestView::OnThrow>(13),
            OnCommand<&TestView::OnRange>(1)};
        static const MessageMap map = {entries, &CScrollView::GetMessageMap()};
        return map;
    }
};

std::shared_ptr<const Resources> TestTexts() {
    ResourceWriter writer;
    writer.Add(resource_type::string, 128, "Test\nUntitled\nTest\nTests\n.t\n\n");
    writer.Add(resource_type::string, 57345, "Idle");
    writer.Add(resource_type::string, 10, "Ten\nTip");
    const MenuItem popup = {"&Test",
                            0,
                            menu_popup,
                            {{"Ten", 10, 0, {}},
                             {"Eleven", 11, 0, {}},
                             {"Nobody's", 99, 0, {}},
                             {"Recent", ID_FILE_MRU_FIRST, 0, {}},
                             {"Last", 2, 0, {}}}};
    writer.Add(resource_type::menu, 128, WriteMenu({popup}));
    writer.Add(resource_type::accelerators, 128,
               WriteAccelerators({{Accelerator::virtual_key, VK_F1 + 1, 10},
                                  {Accelerator::virtual_key, VK_F1 + 2, 11}}));
    std::error_code error;
    return Resources::FromMemory(writer.Contents(), error);
}

class Classes : public WindowTest {
protected:
    Classes() {
        SetResourceModule(TestTexts());
        RegisterControls();
        events.clear();
        application.name = "Test";
        application.LoadStdProfileSettings();
        application.AddDocTemplate(std::make_unique<CSingleDocTemplate>(
            128, RuntimeClassOf<TestDocument>(), RuntimeClassOf<CFrameWnd>(),
            RuntimeClassOf<TestView>()));
    }
    ~Classes() override {
        DestroyWindows();
        Message message;
        while (PeekMessage(message) && message.message != WM_QUIT)
            DispatchMessage(message);
        SetResourceModule(nullptr);
    }

    CDocument* New() {
        CDocument* document = application.templates().front()->OpenDocumentFile({});
        frame = CFrameWnd::Around(*document->views().front());
        CWinThread::Current().SetMainWindow(nullptr); // The test goes on without it.
        return document;
    }
    // As the thread's loop would.
    void Work() {
        for (Message message; PeekMessage(message);)
            if (!CWinThread::Current().PreTranslateMessage(message) &&
                !frame->PreTranslateMessage(message)) {
                TranslateMessage(message);
                DispatchMessage(message);
            }
    }

    CWinApp application;
    CFrameWnd* frame = nullptr;
};

TEST_F(Classes, CommandsGoFromTheViewToWhoeverKnowsThem) {
    New();
    for (const WParam id : {1, 2, 10, 11, 99})
        frame->SendMessage(WM_COMMAND, id);
    EXPECT_THAT(TakeEvents(), ElementsAre("view range 1", "document command", "view range 10"));

    const MenuHandle popup = GetSubMenu(GetMenu(*frame), 0);
    application.AddToRecentFileList("C:\\a & b.t");
    application.AddToRecentFileList("C:\\c.t");
    frame->SendMessage(WM_INITMENUPOPUP, popup, 0);
    Log items;
    for (const MenuEntry& item : GetMenuItems(popup))
        items.push_back(item.text + (item.CanBeChosen() ? "" : " off"));
    EXPECT_THAT(
        items, ElementsAre("Ten", "Eleven off", "Nobody's off", "&1 /c.t", "&2 /a && b.t", "Last"));

    Work();
    host.Key(VK_F1 + 1);
    host.Key(VK_F1 + 2); // Its command is disabled.
    Work();
    EXPECT_THAT(TakeEvents(), ElementsAre("view range 10"));
}

TEST_F(Classes, ClosingAsksAndEndsEverythingOnce) {
    CDocument* document = New();
    document->SetModifiedFlag();
    host.message_box_answers = {IDCANCEL, IDYES};
    frame->SendMessage(WM_CLOSE);
    EXPECT_TRUE(IsWindow(*frame));
    EXPECT_EQ(host.message_boxes.back().text, "Save the changes to Untitled?");
    document->SetPathName("C:\\tmp\\x.t");
    EXPECT_EQ(GetWindowText(*frame), "x.t - Test");
    frame->SendMessage(WM_CLOSE);
    EXPECT_THAT(TakeEvents(), ElementsAre("save C:\\tmp\\x.t", "view ends", "document ends"));
    EXPECT_TRUE(EnumWindows().empty());
}

TEST_F(Classes, SavingAsksBeforeItReplacesAFile) {
    const TestFolder folder;
    std::string path = folder.path() + "old.t";
    std::ofstream(folder.system() + "/old.t") << "old";
    host.message_box_answers = {IDNO, IDYES};
    host.Then([&] { host.Key(VK_RETURN); });
    host.Then([&] { host.Key(VK_ESCAPE); });
    EXPECT_FALSE(application.PromptFileName(path, false, nullptr));
    host.Then([&] { host.Key(VK_RETURN); });
    EXPECT_TRUE(application.PromptFileName(path, false, nullptr));
    EXPECT_EQ(host.message_boxes.size(), 2u);
}

TEST_F(Classes, ADocumentThatCannotBeReadLeavesTheOldOne) {
    CDocument* document = New();
    document->SetPathName("C:\\old.t");
    document->SetModifiedFlag();
    host.message_box_answers = {IDNO, IDNO};
    EXPECT_EQ(application.OpenDocumentFile("C:\\bad.t"), nullptr);
    EXPECT_EQ(document->path_name(), "C:\\old.t");
    EXPECT_TRUE(document->IsModified());
    EXPECT_EQ(application.OpenDocumentFile("C:\\good.t"), document);
    application.OpenDocumentFile("C:\\A good.t");
    application.OpenDocumentFile("C:\\a good.t"); // Another file.
    EXPECT_THAT(application.recent_files()->paths(),
                ElementsAre("C:\\a good.t", "C:\\A good.t", "C:\\good.t", "C:\\old.t"));
}

TEST_F(Classes, TwoProgramsShareTheListOfRecentFiles) {
    const TestFolder folder;
    setenv("XDG_CONFIG_HOME", folder.system().c_str(), 1);
    CWinApp other;
    other.name = application.name;
    for (CWinApp* program : {&application, &other}) {
        program->SetRegistryKey("Tests");
        program->LoadStdProfileSettings();
    }
    application.AddToRecentFileList("C:\\a.t");
    other.AddToRecentFileList("C:\\b.t");
    application.AddToRecentFileList("C:\\c.t");
    EXPECT_THAT(application.recent_files()->paths(), ElementsAre("C:\\c.t", "C:\\b.t", "C:\\a.t"));
    CCmdUI(ID_FILE_MRU_FIRST).DoUpdate(other, false); // As its menu opens.
    EXPECT_EQ(other.recent_files()->paths(), application.recent_files()->paths());
}

TEST_F(Classes, ExceptionsStopAtTheWindow) {
    New();
    host.message_box_answers = {IDOK};
    EXPECT_EQ(frame->SendMessage(WM_COMMAND, 13), 1);
    EXPECT_EQ(host.message_boxes.back().text, "Out of paper");

    class Refuses : public CWnd {
        LResult WindowProc(uint32_t message, WParam wparam, LParam lparam) override {
            if (message == refused)
                throw std::runtime_error("broken");
            return CWnd::WindowProc(message, wparam, lparam);
        }

    public:
        uint32_t refused = WM_CREATE;
    } window;
    const WindowCreation creation = {
        .class_name = "Static", .style = WS_POPUP | WS_VISIBLE, .width = 50, .height = 50};
    EXPECT_FALSE(window.Create(creation));
    EXPECT_EQ(window.window(), 0u);
    window.refused = WM_PAINT;
    ASSERT_TRUE(window.Create(creation));
    InvalidateRect(window);
    UpdateWindow(window);
    EXPECT_FALSE(GetUpdateRect(window)); // Or it would be asked for ever.
    EXPECT_EQ(host.message_boxes.size(), 1u);
}

// A control that a dialog gives away: it hears its own notices first and ends with its window, also
// from within its own handler.
class EndingButton : public CButton {
public:
    ~EndingButton() override { events.push_back("button ends"); }
    void OnClicked() {
        events.push_back("clicked");
        DestroyWindow(GetParent(*this));
        events.push_back("still there " + name); // Must not have ended yet.
    }
    const MessageMap& GetMessageMap() const override {
        static constexpr MessageEntry entries[] = {
            OnReflectedControl<&EndingButton::OnClicked>(BN_CLICKED)};
        static const MessageMap map = {entries, &CButton::GetMessageMap()};
        return map;
    }
    std::string name = "in full";
};

TEST_F(Classes, AControlGivenToItsWindowEndsWithIt) {
    DialogTemplate form;
    form.style = WS_POPUP | WS_VISIBLE;
    form.place = {0, 0, 100, 50};
    form.controls = {{.window_class = "Button",
                      .id = 7,
                      .style = WS_VISIBLE,
                      .text = "Go",
                      .place = {0, 0, 50, 20}}};
    CDialog dialog;
    ASSERT_TRUE(dialog.CreateIndirect(form));
    EXPECT_EQ(SubclassDlgItem(std::make_unique<EndingButton>(), 8, dialog), nullptr);
    EXPECT_THAT(TakeEvents(), ElementsAre("button ends"));
    ASSERT_NE(SubclassDlgItem(std::make_unique<EndingButton>(), 7, dialog), nullptr);
    SendDlgItemMessage(dialog, 7, BM_CLICK);
    EXPECT_THAT(TakeEvents(), ElementsAre("clicked", "still there in full", "button ends"));
    EXPECT_EQ(dialog.window(), 0u);
}

TEST_F(Classes, BarsSplitterAndStatusLineShareTheFrame) {
    New();
    CStatusBar status;
    ASSERT_TRUE(status.Create(*frame));
    const unsigned parts[] = {0};
    status.SetIndicators(parts);
    struct Splitter : CSplitterWnd {
        void OnDrawSplitter(DeviceContext* context, SplitPart part, const Rect& rect) override {
            if (!context && part == SplitPart::bar)
                placed_bar = rect;
        }
        Rect placed_bar;
    } splitter;
    ASSERT_TRUE(splitter.CreateStatic(*frame, 2, 1, WS_CHILD | WS_VISIBLE, 900));
    splitter.CreateView(0, 0, RuntimeClassOf<TestView>(), {0, 100}, nullptr);
    splitter.CreateView(1, 0, RuntimeClassOf<TestView>(), {0, 0}, nullptr);
    frame->RecalcLayout();
    const int full = GetClientRect(*frame).height();
    const int bar = GetWindowRect(status).height();
    EXPECT_EQ(GetPlaceInParent(GetDlgItem(*frame, AFX_IDW_PANE_FIRST)).bottom, full - bar);
    frame->ShowControlBar(status, false, true);
    EXPECT_EQ(GetPlaceInParent(GetDlgItem(*frame, AFX_IDW_PANE_FIRST)).bottom, full - bar);
    CWinThread::Current().OnIdle(0);
    EXPECT_EQ(GetPlaceInParent(GetDlgItem(*frame, AFX_IDW_PANE_FIRST)).bottom, full);

    ShowWindow(GetDlgItem(*frame, AFX_IDW_PANE_FIRST), SW_HIDE);
    MoveWindow(splitter, {0, 0, 200, 300});
    EXPECT_EQ(splitter.GetRowInfo(0).current, 100);
    EXPECT_EQ(splitter.GetRowInfo(1).current, 300 - 100 - 6 - 2);
    EXPECT_EQ(splitter.placed_bar, (Rect{1, 101, 199, 107}));
    host.RunUntilIdle();
    const Point grip = ClientToScreen(splitter, Point{50, 103});
    host.Drag(grip, grip + Point{0, 40});
    host.RunUntilIdle();
    EXPECT_EQ(splitter.GetRowInfo(0).current, 140);
}

TEST_F(Classes, TheFocusComesBackToTheControlThatHadIt) {
    const WindowHandle view = *New()->views().front();
    const WindowHandle button = CreateWindow({.class_name = "Button",
                                              .style = WS_CHILD | WS_VISIBLE,
                                              .width = 50,
                                              .height = 20,
                                              .parent = *frame});
    const std::function<void()> there_and_back[] = {
        [&] {
            host.SwitchAway();
            host.RunUntilIdle();
            host.SwitchBack();
        },
        [&] {
            DestroyWindow(CreateWindow({.class_name = "Button",
                                        .style = WS_POPUP | WS_VISIBLE,
                                        .width = 50,
                                        .height = 20,
                                        .parent = *frame}));
        },
        [&] {
            ShowWindow(*frame, SW_MINIMIZE);
            host.RunUntilIdle();
            ShowWindow(*frame, SW_RESTORE);
        }};
    for (const auto& go : there_and_back) {
        SetFocus(button);
        go();
        host.RunUntilIdle();
        EXPECT_EQ(GetFocus(), button);
    }
    EnableWindow(button, false);
    there_and_back[0]();
    host.RunUntilIdle();
    EXPECT_EQ(GetFocus(), view);
}

TEST_F(Classes, TheWaitCursorStandsUntilAllIsDone) {
    {
        const CWaitCursor outer;
        SetCursor(CursorShape::arrow); // As a dialog leaves it.
        { const CWaitCursor inner; }
        EXPECT_EQ(host.cursor(), CursorShape::wait);
    }
    EXPECT_EQ(host.cursor(), CursorShape::arrow);
}

TEST_F(Classes, IdleWorkGoesOnWhileMessagesComeWithoutAPause) {
    struct Thread : CWinThread {
        bool OnIdle(int) override {
            turns++;
            return false;
        }
        int turns = 0;
    } thread;
    int left = 0;
    std::function<void()> end;
    const auto procedure = [&](WindowHandle window, uint32_t message, WParam wp, LParam lp) {
        if (message != WM_USER)
            return CallNextProcedure(window, message, wp, lp);
        host.AdvanceClock(100);
        --left > 0 ? (void)PostMessage(window, WM_USER) : end();
        return LResult{0};
    };
    RegisterClass({.name = "busy"});
    const WindowHandle window = CreateWindow({.class_name = "busy", .procedure = procedure});
    const auto start = [&] {
        left = 10;
        PostMessage(window, WM_USER);
    };
    start();
    end = [] { PostQuitMessage(0); };
    thread.Run();
    EXPECT_EQ(thread.turns, 5);

    // Of a dialog this may be long work, which always asks for more.
    int steps = 0;
    const WindowHandle dialog = CreateDialog({}, {});
    end = [&] { EndDialog(dialog, IDOK); };
    start();
    EXPECT_EQ(RunModalLoop(dialog, {.idle = [&](int) { return ++steps < 100; }}), IDOK);
    EXPECT_EQ(steps, 4);
    DestroyWindow(dialog);
    DestroyWindow(window);
}

TEST_F(Classes, ScrollViewShowsTheBarsItNeeds) {
    New();
    auto& view = static_cast<TestView&>(*frame->GetActiveView());
    const Size room = GetClientRect(view).size();
    view.SetScrollSizes({room.width, room.height});
    EXPECT_EQ(GetWindowStyle(view) & (WS_HSCROLL | WS_VSCROLL), 0u);
    view.SetScrollSizes({room.width, room.height + 1}); // One bar takes the room of the other.
    EXPECT_EQ(GetWindowStyle(view) & (WS_HSCROLL | WS_VSCROLL), WS_HSCROLL | WS_VSCROLL);
    view.SetScrollSizes({10, 5000}, {0, 300}, {0, 30});
    view.SendMessage(WM_VSCROLL, SB_LINEDOWN);
    view.SendMessage(WM_VSCROLL, SB_PAGEDOWN);
    EXPECT_EQ(view.GetScrollPosition(), (Point{0, 330}));
    view.OnScrollBy({0, 99999});
    EXPECT_EQ(view.GetScrollPosition().y, 5000 - GetClientRect(view).height());
    view.SetScrollSizes({10, 10});
    EXPECT_EQ(view.GetScrollPosition(), (Point{0, 0}));

    view.SetScrollSizes({10, 200000}); // The thumb reaches all of it.
    EXPECT_EQ(view.GetScrollPosition(), (Point{0, 0}));
    const Rect place = GetWindowRect(view);
    host.MovePointer({place.right - 8, place.top + system_metrics.scroll_height + 5});
    host.Press();
    host.Then([&] { host.MovePointer({place.right - 8, place.bottom}); });
    host.Then([&] { host.Release(); });
    host.RunUntilIdle();
    EXPECT_EQ(view.GetScrollPosition().y, 200000 - GetClientRect(view).height());
}

TEST_F(Classes, OkLeavesADialogOpenWhileANumberIsWrong) {
    class CountDialog : public CDialog {
    public:
        int count = 3;

    protected:
        void DoDataExchange(DataExchange& data) override { data.Integer(5, count, 1, 99); }
    } dialog;
    DialogTemplate form;
    form.style = WS_POPUP;
    form.place = {0, 0, 100, 50};
    form.controls = {{.window_class = "Edit",
                      .id = 5,
                      .style = WS_VISIBLE | WS_TABSTOP,
                      .text = {},
                      .place = {0, 0, 50, 12}}};
    dialog.InitModalIndirect(form);
    host.message_box_answers = {IDOK};
    host.Then([&] { host.Type("100\n"); }); // Over the 3, which is selected.
    host.Then([&] { host.Type("42\n"); });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.count, 42);
    EXPECT_EQ(host.message_boxes.size(), 1u);
}

TEST_F(Classes, AThreadEndsWithItsWindowAndThenItsObjectEnds) {
    struct Shared {
        std::promise<WindowHandle> shown;
        std::promise<void> ended;
    };
    class SplashThread : public CWinThread {
    public:
        explicit SplashThread(Shared& shared) : shared_(shared) {}
        ~SplashThread() override { shared_.ended.set_value(); }
        bool InitInstance() override {
            DialogTemplate form;
            form.style = WS_POPUP | WS_VISIBLE;
            form.place = {0, 0, 40, 40};
            dialog_.CreateIndirect(form, GetDesktopWindow());
            SetMainWindow(&dialog_);
            shared_.shown.set_value(dialog_);
            return true;
        }

    private:
        Shared& shared_;
        CDialog dialog_;
    };
    Shared shared;
    CWinThread::Start(std::make_unique<SplashThread>(shared));
    PostMessage(shared.shown.get_future().get(), WM_CLOSE);
    EXPECT_EQ(shared.ended.get_future().wait_for(std::chrono::seconds(20)),
              std::future_status::ready);
}

TEST(CommandLine, TellsPathsFromSwitches) {
    class Seen : public CCommandLineInfo {
    public:
        void ParseParam(std::string_view text, bool is_switch, bool is_last) override {
            all.push_back((is_switch ? "switch " : "path ") + std::string(text));
            CCommandLineInfo::ParseParam(text, is_switch, is_last);
        }
        Log all;
    } seen;
    ParseCommandLine({"/art:/home/me", "/Embedding", "/home/me/a.t", "-cac", "/tmp", "b.t"}, seen);
    EXPECT_THAT(seen.all,
                ElementsAre("switch art:/home/me", "switch Embedding", "path C:\\home\\me\\a.t",
                            "switch cac", "path C:\\tmp", "path b.t"));
    EXPECT_TRUE(seen.run_embedded && !seen.show_splash);
    EXPECT_EQ(seen.file_name, "C:\\home\\me\\a.t");
    EXPECT_EQ(seen.shell_command, CCommandLineInfo::ShellCommand::file_open);
}

} // namespace
} // namespace platform
