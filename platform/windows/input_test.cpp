// Who gets the mouse and the keyboard, and in which form.

#include "platform/windows/host.h"
#include "platform/windows/input_state.h"
#include "platform/windows/windows_test.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Writes down mouse messages as "number hit-code-or-keys x,y".
WindowProcedure TellMouse(Log& log) {
    return [&log](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if ((m >= WM_MOUSEFIRST && m <= WM_MOUSELAST) ||
            (m >= WM_NCMOUSEMOVE && m <= WM_NCMBUTTONDBLCLK) || m == WM_MOUSELEAVE ||
            m == WM_NCMOUSELEAVE) {
            char text[64];
            std::snprintf(text, sizeof text, "%X %d %d,%d", m, static_cast<int>(wp), PointOf(lp).x,
                          PointOf(lp).y);
            log.push_back(text);
        }
        return CallNextProcedure(w, m, wp, lp);
    };
}

WindowProcedure AnswerHitTest(int hit_code) {
    return [hit_code](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        return m == WM_NCHITTEST ? hit_code : CallNextProcedure(w, m, wp, lp);
    };
}

TEST_F(Windows, HitCodesDecideTheFormOfMouseMessages) {
    struct Case {
        int hit_code;
        std::vector<std::string> messages;
    };
    const Case cases[] = {
        {HTCLIENT, {"200 0 10,20", "201 1 10,20", "202 0 10,20"}},
        {HTMENU, {"A0 5 110,120", "A1 5 110,120", "A2 5 110,120"}},
        {100, {"A0 100 110,120", "A1 100 110,120", "A2 100 110,120"}},
        {HTNOWHERE, {}},
    };
    for (const Case& one : cases) {
        log.clear();
        const WindowHandle window = Top(TellMouse(log));
        AddProcedure(window, AnswerHitTest(one.hit_code));
        host.Click({110, 120});
        host.RunUntilIdle();
        EXPECT_EQ(log, one.messages) << one.hit_code;
        DestroyWindow(window);
    }
}

TEST_F(Windows, TheDeepestWindowThatCanGetsTheMouse) {
    const WindowHandle top = Top();
    const WindowHandle pane = Child(top, {0, 0, 100, 100});
    const WindowHandle button = Child(pane, {10, 10, 50, 50});
    const Point over_button = {120, 120};
    EXPECT_EQ(WindowFromPoint(over_button), button);
    EnableWindow(button, false);
    EXPECT_EQ(WindowFromPoint(over_button), pane);
    AddProcedure(pane, AnswerHitTest(HTTRANSPARENT));
    EXPECT_EQ(WindowFromPoint(over_button), top);
    ShowWindow(pane, SW_HIDE);
    EnableWindow(button, true);
    EXPECT_EQ(WindowFromPoint(over_button), top);

    const WindowHandle tip = Top(AnswerHitTest(HTTRANSPARENT));
    EXPECT_EQ(WindowFromPoint(over_button), top);
    DestroyWindow(tip);

    const Region shape = CreateRoundRectRgn(0, 0, 401, 301, 32, 32);
    SetWindowRgn(top, &shape, true);
    EXPECT_EQ(WindowFromPoint({100, 100}), 0u);
    EXPECT_EQ(WindowFromPoint({116, 116}), top);
}

TEST_F(Windows, CaptureTakesEverythingInClientCoordinates) {
    const WindowHandle top = Top();
    Top({}, {600, 100, 700, 200});
    const WindowHandle child = Child(top, {10, 10, 50, 50}, TellMouse(log));
    AddProcedure(child, AnswerHitTest(HTVSCROLL));
    SetCapture(child);
    host.MovePointer({605, 100});
    host.RunUntilIdle();
    host.MovePointer({800, 20}); // Over no window at all: one message from outside.
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("200 0 495,-10", "200 0 690,-90"));
    log.clear();
    DestroyWindow(child);
    EXPECT_EQ(GetCapture(), 0u);
}

TEST_F(Windows, DoubleClicksReplaceTheSecondPress) {
    for (const int hit_code : {HTCLIENT, HTCAPTION}) {
        const WindowHandle window = Top(TellMouse(log));
        // The default caption would start to move the window.
        AddProcedure(window, [](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
            return m == WM_SYSCOMMAND ? 0 : CallNextProcedure(w, m, wp, lp);
        });
        AddProcedure(window, AnswerHitTest(hit_code));
        host.MovePointer({110, 120});
        host.RunUntilIdle();
        log.clear();
        for (int i = 0; i < 3; i++) {
            host.Press();
            host.Release();
        }
        host.AdvanceClock(600);
        host.Press();
        host.RunUntilIdle();
        const char* const presses =
            hit_code == HTCLIENT ? "201 202 203 202 201 202 201" : "A1 A2 A3 A2 A1 A2 A1";
        std::string seen;
        for (const std::string& line : log)
            seen += (seen.empty() ? "" : " ") + line.substr(0, line.find(' '));
        EXPECT_EQ(seen, presses);
        host.Release();
        DestroyWindow(window);
    }
}

TEST_F(Windows, LeavingIsToldOnceToThoseWhoAsked) {
    const WindowHandle top = Top(TellMouse(log));
    Child(top, {100, 0, 200, 100});
    host.MovePointer({110, 110});
    host.RunUntilIdle();
    log.clear();
    TrackMouseEvent(top, TME_LEAVE);
    TrackMouseEvent(top, TME_LEAVE | TME_NONCLIENT); // It is elsewhere already.
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("2A2 0 0,0"));
    log.clear();
    host.MovePointer({220, 110});
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("2A3 0 0,0"));
    log.clear();
    host.MovePointer({110, 110});
    host.RunUntilIdle();
    TrackMouseEvent(top, TME_LEAVE);
    TrackMouseEvent(top, TME_LEAVE | TME_CANCEL);
    log.clear();
    host.MovePointer({900, 900});
    host.RunUntilIdle();
    EXPECT_THAT(log, IsEmpty());
}

TEST_F(Windows, LeavingIsAlsoToldBehindADialogAndToAHiddenWindow) {
    const WindowHandle top = Top(TellMouse(log));
    host.MovePointer({110, 110});
    host.RunUntilIdle();
    TrackMouseEvent(top, TME_LEAVE);
    EnableWindow(top, false);
    Top({}, {600, 100, 700, 200});
    log.clear();
    host.MovePointer({650, 150});
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("2A3 0 0,0"));

    EnableWindow(top, true);
    host.MovePointer({110, 110});
    host.RunUntilIdle();
    TrackMouseEvent(top, TME_LEAVE);
    log.clear();
    ShowWindow(top, SW_HIDE);
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("2A3 0 0,0"));
}

// Nobody has looked at the queue yet when the mouse is gone again.
TEST_F(Windows, AFastMouseIsNotLost) {
    const WindowHandle top = Top(TellMouse(log));
    AddProcedure(top, [](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_MOUSEMOVE)
            TrackMouseEvent(w, TME_LEAVE);
        if (m == WM_LBUTTONDOWN)
            SetCapture(w);
        if (m == WM_LBUTTONUP)
            ReleaseCapture();
        return CallNextProcedure(w, m, wp, lp);
    });
    host.MovePointer({110, 120});
    host.MovePointer({900, 900});
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("200 0 10,20", "2A3 0 0,0"));
    log.clear();
    host.Drag({110, 120}, {900, 900});
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("200 0 10,20", "201 1 10,20", "200 1 800,800", "202 0 800,800"));
    EXPECT_EQ(GetCapture(), 0u);
}

TEST_F(Windows, ActivationAndFocusGoInOrder) {
    const std::map<uint32_t, std::string> focus = {{WM_ACTIVATE, "activate"},
                                                   {WM_NCACTIVATE, "look"},
                                                   {WM_ACTIVATEAPP, "program"},
                                                   {WM_SETFOCUS, "focus"},
                                                   {WM_KILLFOCUS, "no focus"}};
    Top(Tell("a", focus));
    EXPECT_THAT(log, ElementsAre("a:program", "a:look", "a:activate", "a:focus"));
    log.clear();
    const WindowHandle b = Top(Tell("b", focus));
    EXPECT_THAT(
        log, ElementsAre("a:look", "a:activate", "b:look", "b:activate", "a:no focus", "b:focus"));
    log.clear();
    host.SwitchAway();
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("b:look", "b:activate", "b:program", "a:program", "b:no focus"));
    EXPECT_EQ(GetActiveWindow(), 0u);
    log.clear();
    host.SwitchBack();
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("b:program", "a:program", "b:look", "b:activate", "b:focus"));
    log.clear();
    DestroyWindow(b);
    EXPECT_THAT(
        log, ElementsAre("b:look", "b:activate", "a:look", "a:activate", "b:no focus", "a:focus"));
}

TEST_F(Windows, AHiddenWindowGetsTheFocusWhenItIsShown) {
    const WindowHandle top = Top();
    const WindowHandle pane = Child(top, {0, 0, 50, 50});
    const WindowHandle field = Child(pane, {0, 0, 10, 10});
    ShowWindow(pane, SW_HIDE);
    AddProcedure(pane, [=](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_SHOWWINDOW && wp)
            SetFocus(field);
        return CallNextProcedure(w, m, wp, lp);
    });
    ShowWindow(pane, SW_SHOW);
    EXPECT_EQ(GetFocus(), field);

    const WindowHandle other = Child(top, {60, 0, 70, 10});
    ShowWindow(other, SW_HIDE);
    SetFocus(other);
    SetFocus(field); // Somebody changed their mind.
    ShowWindow(other, SW_SHOW);
    EXPECT_EQ(GetFocus(), field);
}

TEST_F(Windows, AModalDialogKeepsItsOwnerFromTheMouse) {
    const WindowHandle owner = Top(TellMouse(log));
    const WindowHandle dialog = Top({}, {600, 100, 700, 200}, WS_POPUP | WS_VISIBLE, owner);
    EXPECT_FALSE(EnableWindow(owner, false));
    EXPECT_TRUE(EnableWindow(owner, false));
    SetActiveWindow(0);
    host.Click({110, 110});
    host.RunUntilIdle();
    EXPECT_THAT(log, IsEmpty());
    EXPECT_EQ(host.beeps, 1);
    EXPECT_EQ(GetActiveWindow(), dialog);
    EnableWindow(owner, true);
    DestroyWindow(dialog);
    EXPECT_EQ(GetActiveWindow(), owner);

    // A second click that came before the dialog, and had already found the owner.
    host.Click({110, 110});
    Message message;
    EXPECT_FALSE(PeekMessage(message, true, 0, WM_TIMER, WM_TIMER));
    EnableWindow(owner, false);
    host.RunUntilIdle();
    EXPECT_THAT(log, IsEmpty());
}

TEST_F(Windows, KeysBecomeLettersOnlyWhenNobodyUsedThemUp) {
    const auto tell = [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if ((m >= WM_KEYFIRST && m <= WM_KEYLAST) || m == WM_IME_STARTCOMPOSITION ||
            m == WM_IME_ENDCOMPOSITION)
            log.push_back(std::to_string(m) + " " + std::to_string(wp));
        return CallNextProcedure(w, m, wp, lp);
    };
    const WindowHandle window = Top(tell);
    host.Type("aé");
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("256 65", "258 97", "257 65", "256 231", "258 233", "257 231"));
    log.clear();

    host.Chord({VK_CONTROL}, 'C');
    Message message;
    while (PeekMessage(message))
        DispatchMessage(message); // As after an accelerator.
    EXPECT_THAT(log, ElementsAre("256 17", "256 67", "257 67", "257 17"));
    log.clear();

    host_event::Composing("に", 3);
    host_event::Text("日本");
    host_event::Composing("", 0);
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("269 0", "258 26085", "258 26412", "270 0"));
    DestroyWindow(window);
}

// A desktop keeps the release of Alt to itself after its own shortcuts, and keyboards on the screen
// send modifiers without a key.
TEST_F(Windows, ModifiersAreThoseThatTheEventsTell) {
    const WindowHandle window = Top([&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_KEYDOWN || m == WM_SYSKEYDOWN)
            log.push_back((m == WM_SYSKEYDOWN ? "alt " : "") +
                          std::string(GetKeyState(VK_SHIFT) < 0 ? "shift " : "") +
                          std::to_string(wp));
        return CallNextProcedure(w, m, wp, lp);
    });
    host.KeyDown(VK_MENU);
    host_event::ModifiersHold(false, false, false);
    host.Key('A');
    host_event::ModifiersHold(true, false, false);
    host.Key('B');
    host_event::ModifiersHold(false, false, false);
    host.Key('C'); // All before the first is handled.
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("alt 18", "65", "shift 66", "67"));
    DestroyWindow(window);
}

TEST_F(Windows, AMaximisedWindowIsPulledLooseByItsCaption) {
    const WindowHandle window = Top({}, {100, 100, 500, 400}, WS_CAPTION | WS_VISIBLE);
    SendMessage(window, WM_SYSCOMMAND, SC_MAXIMIZE);
    const Rect area = GetWorkArea();
    host.MovePointer({area.width() / 2, 10});
    host.Then([&] { host.MovePointer({area.width() / 2, 60}); });
    host.Then([&] { host.Release(); });
    host.Press();
    host.RunUntilIdle();
    EXPECT_FALSE(IsZoomed(window));
    EXPECT_EQ(GetWindowRect(window), MakeRect({area.width() / 2 - 200, 50}, {400, 300}));
}

TEST_F(Windows, F1AndTheRightButtonAskTheParentsToo) {
    const WindowHandle top = Top(Tell("top", {{WM_HELP, "help"}, {WM_CONTEXTMENU, "menu"}}));
    const WindowHandle child = Child(top, {0, 0, 50, 50});
    SetFocus(child);
    host.Key(VK_F1);
    host.Click({110, 110}, host_event::Button::right);
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("top:help", "top:menu"));
    log.clear();
    const WindowHandle box = Top({}, {600, 100, 700, 200}, WS_POPUP | WS_VISIBLE, top);
    host.Key(VK_F1);
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("top:help"));
    DestroyWindow(box);
    log.clear();

    // The caption's question mark asks with the next press, which does nothing else.
    AddProcedure(child, Tell("child", {{WM_LBUTTONDOWN, "press"}, {WM_HELP, "help"}}));
    host.Then([&] { host.Click({110, 110}); });
    SendMessage(top, WM_SYSCOMMAND, SC_CONTEXTHELP);
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre("child:help", "top:help"));
}

TEST_F(Windows, DraggingAnEdgeAsksTheWindowAndCanBeTakenBack) {
    const WindowHandle window =
        Top(Tell("", {{WM_SIZING, "sizing"}, {WM_SIZE, "size"}, {WM_EXITSIZEMOVE, "end"}}),
            {100, 100, 500, 400}, WS_POPUP | WS_VISIBLE | WS_THICKFRAME);
    AddProcedure(window, [](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m == WM_SIZING) // Only widths of whole hundreds.
            FromLParam<Rect>(lp)->right = FromLParam<Rect>(lp)->right / 100 * 100;
        if (m == WM_GETMINMAXINFO)
            FromLParam<MinMaxInfo>(lp)->minimum_track_size = {200, 100};
        return CallNextProcedure(w, m, wp, lp);
    });
    log.clear();
    host.MovePointer({499, 200});
    host.Press();
    host.Then([&] { host.MovePointer({650, 200}); });
    host.Then([&] { host.MovePointer({120, 200}); });
    host.Then([&] { host.Release(); });
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre(":sizing", ":size", ":sizing", ":size", ":sizing", ":end"));
    EXPECT_EQ(GetWindowRect(window), (Rect{100, 100, 300, 400}));

    host.Then([&] { host.MovePointer({0, 0}); });
    host.Then([&] {
        EXPECT_NE(GetWindowRect(window), (Rect{100, 100, 300, 400}));
        host.Key(VK_ESCAPE);
    });
    SendMessage(window, WM_SYSCOMMAND, SC_MOVE + HTCAPTION);
    EXPECT_EQ(GetWindowRect(window), (Rect{100, 100, 300, 400}));
    EXPECT_EQ(GetCapture(), 0u);

    SendMessage(window, WM_SYSCOMMAND, SC_MAXIMIZE);
    EXPECT_TRUE(IsZoomed(window));
    EXPECT_EQ(GetWindowRect(window), GetWorkArea());
    EXPECT_EQ(GetWindowPlacement(window).normal_position, (Rect{100, 100, 300, 400}));
    SendMessage(window, WM_SYSCOMMAND, SC_RESTORE);
    EXPECT_EQ(GetWindowRect(window), (Rect{100, 100, 300, 400}));
}

TEST_F(Windows, TheCaretKeepsInsideItsWindowAndGoesWithIt) {
    const WindowHandle field = Child(Top(), {10, 10, 90, 30});
    SetFocus(field);
    CreateCaret(field, 1, 50);
    ShowCaret(field);
    EXPECT_EQ(host.caret().place, (Rect{10, 10, 11, 30}));
    ASSERT_TRUE(host.caret().visible);
    ShowWindow(field, SW_HIDE);
    EXPECT_FALSE(host.caret().visible);
}

TEST_F(Windows, ThreePixelsDoNotDragAndFourDo) {
    EXPECT_FALSE(IsDragDistance({10, 10}, {13, 7}));
    EXPECT_TRUE(IsDragDistance({10, 10}, {10, 6}));
}

class Basket : public DropTarget {
public:
    explicit Basket(Log& log) : log_(log) {}
    uint32_t DragEnter(const DataObject& data, uint32_t, Point point, uint32_t allowed) override {
        log_.push_back("enter " + std::to_string(point.x));
        takes_ = GetDroppedFiles(data).empty() ? DROPEFFECT_NONE : allowed & DROPEFFECT_COPY;
        return takes_;
    }
    uint32_t DragOver(uint32_t, Point, uint32_t) override {
        log_.push_back("over");
        return takes_;
    }
    void DragLeave() override { log_.push_back("leave"); }
    uint32_t Drop(const DataObject& data, uint32_t, Point, uint32_t) override {
        log_.push_back("drop " + GetDroppedFiles(data).at(0));
        return DROPEFFECT_COPY;
    }

private:
    Log& log_;
    uint32_t takes_ = DROPEFFECT_NONE;
};

TEST_F(Windows, ThingsAreDraggedToTheNearestWindowThatTakesThem) {
    const WindowHandle top = Top();
    const WindowHandle basket = Child(top, {100, 0, 200, 100});
    Child(basket, {0, 0, 50, 50});
    RegisterDragDrop(basket, std::make_shared<Basket>(log));
    const DataObject files = {{MakeFileDrop({"C:\\a.jpg", "C:\\b.jpg"})}};

    // The button went up before the drag could begin.
    EXPECT_EQ(DoDragDrop(top, files, DROPEFFECT_COPY), DROPEFFECT_NONE);

    host.MovePointer({110, 110});
    host.Press();
    host.Then([&] { host.MovePointer({210, 110}); });
    host.Then([&] { host.MovePointer({110, 110}); });
    host.Then([&] { host.MovePointer({215, 110}); });
    host.Then([&] { host.Release(); });
    EXPECT_EQ(DoDragDrop(top, files, DROPEFFECT_COPY | DROPEFFECT_MOVE), DROPEFFECT_COPY);
    EXPECT_THAT(log, ElementsAre("enter 10", "leave", "enter 15", "over", "drop C:\\a.jpg"));

    log.clear();
    EXPECT_EQ(host.DropFrom({120, 120}, files), DROPEFFECT_NONE); // Though the last one was taken.
    EnableWindow(top, false);
    EXPECT_EQ(host.DropFrom({220, 120}, files), DROPEFFECT_NONE);
    EnableWindow(top, true);
    EXPECT_THAT(log, IsEmpty());
    const DataObject text = {{{CF_TEXT, "words"}}};
    host.DropFrom({220, 120}, text);
    EXPECT_THAT(log, ElementsAre("enter 20", "over", "leave"));
}

TEST_F(Windows, WhatTheDesktopSaysOfThePointerCountsWhereOnlyItKnowsPlaces) {
    Log lower_log, upper_log;
    const WindowHandle lower = Top();
    const WindowHandle upper = Top();
    RegisterDragDrop(lower, std::make_shared<Basket>(lower_log));
    RegisterDragDrop(upper, std::make_shared<Basket>(upper_log));
    const Point point = {150, 150};
    const auto know_places = [](bool only_desktop) {
        const TreeLock tree;
        GetInputState().only_desktop_knows_places = only_desktop;
    };
    host_event::PointerMoved(lower, point);
    EXPECT_EQ(WindowFromPoint(point), upper);
    know_places(true);
    EXPECT_EQ(WindowFromPoint(point), lower);
    host_event::ButtonChanged(lower, point, host_event::Button::left, true);
    EXPECT_EQ(WindowFromPoint(point), upper); // A held button keeps the reports to itself.
    host_event::ButtonChanged(lower, point, host_event::Button::left, false);
    know_places(false);
    host.RunUntilIdle();

    BringWindowToTop(upper);
    const auto files = std::make_shared<const DataObject>(DataObject{{MakeFileDrop({"C:\\a"})}});
    host_event::Dropped(lower, point, 0, DROPEFFECT_COPY, files);
    host.RunUntilIdle();
    EXPECT_FALSE(lower_log.empty());
    EXPECT_TRUE(upper_log.empty());
}

TEST_F(Windows, TheClipboardKeepsItsFormatsInOrder) {
    const ClipboardFormat own = RegisterClipboardFormat("Albumist.SupplyPhotos");
    EXPECT_EQ(RegisterClipboardFormat("albumist.supplyphotos"), own);
    EXPECT_EQ(GetClipboardFormatName(own), "Albumist.SupplyPhotos");
    SetClipboard({{{own, std::string("\0x", 2)}, {CF_TEXT, "x"}}});
    EXPECT_THAT(GetClipboardFormats(), ElementsAre(own, CF_TEXT));
    EXPECT_EQ(GetClipboardData(own), std::string("\0x", 2));
    EXPECT_EQ(GetClipboardData(CF_HDROP), std::nullopt);
}

} // namespace
} // namespace platform
