#include "platform/controls/control.h"

#include "platform/draw/screen_font.h"

namespace platform {

namespace {

constexpr uintptr_t hold_timer = 0x484F4C44; // None that a procedure in front would choose.
constexpr int pause_before_repeats = 300;    // In milliseconds, like the next one.
constexpr int pause_between_repeats = 50;

} // namespace

LResult Control::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_SETFONT:
        Default(message, wparam, lparam);
        FontChanged();
        return 0;
    case WM_SETTEXT:
        Default(message, wparam, lparam);
        TextChanged();
        return 1;
    case WM_ENABLE:
        EnableChanged();
        return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        FocusChanged(message == WM_SETFOCUS);
        return 0;
    case WM_ERASEBKGND:
        return 1;
    case WM_PAINT:
        Paint();
        return 0;
    case WM_TIMER:
        if (wparam == hold_timer) {
            SetTimer(window_, hold_timer, pause_between_repeats);
            Repeat();
        }
        return 0;
    case WM_LBUTTONUP:
        if (holds_mouse_)
            ReleaseCapture();
        return 0;
    case WM_CAPTURECHANGED:
        KillTimer(window_, hold_timer);
        if (std::exchange(holds_mouse_, false))
            Released();
        return 0;
    default:
        return Default(message, wparam, lparam);
    }
}

void Control::HoldMouse(bool repeat) {
    SetCapture(window_);
    holds_mouse_ = true;
    if (repeat)
        SetTimer(window_, hold_timer, pause_before_repeats);
}

int Control::LineHeight() const {
    return ScreenFont::Of(font())->line_height();
}

LResult Control::Command(int notice) const {
    return SendMessage(
        parent(), WM_COMMAND,
        static_cast<WParam>(MakeLong(static_cast<int>(GetDlgCtrlID(window_)), notice)),
        static_cast<LParam>(window_));
}

BrushHandle Control::AskColours(uint32_t message, DeviceContext& context) const {
    const LResult answer = SendMessage(parent(), message, reinterpret_cast<WParam>(&context),
                                       static_cast<LParam>(window_));
    // A parent without an opinion gets what every window would answer.
    return reinterpret_cast<BrushHandle>(
        answer ? answer : DefWindowProc(window_, message, reinterpret_cast<WParam>(&context), 0));
}

} // namespace platform
