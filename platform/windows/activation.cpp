// Which window is active and which has the focus.
//
// Windows of other threads hear of it by posted messages: a thread that waits for something else
// must not hold up the one that people work with.

#include <utility>

#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"

namespace platform {
namespace {

bool CanBeActive(const WindowRecord& window) {
    return IsShown(window) && !(window.style & WS_DISABLED) && !window.destroying &&
           !(window.extended_style & WS_EX_NOACTIVATE);
}

// Who takes over when a window goes: its owner, or else whatever is in front.
WindowHandle SuccessorOf(const WindowRecord& window, const TreeLock& tree) {
    if (window.owner && CanBeActive(*window.owner))
        return window.owner->handle;
    for (const WindowRecord* other : tree.desktop().children)
        if (other != &window && other->owner != &window && CanBeActive(*other))
            return other->handle;
    return 0;
}

void NotifyAll(uint32_t message, WParam wparam) {
    for (const WindowHandle window : EnumWindows())
        Notify(window, message, wparam);
}

void MoveFocus(WindowHandle window) {
    if (GetFocus() != window)
        CommitComposition();
    WindowHandle old = 0;
    {
        const TreeLock tree;
        old = std::exchange(GetInputState().focus, window);
    }
    if (old == window)
        return;
    if (old != 0)
        Notify(old, WM_KILLFOCUS, window);
    if (window != 0 && GetFocus() == window)
        Notify(window, WM_SETFOCUS, old);
}

} // namespace

InputState& GetInputState() {
    static InputState& state = *new InputState;
    return state;
}

std::shared_ptr<ThreadQueue> FindInputQueue(WindowHandle window, bool keyboard) {
    const TreeLock tree;
    const InputState& state = GetInputState();
    for (const WindowHandle candidate :
         {keyboard ? state.focus : state.capture, keyboard ? state.active : window, window})
        if (const WindowRecord* record = tree.Find(candidate))
            return record->queue;
    return nullptr;
}

void Activate(WindowHandle window, ActivateKind kind, bool by_host) {
    WindowHandle old = 0;
    bool program_was_active = false;
    {
        const TreeLock tree;
        InputState& state = GetInputState();
        WindowRecord* record = tree.Find(window);
        if (window != 0 && (!record || !IsTopLevel(*record) || !CanBeActive(*record)))
            return;
        old = std::exchange(state.active, window);
        program_was_active = std::exchange(state.program_active, window != 0);
        if (record)
            BringToFront(*record);
    }
    if (old == window && program_was_active == (window != 0))
        return;
    if (old != 0 && old != window) {
        Notify(old, WM_NCACTIVATE, 0);
        Notify(old, WM_ACTIVATE, WA_INACTIVE, static_cast<LParam>(window));
    }
    if (program_was_active != (window != 0))
        NotifyAll(WM_ACTIVATEAPP, window != 0);
    if (window == 0) {
        if (const WindowHandle capture = GetCapture())
            Notify(capture, WM_CANCELMODE);
        return MoveFocus(0);
    }
    if (!by_host)
        GetHost().Activate(window);
    if (GetActiveWindow() != window)
        return; // A handler had other plans.
    Notify(window, WM_NCACTIVATE, 1);
    Notify(window, WM_ACTIVATE, kind, static_cast<LParam>(old));
    // The focus never stays behind in a window that is no longer active.
    const WindowHandle focus = GetFocus();
    if (GetActiveWindow() == window && focus != 0 && GetAncestor(focus, Ancestor::root) != window)
        MoveFocus(window);
}

void LeaveWindow(WindowHandle handle, bool gone) {
    WindowHandle capture = 0;
    WindowHandle next_focus = 0;
    WindowHandle next_active = 0;
    bool had_focus = false;
    std::vector<InputState::LeaveRequest> left;
    bool had_caret = false;
    bool was_active = false;
    {
        const TreeLock tree;
        const WindowRecord* window = tree.Find(handle);
        if (!window)
            return;
        InputState& state = GetInputState();
        const auto holds = [&](WindowHandle other) {
            const WindowRecord* record = tree.Find(other);
            return record && IsWithin(*window, *record);
        };
        if (holds(state.capture))
            capture = std::exchange(state.capture, 0);
        // A button whose click opens a dialog or hides it loses the mouse by that.
        left = state.TakeLeaveRequests(
            [&](const InputState::LeaveRequest& request) { return holds(request.window); });
        // A window that is only disabled, as by a dialog before it, remembers which of its children
        // had the focus when it hears that another one is active. So that one keeps it till then.
        had_focus = gone ? holds(state.focus) : state.focus == handle;
        was_active = gone && state.active == handle;
        if (had_focus && !IsTopLevel(*window) && IsShown(*window->parent))
            next_focus = window->parent->handle;
        if (was_active)
            next_active = SuccessorOf(*window, tree);
        had_caret = gone && holds(state.caret.window);
    }
    TellOfLeaving(left);
    if (had_caret)
        DestroyCaret();
    if (capture != 0)
        Notify(capture, WM_CAPTURECHANGED);
    if (was_active)
        Activate(next_active, WA_ACTIVE, false);
    else if (had_focus)
        MoveFocus(next_focus);
}

void GiveWantedFocus(WindowHandle ready) {
    const WindowHandle top = GetAncestor(ready, Ancestor::root);
    if (top == ready || top != GetActiveWindow())
        return;
    const auto wanted = GetPropAs<WindowHandle>(top, "wanted focus");
    if ((wanted == ready || IsChild(ready, wanted)) && IsWindowVisible(wanted))
        SetFocus(wanted);
}

WindowHandle EnabledPopupOf(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    if (!window || !(window->style & WS_DISABLED))
        return handle;
    if (window->extended_style & WS_EX_TOOLWINDOW && window->owner) // It waits with its owner.
        window = window->owner;
    for (const WindowRecord* other : tree.desktop().children) // The frontmost first.
        if (CanBeActive(*other))
            for (const WindowRecord* owner = other->owner; owner; owner = owner->owner)
                if (owner == window)
                    return other->handle;
    return handle;
}

// ---- What callers ask

WindowHandle GetActiveWindow() {
    const TreeLock tree;
    return GetInputState().active;
}

void SetActiveWindow(WindowHandle window) {
    Activate(GetAncestor(window, Ancestor::root), WA_ACTIVE, false);
}

bool SetForegroundWindow(WindowHandle window) {
    if (IsIconic(window))
        ShowWindow(window, SW_RESTORE);
    SetActiveWindow(EnabledPopupOf(window));
    GetHost().Raise(window);
    return GetActiveWindow() == window;
}

WindowHandle GetFocus() {
    const TreeLock tree;
    return GetInputState().focus;
}

WindowHandle GetFocusedControl() {
    const WindowHandle focus = GetFocus();
    const auto wanted = GetPropAs<WindowHandle>(GetAncestor(focus, Ancestor::root), "wanted focus");
    return IsChild(focus, wanted) ? wanted : focus;
}

WindowHandle SetFocus(WindowHandle window) {
    const WindowHandle old = GetFocus();
    if (window != 0) {
        const WindowHandle top = GetAncestor(window, Ancestor::root);
        bool shown = false;
        {
            const TreeLock tree;
            const WindowRecord* record = tree.Find(window);
            if (!record || record->style & WS_DISABLED)
                return 0;
            shown = IsShown(*record);
        }
        if (!shown) {
            // It gets the focus when it is shown, with its dialog or by itself.
            SetProp(top, "wanted focus", window);
            return 0;
        }
        if (top != GetActiveWindow())
            Activate(top, WA_ACTIVE, false);
        if (top != GetActiveWindow())
            return 0;
        RemoveProp(top, "wanted focus");
    }
    MoveFocus(window);
    return old;
}

} // namespace platform
