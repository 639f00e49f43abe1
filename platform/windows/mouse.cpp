// The mouse: which window gets its messages and in which form, the capture, the cursor, and
// requests to hear when it leaves.

#include <algorithm>
#include <atomic>
#include <utility>

#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

// Asked for with every posted message, so it has no lock: x in the upper half, y in the lower.
std::atomic<uint64_t> pointer_place = 0;

bool Covers(const WindowRecord& window, Point from_corner) {
    return OwnRect(window).Contains(from_corner) &&
           (!window.shape || window.shape->Contains(from_corner));
}

bool Includes(const std::vector<WindowHandle>& windows, WindowHandle window) {
    return std::find(windows.begin(), windows.end(), window) != windows.end();
}

// The deepest visible and enabled window at a point from the window's corner, other than those that
// said they are transparent.
WindowRecord* DeepestAt(WindowRecord& window, Point point,
                        const std::vector<WindowHandle>& transparent) {
    if (!(window.style & WS_VISIBLE) || window.style & WS_DISABLED || !Covers(window, point))
        return nullptr;
    if (window.client.Contains(point))
        for (WindowRecord* child : window.children)
            if (WindowRecord* found = DeepestAt(
                    *child, point - window.client.corner() - child->place.corner(), transparent))
                return found;
    return Includes(transparent, window.handle) ? nullptr : &window;
}

struct Target {
    WindowHandle window = 0;
    int hit_code = HTNOWHERE;
};

WindowHandle TopLevelAt(Point point, const std::vector<WindowHandle>& transparent = {}) {
    const TreeLock tree;
    for (const WindowRecord* window : tree.desktop().children)
        if (IsShown(*window) && Covers(*window, point - window->place.corner()) &&
            !Includes(transparent, window->handle))
            return window->handle;
    return 0;
}

// Asks the windows at a point, from the front to the back, which of them has it.
Target FindTarget(WindowHandle top, Point point) {
    std::vector<WindowHandle> transparent;
    for (;;) {
        Target target;
        bool own_thread = true;
        {
            const TreeLock tree;
            WindowRecord* window = tree.Find(top);
            if (window)
                window = DeepestAt(*window, point - window->place.corner(), transparent);
            if (window) {
                target.window = window->handle;
                own_thread = window->queue->IsCurrent();
            }
        }
        if (target.window == 0) {
            // A tip lets the mouse through to the window that it lies over.
            top = Includes(transparent, top) ? TopLevelAt(point, transparent) : 0;
            if (top == 0)
                return {};
            continue;
        }
        target.hit_code = HTCLIENT;
        if (own_thread)
            target.hit_code =
                static_cast<int>(SendMessage(target.window, WM_NCHITTEST, 0, MakeLong(point)));
        if (target.hit_code != HTTRANSPARENT)
            return target;
        transparent.push_back(target.window);
    }
}

// A desktop goes on telling the pressed window about the mouse when that is over another one.
WindowHandle TopLevelAt(WindowHandle reported, Point point) {
    return GetWindowRect(reported).Contains(point) ? reported : TopLevelAt(point);
}

// Where only the desktop knows the places of windows, it also knows best which one is below the
// pointer. While a button is held, though, it names the one that was pressed.
WindowHandle ReportedAt(Point point) {
    constexpr uint32_t buttons = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON;
    const bool is_pointer = point == GetCursorPos() && !(GetMouseKeys() & buttons);
    const TreeLock tree;
    const InputState& state = GetInputState();
    const WindowRecord* window = tree.Find(state.pointed_at);
    return state.only_desktop_knows_places && is_pointer && window && IsShown(*window)
               ? window->handle
               : 0;
}

void SetHovered(WindowHandle window, bool frame) {
    std::vector<InputState::LeaveRequest> left;
    {
        const TreeLock tree;
        InputState& state = GetInputState();
        state.hovered = window;
        state.hovered_frame = frame;
        left = state.TakeLeaveRequests([&](const InputState::LeaveRequest& request) {
            return request.window != window || request.frame != frame;
        });
    }
    TellOfLeaving(left);
}

// The client form of the message.
uint32_t MessageOf(const RawInput& input) {
    if (input.kind != RawInput::Kind::button)
        return WM_MOUSEMOVE;
    const uint32_t press = input.pressed_button == host_event::Button::left    ? WM_LBUTTONDOWN
                           : input.pressed_button == host_event::Button::right ? WM_RBUTTONDOWN
                                                                               : WM_MBUTTONDOWN;
    return press + (input.pressed ? 0 : 1);
}

// A second press at the same place becomes a double-click; a third one starts anew.
uint32_t CountPresses(uint32_t message, WindowHandle window, const RawInput& input) {
    const TreeLock tree;
    InputState::Press& newest = GetInputState().newest_press;
    const Point distance = input.point - newest.point;
    const bool second = newest.message == message && newest.window == window &&
                        input.time - newest.time <= system_metrics.double_click &&
                        std::abs(distance.x) < system_metrics.drag_width &&
                        std::abs(distance.y) < system_metrics.drag_height;
    newest = {window, second ? 0 : message, input.time, input.point};
    return second ? message + 2 : message;
}

// A press on a window that waits for a dialog shows that dialog.
void RefusePress(WindowHandle window) {
    MessageBeep();
    const WindowHandle popup = EnabledPopupOf(window);
    if (popup != window)
        Activate(popup, WA_ACTIVE, false);
}

// The wheel turns what the pointer is on. While something holds the mouse, such as an open list or
// a drag, and over a window that waits for a dialog, it goes where the keys go.
void TranslateWheel(const RawInput& input, std::deque<InputMessage>& ready) {
    WindowHandle window =
        GetCapture() ? 0 : FindTarget(TopLevelAt(input.window, input.point), input.point).window;
    if (window == 0)
        window = GetFocus();
    const WParam wparam = static_cast<WParam>(MakeLong(static_cast<int>(input.keys), input.turn));
    if (window)
        ready.push_back({.message = {window, WM_MOUSEWHEEL, wparam, MakeLong(input.point),
                                     input.time, input.point},
                         .captured = true});
}

// A point just outside the window, for a capture whose pointer left it.
Point OutsideOf(WindowHandle window, Point point) {
    const Rect rect = GetWindowRect(GetAncestor(window, Ancestor::root));
    if (rect.Contains(point))
        point.x = point.x - rect.left < rect.right - point.x ? rect.left - 1 : rect.right;
    return point;
}

} // namespace

std::vector<InputState::LeaveRequest>
InputState::TakeLeaveRequests(const std::function<bool(const LeaveRequest&)>& choose) {
    std::vector<LeaveRequest> taken;
    std::erase_if(leave_requests, [&](const LeaveRequest& request) {
        const bool chosen = choose(request);
        if (chosen)
            taken.push_back(request);
        return chosen;
    });
    return taken;
}

void TellOfLeaving(const std::vector<InputState::LeaveRequest>& requests) {
    for (const InputState::LeaveRequest& request : requests)
        PostMessage(request.window, request.frame ? WM_NCMOUSELEAVE : WM_MOUSELEAVE);
}

void TranslateMouse(const RawInput& input, std::deque<InputMessage>& ready) {
    if (input.kind == RawInput::Kind::wheel)
        return TranslateWheel(input, ready);
    const WindowHandle capture = GetCapture();
    Point point = input.point;
    Target target = {capture, HTCLIENT};
    if (capture == 0)
        target = input.kind == RawInput::Kind::leave
                     ? Target()
                     : FindTarget(TopLevelAt(input.window, point), point);
    else if (input.kind == RawInput::Kind::leave)
        point = OutsideOf(capture, point);
    SetHovered(target.window, target.hit_code != HTCLIENT);
    if (target.window == 0 && input.kind == RawInput::Kind::button && input.pressed)
        RefusePress(input.window);
    if (target.window == 0 || target.hit_code == HTNOWHERE || target.hit_code == HTERROR)
        return;

    uint32_t message = MessageOf(input);
    if (input.kind == RawInput::Kind::button && input.pressed)
        message = CountPresses(message, target.window, input);
    InputMessage mouse;
    mouse.hit_code = target.hit_code;
    mouse.captured = capture != 0;
    mouse.message = {target.window, message,
                     input.keys,    MakeLong(ScreenToClient(target.window, point)),
                     input.time,    point};
    if (target.hit_code != HTCLIENT) {
        mouse.message.message = message - WM_MOUSEMOVE + WM_NCMOUSEMOVE;
        mouse.message.wparam = static_cast<WParam>(target.hit_code);
        mouse.message.lparam = MakeLong(point);
    }
    ready.push_back(std::move(mouse));
}

bool PrepareInput(const InputMessage& input) {
    const Message& message = input.message;
    const bool in_frame =
        message.message >= WM_NCMOUSEMOVE && message.message <= WM_NCMBUTTONDBLCLK;
    const uint32_t client_form =
        in_frame ? message.message - WM_NCMOUSEMOVE + WM_MOUSEMOVE : message.message;
    if (input.captured || client_form < WM_MOUSEFIRST || client_form > WM_MOUSELAST)
        return true;
    const LParam what = MakeLong(input.hit_code, static_cast<int>(client_form));
    const bool press = client_form != WM_MOUSEMOVE && (client_form - WM_MOUSEMOVE) % 3 != 2;
    const WindowHandle top = GetAncestor(message.window, Ancestor::root);
    // The window may have come to wait for a dialog since the message found it.
    if (!IsWindowEnabled(message.window) || !IsWindowEnabled(top))
        return false;
    bool keep = true;
    if (press && top != GetActiveWindow() && !(GetWindowExStyle(top) & WS_EX_NOACTIVATE)) {
        const LResult answer = SendMessage(message.window, WM_MOUSEACTIVATE, top, what);
        if (answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT)
            Activate(top, WA_CLICKACTIVE, false);
        keep = answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
    }
    SendMessage(message.window, WM_SETCURSOR, message.window, what);
    return keep && IsWindow(message.window);
}

// ---- What callers ask

void SetPointerPlace(Point point) {
    pointer_place = static_cast<uint64_t>(static_cast<uint32_t>(point.x)) << 32 |
                    static_cast<uint32_t>(point.y);
}

Point GetCursorPos() {
    const uint64_t place = pointer_place;
    return {static_cast<int32_t>(place >> 32), static_cast<int32_t>(place)};
}

void SetCursorPos(Point point) {
    SetPointerPlace(point);
    GetHost().SetPointer(point);
}

CursorShape SetCursor(CursorShape shape) {
    static std::atomic<CursorShape> current = CursorShape::arrow;
    const CursorShape old = current.exchange(shape);
    if (old != shape)
        GetHost().SetCursor(shape);
    return old;
}

WindowHandle WindowFromPoint(Point point) {
    return WindowAtPointer(ReportedAt(point), point);
}

WindowHandle WindowAtPointer(WindowHandle reported, Point point) {
    return FindTarget(TopLevelAt(reported, point), point).window;
}

bool IsDragDistance(Point start, Point now) {
    return std::abs(now.x - start.x) >= system_metrics.drag_width ||
           std::abs(now.y - start.y) >= system_metrics.drag_height;
}

bool FollowsPress() {
    const TreeLock tree;
    return GetMessageTime() - GetInputState().newest_press.time <= system_metrics.double_click;
}

void SetCapture(WindowHandle window) {
    WindowHandle old = 0;
    {
        const TreeLock tree;
        if (window != 0 && !tree.Find(window))
            return;
        old = std::exchange(GetInputState().capture, window);
    }
    if (old != 0 && old != window)
        Notify(old, WM_CAPTURECHANGED, 0, static_cast<LParam>(window));
}

void ReleaseCapture() {
    SetCapture(0);
}

WindowHandle GetCapture() {
    const TreeLock tree;
    return GetInputState().capture;
}

void GrabPointer(WindowHandle popup, bool grab) {
    GetHost().Grab(popup, grab);
}

void TrackMouseEvent(WindowHandle window, uint32_t flags) {
    const bool frame = flags & TME_NONCLIENT;
    // A window that has appeared under a resting mouse has had no message of it yet.
    const bool lies_under_mouse = !frame && WindowFromPoint(GetCursorPos()) == window;
    bool elsewhere = false;
    {
        const TreeLock tree;
        InputState& state = GetInputState();
        if (!(flags & TME_LEAVE) || !tree.Find(window))
            return;
        std::erase_if(state.leave_requests, [&](const InputState::LeaveRequest& request) {
            return request.window == window && request.frame == frame;
        });
        if (flags & TME_CANCEL)
            return;
        elsewhere = state.hovered == window ? state.hovered_frame != frame : !lies_under_mouse;
        if (!elsewhere)
            state.leave_requests.push_back({window, frame});
    }
    if (elsewhere)
        PostMessage(window, frame ? WM_NCMOUSELEAVE : WM_MOUSELEAVE);
}

} // namespace platform
