// The real host, under Xvfb with openbox. With --dense the screen has twice the pixels, with
// --wayland it is a dense one of Wayland, with --two-screens there is a plain one beside that. For
// a drop this program is started once more, as the other program that files are dragged from.
#include "platform/windows/desktop/desktop_test.h"

#include <QAccessible>
#include <QDrag>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QMimeData>
#include <QRasterWindow>
#include <csignal>
#include <iostream>
#include <unistd.h>

#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/testing/private_folders.h"
#include "platform/testing/silent_disk.h"
#include "platform/windows/desktop/desktop.h"
#include "platform/windows/desktop/desktop_window.h"

namespace platform {
namespace {

WindowHandle OpenMenuWindow() {
    for (const WindowHandle window : EnumWindows())
        if (GetClassName(window) == "#32768" && IsWindowVisible(window))
            return window;
    return 0;
}

TEST_F(RealDesktop, AMenuIsChosenFromByPressSlideAndRelease) {
    const Point title = {120, 150};
    PointAt(title);
    Do("mousedown 1");
    ASSERT_TRUE(Soon(OpenMenuWindow));
    const Point item = GetWindowRect(OpenMenuWindow()).corner() + Point{20, 12};
    for (const Point point : {title + Point{1, 0}, title + Point{2, 0}, item})
        PointAt(point);
    Do("mouseup 1");
    EXPECT_TRUE(Soon([&] { return Heard(WM_COMMAND, first_command); }));
}

TEST_F(RealDesktop, AMenuStaysOpenAfterAClickUntilAPressElsewhere) {
    PointAt({120, 150});
    Do("click 1");
    ASSERT_TRUE(Soon(OpenMenuWindow));
    PointAt(GetWindowRect(OpenMenuWindow()).corner() + Point{20, 12});
    EXPECT_TRUE(OpenMenuWindow());
    Do(MoveTo({700, 500}) + "click 1");
    EXPECT_TRUE(Soon(std::not_fn(OpenMenuWindow)));
    EXPECT_FALSE(Heard(WM_COMMAND, first_command));
}

TEST_F(RealDesktop, KeysWorkInEveryLayout) {
    // Keys by their places: 108 is AltGr, 37 Ctrl; 24, 26 and 38 are Q, E and A on American keys.
    const auto type = [](const std::string& layout, const std::string& keys) {
        Do("key 50"); // The first key of xdotool's own keyboard brings its layout back.
        OutputOf("setxkbmap " + layout);
        Do(keys);
    };
    const auto shows = [&](const char* text) {
        return Soon([&] { return GetWindowText(field) == text; });
    };
    type("de", "keydown 108 key 24 26 20 keyup 108");
    EXPECT_TRUE(shows("@€\\")) << GetWindowText(field);
    type("ru", "keydown 37 key 38 keyup 37 key 24"); // Selects all and types over it.
    EXPECT_TRUE(shows("й")) << GetWindowText(field);
    type("fr", "keydown 37 key 24 keyup 37 key 38");
    EXPECT_TRUE(shows("q")) << GetWindowText(field);
    Do("keydown 37 keydown 11");
    EXPECT_TRUE(Soon([] { return GetAsyncKeyState('2') < 0; }));
    type("us", "keyup 11 keyup 37");
}

// Without a caret no input method sees to it.
TEST_F(RealDesktop, ADeadKeyPutsItsAccentOnTheNextLetter) {
    RunOnThread(GetWindowThread(window), [] { SetFocus(0); });
    Do("key 50");
    OutputOf("setxkbmap es");
    Do("key 48 26 26"); // The acute accent, and E twice.
    EXPECT_TRUE(Soon([&] { return Heard(WM_CHAR, U'é') && Heard(WM_CHAR, 'e'); }));
    Do("key 48" + MoveTo({300, 300}) + "click 1 key 38"); // A, after a click elsewhere.
    EXPECT_TRUE(Soon([&] { return Heard(WM_CHAR, 'a'); }));
    OutputOf("setxkbmap us");
}

template <typename Call>
void OnDisplayThread(Call call) {
    QMetaObject::invokeMethod(qGuiApp, call, Qt::BlockingQueuedConnection);
}

TEST_F(RealDesktop, AnInputMethodStaysOnThroughAWordThatIsWiderThanItsField) {
    const QString word(60, u'か');
    const auto compose = [](const QString& made_up, const QString& committed) {
        OnDisplayThread([&] {
            QInputMethodEvent event(made_up, {});
            event.setCommitString(committed);
            QCoreApplication::sendEvent(QGuiApplication::focusWindow(), &event);
        });
    };
    // Where it shows its choices; nothing when no text is wanted.
    const auto place = [] {
        QInputMethodQueryEvent query(Qt::ImEnabled | Qt::ImCursorRectangle);
        OnDisplayThread(
            [&] { QCoreApplication::sendEvent(QGuiApplication::focusWindow(), &query); });
        return query.value(Qt::ImEnabled).toBool() ? query.value(Qt::ImCursorRectangle).toRect()
                                                   : QRect();
    };
    ASSERT_TRUE(Soon([&] { return !place().isEmpty(); }));
    const int start = place().x();
    compose(word, {});
    EXPECT_TRUE(Soon([&] { return place().x() > start && !place().isEmpty(); }));
    compose({}, word);
    EXPECT_TRUE(Soon([&] { return GetWindowText(field) == word.toStdString(); }));
    RunOnThread(GetWindowThread(window), [] { SetFocus(0); });
    EXPECT_TRUE(Soon([&] { return place().isEmpty(); }));
}

TEST_F(RealDesktop, BothSidesMinimiseAndRestore) {
    const auto both_say = [&](bool minimized) {
        return Soon([&] {
            return IsIconic(window) == minimized && Has("WM_STATE", "Iconic") == minimized;
        });
    };
    for (const bool program_minimizes : {true, false})
        for (const bool program_restores : {true, false}) {
            program_minimizes ? void(ShowWindow(window, SW_MINIMIZE)) : Do("windowminimize " + id);
            ASSERT_TRUE(both_say(true)) << program_minimizes << program_restores;
            program_restores ? void(ShowWindow(window, SW_RESTORE)) : Do("windowactivate " + id);
            ASSERT_TRUE(both_say(false)) << program_minimizes << program_restores;
            EXPECT_TRUE(Soon([&] { return GetFocus() == field; }));
        }
    EXPECT_TRUE(BothAgreeOn(first_place));
}

TEST_F(RealDesktop, BothSidesMaximiseAndRestore) {
    const auto tell_manager = [&](const std::string& what) {
        OutputOf("wmctrl -i -r " + id + " -b " + what + ",maximized_vert,maximized_horz");
    };
    for (const bool program_maximizes : {true, false})
        for (const bool program_restores : {true, false}) {
            program_maximizes ? void(ShowWindow(window, SW_MAXIMIZE)) : tell_manager("add");
            ASSERT_TRUE(BothAgreeOn(GetWorkArea())) << program_maximizes << program_restores;
            EXPECT_TRUE(
                Soon([&] { return IsZoomed(window) && Has("_NET_WM_STATE", "MAXIMIZED"); }));
            program_restores ? void(ShowWindow(window, SW_RESTORE)) : tell_manager("remove");
            ASSERT_TRUE(BothAgreeOn(first_place)) << program_maximizes << program_restores;
            EXPECT_TRUE(
                Soon([&] { return !IsZoomed(window) && !Has("_NET_WM_STATE", "MAXIMIZED"); }));
        }
    const auto double_click_caption = [&] {
        Do(MoveTo({250, 120}) + "click --repeat 2 --delay 20 1");
        return Soon([&] { return IsZoomed(window); });
    };
    // On a busy machine the manager may keep a press to itself.
    EXPECT_TRUE(double_click_caption() || double_click_caption());
    EXPECT_TRUE(BothAgreeOn(GetWorkArea()));
}

TEST_F(RealDesktop, TheManagerMovesAndSizesWithinTheLimits) {
    // After the first step the program hands over, and hears of no more movements.
    const auto drag = [&](Point from, Point by, const Rect& end) {
        const Point start = from - Point{5, 0};
        PointAt(from);
        Do("mousedown 1");
        PointAt(start);
        WaitForManager();
        Do(MoveTo(start + by));
        EXPECT_TRUE(Soon([&] { return PlaceOnServer() == end; }));
        EXPECT_EQ(GetCursorPos(), start);
        Do("mouseup 1");
        EXPECT_TRUE(BothAgreeOn(end));
        PointAt({end.left + 50, end.bottom - 20});
        EXPECT_TRUE(Soon([] { return GetCapture() == 0 && GetMouseKeys() == 0; }));
    };
    drag({250, 120}, {50, 60}, {150, 160, 550, 460});
    drag({548, 450}, {-300, -250}, MakeRect({150, 160}, smallest)); // Above the round corner.
    EXPECT_TRUE(Heard(WM_EXITSIZEMOVE));
}

TEST_F(RealDesktop, APopupOpensByItsOwnerThoughTheProgramHasNotHeardOfItsMove) {
    constexpr Point inside = {10, 40};
    const auto place_of = [](WindowHandle popup) {
        std::optional<QPoint> place;
        OnDisplayThread([&] {
            for (const QWindow* shown : QGuiApplication::allWindows())
                if (const auto* w = dynamic_cast<const DesktopWindow*>(shown);
                    w && w->handle_of_layer() == popup)
                    place = w->position();
        });
        return place;
    };
    std::promise<void> done;
    RunOnThread(GetWindowThread(window), [&] {
        const auto make_popup = [&] {
            const Point corner = GetWindowRect(window).corner() + inside;
            return CreateWindow({.class_name = frame_class,
                                 .style = WS_POPUP,
                                 .extended_style = WS_EX_NOACTIVATE,
                                 .x = corner.x,
                                 .y = corner.y,
                                 .width = 50,
                                 .height = 50,
                                 .parent = window});
        };
        WindowHandle popup = make_popup(); // Before its owner moves,
        for (const Point moved_to : {Point{220, 170}, Point{160, 130}}) {
            const Point start = Scale(moved_to, GetDensity());
            Do("windowmove " + id + " " + std::to_string(start.x) + " " + std::to_string(start.y));
            EXPECT_TRUE(Soon([&] { return PlaceOnServer().corner() == moved_to; }));
            std::this_thread::sleep_for(
                std::chrono::milliseconds(400)); // The host has reported it.
            ShowWindow(popup, SW_SHOWNA);
            EXPECT_EQ(place_of(popup), QPoint(moved_to.x + inside.x, moved_to.y + inside.y));
            DestroyWindow(popup);
            popup = make_popup(); // and while the program still believes the first place.
        }
        DestroyWindow(popup);
        done.set_value();
    });
    done.get_future().wait();
}

TEST_F(RealDesktop, AMaximisedWindowPulledLooseStaysUnderThePointer) {
    ShowWindow(window, SW_MAXIMIZE);
    const Rect area = GetWorkArea();
    ASSERT_TRUE(BothAgreeOn(area));
    const Point grabbed = {area.left + area.width() * 3 / 4, area.top + 20};
    PointAt(grabbed);
    Do("mousedown 1");
    PointAt(grabbed + Point{0, 30});
    WaitForManager();
    Do(MoveTo(grabbed + Point{0, 100}));
    Do(MoveTo(grabbed + Point{0, 150}) + "mouseup 1");
    const Size size = first_place.size();
    EXPECT_TRUE(BothAgreeOn(MakeRect({grabbed.x - size.width * 3 / 4, area.top + 150}, size)));
    EXPECT_FALSE(IsZoomed(window));
}

TEST_F(RealDesktop, TheManagerHearsOfIconAndTopmost) {
    const std::vector<uint32_t> red(16 * 16, 0xFFFF0000);
    SetWindowIcon(window, {std::make_shared<Icon>(16, 16, red)});
    EXPECT_TRUE(Soon([&] { return Has("-notype 32c _NET_WM_ICON", "16, 16, 4294901760"); }));
    for (const WindowHandle order : {HWND_TOPMOST, HWND_NOTOPMOST}) {
        SetWindowPos(window, order, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
        EXPECT_TRUE(Soon([&] { return Has("_NET_WM_STATE", "ABOVE") == (order == HWND_TOPMOST); }));
    }
}

TEST_F(RealDesktop, TheClipboardGoesBothWays) {
    SetClipboard({{{CF_TEXT, "Été"}}});
    EXPECT_TRUE(Soon([] { return OutputOf("xclip -o -selection clipboard 2>&1") == "Été"; }));
    OutputOf("printf Winter | xclip -selection clipboard >/dev/null 2>&1");
    ASSERT_TRUE(Soon([] { return GetClipboardData(CF_TEXT) == "Winter"; }));
    EXPECT_EQ(GetClipboardData(CF_HDROP), std::nullopt);
    Do("key ctrl+v");
    EXPECT_TRUE(Soon([&] { return GetWindowText(field) == "Winter"; }));
}

TEST_F(RealDesktop, AClipboardOwnerThatHangsHoldsNobodyUp) {
    const std::string owner =
        OutputOf("printf Spring | xclip -quiet -selection clipboard >/dev/null 2>&1 & echo $!");
    ASSERT_TRUE(Soon([] { return GetClipboardData(CF_TEXT) == "Spring"; }));
    for (int hangs = 0; hangs < 2; ++hangs) {
        OutputOf("kill -STOP " + owner);
        const auto start = std::chrono::steady_clock::now();
        for (int questions = 0; questions < 5; ++questions) // As when somebody pastes.
            EXPECT_EQ(GetClipboardData(CF_TEXT), std::nullopt);
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
        OutputOf("kill -CONT " + owner);
        // With this answer it has given all earlier ones, which nobody waits for any more.
        EXPECT_EQ(OutputOf("xclip -o -selection clipboard"), "Spring");
    }
    EXPECT_EQ(GetClipboardData(CF_TEXT), "Spring");
    OutputOf("kill " + owner);
}

TEST_F(RealDesktop, ThePointerChangesWhileTheHomeFolderIsSilent) {
    const std::string home = std::getenv("HOME");
    ASSERT_TRUE(Soon([&] { // All shapes are known.
        const DiskWatch watch(home);
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        return DiskWatch::calls().empty();
    }));
    EXPECT_TRUE(Soon([] {
        SetCursor(CursorShape::wait);
        bool is_shown = false;
        OnDisplayThread([&] {
            const QWindow* focused = QGuiApplication::focusWindow();
            is_shown = focused && focused->cursor().shape() == Qt::WaitCursor;
        });
        return is_shown;
    }));
    const SilentDisk disk(home);
    for (int shape = 0; shape <= static_cast<int>(CursorShape::crop); shape++)
        SetCursor(static_cast<CursorShape>(shape));
    PointAt({300, 300});
}

struct FileCatcher : DropTarget {
    uint32_t DragEnter(const DataObject&, uint32_t, Point, uint32_t) override {
        return DROPEFFECT_COPY;
    }
    uint32_t DragOver(uint32_t, Point, uint32_t) override { return DROPEFFECT_COPY; }
    uint32_t Drop(const DataObject& data, uint32_t, Point, uint32_t) override {
        files = GetDroppedFiles(data);
        dropped = true;
        return DROPEFFECT_COPY;
    }
    std::vector<std::string> files;
    std::atomic<bool> dropped = false;
};

std::string DragSourceCommand() {
    return "'" + SystemPath(GetModuleFileName()) + "' --drag-source";
}

bool BecomesActive(const std::string& title) {
    return Soon(
        [&] { return OutputOf("xdotool getactivewindow getwindowname 2>&1") == title + "\n"; });
}

TEST_F(RealDesktop, FilesAreDroppedAfterASingleMove) {
    const auto catcher = std::make_shared<FileCatcher>();
    RegisterDragDrop(window, catcher);
    const Companion source(DragSourceCommand());
    ASSERT_TRUE(BecomesActive("Ready"));
    Do(MoveTo({650, 150}) + "mousedown 1");
    ASSERT_TRUE(BecomesActive("Dragging"));
    PointAt({300, 300});
    Do("mouseup 1");
    ASSERT_TRUE(Soon([&] { return catcher->dropped.load(); }));
    EXPECT_THAT(catcher->files, testing::ElementsAre(ProgramPath("/tmp/12:30 a.jpg")));
}

TEST_F(RealDesktop, AfterADialogItsOwnerIsActiveAndNoOtherProgram) {
    const Companion other(DragSourceCommand());
    ASSERT_TRUE(BecomesActive("Ready"));
    ASSERT_TRUE(Soon([] { return GetActiveWindow() == 0; }));
    SetWindowText(window, "Owner");
    const std::thread::id thread = GetWindowThread(window);
    WindowHandle dialog = 0;
    RunOnThread(thread, [&] {
        dialog = CreateWindow({.class_name = frame_class,
                               .text = "Dialog",
                               .style = WS_POPUP | WS_CAPTION | WS_VISIBLE,
                               .x = 150,
                               .y = 150,
                               .width = 100,
                               .height = 100,
                               .parent = window});
    });
    ASSERT_TRUE(BecomesActive("Dialog"));
    // Screen readers take the active window for the one that people are in.
    std::vector<QString> active;
    OnDisplayThread([&] {
        for (QWindow* shown : QGuiApplication::allWindows())
            if (const auto* object = QAccessible::queryAccessibleInterface(shown);
                object && object->state().active)
                active.push_back(shown->title());
    });
    EXPECT_THAT(active, testing::ElementsAre("Dialog"));
    RunOnThread(thread, [&] { DestroyWindow(dialog); });
    EXPECT_TRUE(BecomesActive("Owner"));
}

TEST_F(RealDesktop, TheScreenShowsEachPixelOfTheSurface) {
    // One-pixel stripes would be grey after any scaling.
    const int side = 4 * GetDensity();
    std::vector<uint32_t> stripes;
    std::string grey_levels;
    for (int i = 0; i < side * side; i++) {
        stripes.push_back(PixelOf(i % 2 ? white : black));
        grey_levels += i % 2 ? '\xFF' : '\0';
    }
    const Point corner = Scale(ClientToScreen(window, Point{20, 120}), GetDensity());
    const std::string part = std::to_string(side) + "x" + std::to_string(side) + "+" +
                             std::to_string(corner.x) + "+" + std::to_string(corner.y);
    EXPECT_TRUE(Soon([&] {
        GetDC(window)->DrawIcon(Point{20, 120}, Icon(side, side, stripes, GetDensity()));
        return OutputOf("import -window root -crop " + part + " -depth 8 gray:-") == grey_levels;
    }));
}

TEST_F(RealDesktop, ASignalClosesAsTheButtonDoes) {
    raise(SIGTERM);
    EXPECT_TRUE(Soon([&] { return Heard(WM_CLOSE); }));
    Do("key a"); // Somebody is there, so the program is not ended.
    EXPECT_TRUE(Soon([&] { return GetWindowText(field) == "a"; }));
}

TEST(DenseWayland, ToolsLieInTheirOwnerAndDialogsBesideIt) {
    EXPECT_EQ(GetDensity(), 2);
    RegisterFrameClass();
    const auto make = [](const Rect& place, WindowHandle owner) {
        return CreateWindow({.class_name = frame_class,
                             .style = WS_CAPTION,
                             .x = place.left,
                             .y = place.top,
                             .width = place.width(),
                             .height = place.height(),
                             .parent = owner});
    };
    // Its place in its owner; none while it is a window of its own.
    const auto place_in_owner = [](WindowHandle handle) {
        std::optional<QPoint> place;
        OnDisplayThread([&] {
            for (const QWindow* shown : QGuiApplication::allWindows())
                if (const auto* window = dynamic_cast<const DesktopWindow*>(shown);
                    window && window->handle_of_layer() == handle && window->parent())
                    place = window->position();
        });
        return place;
    };
    const WindowHandle owner = make({100, 100, 500, 400}, 0);
    ShowWindow(owner, SW_SHOW);
    const WindowHandle tools = make({100, 400, 300, 500}, owner);
    ShowWindow(tools, SW_SHOWNA);
    EXPECT_TRUE(Soon([&] { return place_in_owner(tools) == QPoint(0, 200); }));
    // Clicks outside the owner might not come, so it lies wholly inside, and the program knows.
    for (const auto& [asked, given] :
         {std::pair(Point{250, 150}, Point{150, 50}), {{450, 550}, {200, 200}}, {{0, 0}, {0, 0}}}) {
        SetWindowPos(tools, 0, asked.x, asked.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        EXPECT_TRUE(Soon([&, corner = given] {
            for (Message message; PeekMessage(message);)
                DispatchMessage(message);
            return place_in_owner(tools) == QPoint(corner.x, corner.y) &&
                   GetWindowRect(tools).corner() == GetWindowRect(owner).corner() + corner;
        }));
    }

    EnableWindow(owner, false);
    const WindowHandle dialog = make({200, 200, 400, 300}, owner);
    ShowWindow(dialog, SW_SHOW);
    EXPECT_EQ(place_in_owner(dialog), std::nullopt);
    DestroyWindow(owner); // With all that it owns.
}

class DragSource : public QRasterWindow {
    void mousePressEvent(QMouseEvent*) override {
        auto files = std::make_unique<QMimeData>();
        files->setData("text/uri-list",
                       "file://localhost/tmp/12:30%20a.jpg\r\nfile://elsewhere/b.jpg\r\n");
        QDrag drag(this);
        drag.setMimeData(files.release());
        QMetaObject::invokeMethod(
            this, [this] { setTitle("Dragging"); }, Qt::QueuedConnection);
        drag.exec(Qt::CopyAction);
    }
};

int RunDragSource(int argc, char** argv) {
    const QGuiApplication application(argc, argv);
    DragSource source;
    source.setTitle("Ready");
    source.setGeometry(600, 100, 100, 100);
    source.show();
    return QGuiApplication::exec();
}

void ChooseTests(const char* tests) {
    if (GTEST_FLAG_GET(filter) == "*")
        GTEST_FLAG_SET(filter, tests);
}

int RunTestsOnDenseWayland(int argc, char** argv) {
    return RunTestsOnWayland(argc, argv, "DenseWayland.*",
                             "weston --backend=headless-backend.so --no-config --scale=2 "
                             "--width=1600 --height=1200 --socket=wayland-1 >/dev/null 2>&1");
}

int RunTestsOnOwnServer(int argc, char** argv, bool dense) {
    ChooseTests("RealDesktop.*");
    const PrivateFolders folders;
    const PrivateDisplay display(folders.system_home(), 800, 600, dense ? 2 : 1);
    return RunOnDesktop(argc, argv,
                        [&] { return GetDensity() == (dense ? 2 : 1) ? RUN_ALL_TESTS() : 1; });
}

} // namespace

int RunTestsOnWayland(int argc, char** argv, const char* tests, const std::string& desktop) {
    const PrivateFolders folders;
    setenv("XDG_RUNTIME_DIR", folders.system_home().c_str(), true);
    const Companion running(desktop);
    const std::string socket = folders.system_home() + "/wayland-1";
    if (!Soon([&] { return access(socket.c_str(), F_OK) == 0; })) {
        std::cerr << "The desktop did not start: " << desktop << '\n';
        return 1;
    }
    setenv("WAYLAND_DISPLAY", "wayland-1", true);
    for (const char* variable : {"QT_QPA_PLATFORM", "QT_SCALE_FACTOR", "DISPLAY"})
        unsetenv(variable);
    ChooseTests(tests);
    return RunOnDesktop(argc, argv, [] { return RUN_ALL_TESTS(); });
}

} // namespace platform

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const std::string_view mode = argc > 1 ? argv[1] : "";
    if (mode == "--drag-source")
        return platform::RunDragSource(argc, argv);
    if (mode == "--wayland")
        return platform::RunTestsOnDenseWayland(argc, argv);
    if (mode == "--two-screens")
        return platform::RunTestsOnTwoScreens(argc, argv);
    return platform::RunTestsOnOwnServer(argc, argv, mode == "--dense");
}
