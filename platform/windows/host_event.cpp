// What hosts report. Everything here only stores and wakes: the display's thread never waits for a
// window.

#include <algorithm>
#include <atomic>
#include <memory>
#include <utility>

#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/move_size.h"
#include "platform/windows/place.h"

namespace platform {
namespace {

RawInput MakeInput(RawInput::Kind kind, WindowHandle window, Point point) {
    RawInput input;
    input.kind = kind;
    input.window = window;
    input.point = point;
    input.time = static_cast<uint32_t>(GetHost().Now());
    input.keys = GetMouseKeys();
    input.alt = GetAsyncKeyState(VK_MENU) < 0;
    return input;
}

void PostMouse(RawInput input) {
    if (const auto queue = FindInputQueue(input.window, false))
        queue->PostInput(std::move(input));
}

void PostKeyboard(RawInput input) {
    if (const auto queue = FindInputQueue(0, true))
        queue->PostInput(std::move(input));
}

// In order with the queue's other input.
void PostWorkTo(ThreadQueue& queue, WindowHandle window, std::function<void()> call) {
    RawInput input = MakeInput(RawInput::Kind::work, window, {});
    input.call = std::move(call);
    queue.PostInput(std::move(input));
}

// On the window's thread.
void PostWork(WindowHandle window, std::function<void()> call) {
    if (const auto queue = ThreadQueue::Of(window))
        PostWorkTo(*queue, window, std::move(call));
}

// Cancels what is open over the window, then closes it. A dialog that stays, such as one with a
// question of its own, is not asked again. While the program starts, the window may be a splash or
// a question; when it has gone, those that came after it are closed too.
void CloseAfterDialogs(WindowHandle window, std::vector<WindowHandle> asked) {
    const WindowHandle popup = EnabledPopupOf(window);
    if (popup == window || std::ranges::count(asked, popup)) {
        host_event::CloseRequested(window);
        PostWorkTo(ThreadQueue::Current(), 0, [window] {
            if (!IsWindow(window))
                host_event::EndRequested();
        });
        return;
    }
    asked.push_back(popup);
    SendMessage(popup, WM_CLOSE); // It posts its answer, which comes before the work below.
    PostWork(window, [window, asked] { CloseAfterDialogs(window, asked); });
}

// Hidden windows are helpers, unless the program shows none at all.
std::vector<WindowHandle> MainWindows() {
    std::vector<WindowHandle> windows = EnumWindows();
    std::erase_if(windows, [](WindowHandle window) {
        return GetOwner(window) != 0 || GetWindowExStyle(window) & WS_EX_NOACTIVATE;
    });
    if (std::ranges::any_of(windows, IsWindowVisible))
        std::erase_if(windows, std::not_fn(IsWindowVisible));
    return windows;
}

void AskMainWindows(uint32_t message, std::function<void(bool all_agree)> answer) {
    struct Question {
        explicit Question(std::function<void(bool)> answer) : answer(std::move(answer)) {}
        Question(const Question&) = delete;
        ~Question() { answer(all_agree); }
        const std::function<void(bool)> answer;
        std::atomic<bool> all_agree = true;
    };
    // The last window that lets go of it, by its answer or its end, completes the answer.
    const auto question = std::make_shared<Question>(std::move(answer));
    for (const WindowHandle window : MainWindows())
        PostWork(window, [window, message, question] {
            if (!SendMessage(window, message))
                question->all_agree = false;
        });
}

void SetKey(uint32_t key, bool down) {
    const TreeLock tree;
    uint8_t& state = GetInputState().keys_now[key & 0xFF];
    const bool was_down = state & 0x80;
    if (down && !was_down)
        state ^= 1; // Every press switches it on or off.
    state = static_cast<uint8_t>((state & 1) | (down ? 0x80 : 0));
}

} // namespace

namespace host_event {

void PointerMoved(WindowHandle window, Point point) {
    SetPointerPlace(point);
    {
        const TreeLock tree;
        GetInputState().pointed_at = window;
    }
    PostMouse(MakeInput(RawInput::Kind::move, window, point));
}

void PointerLeft(Point point) {
    SetPointerPlace(point);
    WindowHandle left = 0; // Its thread may not have heard yet that the mouse came.
    {
        const TreeLock tree;
        left = std::exchange(GetInputState().pointed_at, 0);
    }
    PostMouse(MakeInput(RawInput::Kind::leave, left, point));
}

void ButtonChanged(WindowHandle window, Point point, Button button, bool pressed) {
    SetPointerPlace(point);
    SetKey(button == Button::left    ? VK_LBUTTON
           : button == Button::right ? VK_RBUTTON
                                     : VK_MBUTTON,
           pressed);
    RawInput input = MakeInput(RawInput::Kind::button, window, point);
    input.pressed_button = button;
    input.pressed = pressed;
    PostMouse(std::move(input));
}

void Wheel(WindowHandle window, Point point, int turn) {
    SetPointerPlace(point);
    RawInput input = MakeInput(RawInput::Kind::wheel, window, point);
    input.turn = turn;
    const auto queue = FindInputQueue(window, true);
    if (queue)
        queue->PostInput(std::move(input));
}

void Key(uint32_t key, bool pressed, bool repeated, const std::string& text) {
    SetKey(key, pressed);
    RawInput input = MakeInput(RawInput::Kind::key, 0, GetCursorPos());
    input.key = key;
    input.pressed = pressed;
    input.repeated = repeated;
    input.text = text;
    PostKeyboard(std::move(input));
}

void ModifiersHold(bool shift, bool control, bool alt) {
    SetKey(VK_SHIFT, shift);
    SetKey(VK_CONTROL, control);
    SetKey(VK_MENU, alt);
}

void Text(const std::string& text) {
    RawInput input = MakeInput(RawInput::Kind::text, 0, GetCursorPos());
    input.text = text;
    PostKeyboard(std::move(input));
}

void Composing(const std::string& text, size_t cursor) {
    RawInput input = MakeInput(RawInput::Kind::composing, 0, GetCursorPos());
    input.text = text;
    input.cursor = cursor;
    PostKeyboard(std::move(input));
}

void LanguageChanged(uint16_t language) {
    if (const WindowHandle focus = GetFocus())
        PostMessage(focus, WM_INPUTLANGCHANGEREQUEST, 0, language);
}

void CloseRequested(WindowHandle window) {
    PostWork(window, [window] {
        const WindowHandle popup = EnabledPopupOf(window);
        if (popup == window)
            PostMessage(window, WM_SYSCOMMAND, SC_CLOSE, MakeLong(GetCursorPos()));
        else
            Activate(popup, WA_ACTIVE, false); // A dialog has to be answered first.
    });
}

void Activated(WindowHandle window) {
    WindowHandle receiver = window;
    if (receiver == 0) {
        const TreeLock tree;
        receiver = GetInputState().active;
    }
    PostWork(receiver, [window] {
        const WindowHandle popup = EnabledPopupOf(window);
        Activate(popup, WA_ACTIVE, popup == window);
    });
}

void Placed(WindowHandle window, const Rect& place, bool maximized) {
    PostWork(window, [=] { PlaceByHost(window, place, maximized); });
}

void Minimized(WindowHandle window, bool minimized) {
    PostWork(window, [=] { TakeHostMinimized(window, minimized); });
}

void MoveSizeEnded(WindowHandle window) {
    PostWork(window, [window] { EndMoveSize(window); });
}

void ScreensChanged() {
    for (const WindowHandle window : EnumWindows())
        PostMessage(window, WM_SETTINGCHANGE);
}

void AskToEnd(std::function<void(bool may_end)> answer) {
    AskMainWindows(WM_QUERYENDSESSION, std::move(answer));
}

void EndUnanswered(std::function<void()> end) {
    AskMainWindows(WM_ENDSESSION, [end = std::move(end)](bool) { end(); });
}

void EndRequested() {
    for (const WindowHandle window : MainWindows())
        PostWork(window, [window] {
            SendMessage(window, WM_QUERYENDSESSION);
            if (const WindowHandle capture = GetCapture())
                Notify(capture, WM_CANCELMODE); // An open menu.
            if (IsIconic(window))
                ShowWindow(window, SW_RESTORE); // It may have a question.
            CloseAfterDialogs(window, {});
        });
}

void DisplayLost() {
    for (const WindowHandle window : MainWindows())
        PostMessage(window, WM_ENDSESSION);
    // The main windows end the program; whatever waits for an answer is told to give up first.
    for (const WindowHandle window : EnumWindows()) {
        PostMessage(window, WM_CANCELMODE);
        PostMessage(window, WM_CLOSE);
    }
}

} // namespace host_event
} // namespace platform
