// Where the mouse is, which keys are down, and which windows have the focus and the capture.
// Guarded by the tree's lock.
#pragma once

#include <functional>
#include <vector>

#include "platform/windows/input.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/window_record.h"

namespace platform {

struct InputState {
    bool program_active = false;
    WindowHandle active = 0;
    WindowHandle focus = 0;
    WindowHandle capture = 0;

    WindowHandle pointed_at = 0; // The top-level one that the mouse was reported on last.
    bool only_desktop_knows_places = false; // Of windows. The layer's own are likely ones then.
    WindowHandle hovered = 0;               // The window that got the newest mouse message,
    bool hovered_frame = false;             // in its WM_NC form.
    struct LeaveRequest {
        WindowHandle window = 0;
        bool frame = false;
    };
    std::vector<LeaveRequest> leave_requests;
    // Takes out those that `choose` finds. TellOfLeaving answers them when the lock is gone.
    std::vector<LeaveRequest>
    TakeLeaveRequests(const std::function<bool(const LeaveRequest&)>& choose);

    struct Press {
        WindowHandle window = 0;
        uint32_t message = 0;
        uint32_t time = 0;
        Point point;
    } newest_press; // For double-clicks.

    uint8_t keys_now[256] = {}; // 0x80: down, 1: after an odd number of presses.
    uint8_t keys_at_message[256] = {};
    std::string composition; // What an input method is still making up.

    struct Caret {
        WindowHandle window = 0;
        Size size;
        Point place;
        int hidden = 0; // How often.
    } caret;
};

InputState& GetInputState();
void TellOfLeaving(const std::vector<InputState::LeaveRequest>& requests);

// What the host reported becomes messages: they are added to `ready`.
void TranslateInput(const RawInput& input, std::deque<InputMessage>& ready);
void TranslateMouse(const RawInput& input, std::deque<InputMessage>& ready);
void TranslateKeyboard(const RawInput& input, std::deque<InputMessage>& ready);
// What goes before a mouse message: activation by a press, and the cursor. False when that used the
// message up.
bool PrepareInput(const InputMessage& input);

// The queue that input for a top-level window goes to: that of the capture or of the focus, if any.
std::shared_ptr<ThreadQueue> FindInputQueue(WindowHandle window, bool keyboard);
void SetPointerPlace(Point point);
// WindowFromPoint for a point that the desktop reported with this top-level window.
WindowHandle WindowAtPointer(WindowHandle reported, Point point);

// What a window answered last to a drag or a drop.
uint32_t NewestDropAnswer();

// Makes a window active, or none; `by_host` when the desktop did it already.
void Activate(WindowHandle window, ActivateKind kind, bool by_host);
// Takes capture and focus from a window that can have them no longer. When it is `gone` (hidden or
// at its end) and was active, another one becomes active.
void LeaveWindow(WindowHandle window, bool gone);
// Focus for a child window that was given it before it could be seen and used.
void GiveWantedFocus(WindowHandle ready);
// The enabled window that has taken a disabled one's place, such as its dialog; or itself.
WindowHandle EnabledPopupOf(WindowHandle window);

} // namespace platform
