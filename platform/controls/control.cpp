#include "platform/controls/control.h"

#include "platform/controls/tool_tip.h"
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
    case WM_GETOBJECT:
        CompleteDescription(*FromLParam<Accessible>(lparam));
        return 1;
    case WM_ERASEBKGND:
        return 1;
    case WM_PAINT:
        Paint(*BeginPaint(window_).context);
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

void Control::CompleteDescription(Accessible& object) {
    SetLabel(object, GetWindowText(window_));
    Describe(object);
    if (!object.name.empty())
        return;
    // A button with a picture only is named by its tool tip, which any window around it may know.
    ToolTipText tip;
    tip.id = window_;
    tip.code = TTN_NEEDTEXT;
    tip.flags = TTF_IDISHWND;
    for (WindowHandle asked = parent(); asked != 0 && tip.text.empty(); asked = GetParent(asked))
        SendMessage(asked, WM_NOTIFY, tip.id, AsLParam(&tip));
    object.name = tip.text;
}

int Control::WheelLines(WParam wparam) {
    constexpr int notch = 120;
    return -static_cast<int16_t>(HighWord(wparam)) / notch * system_metrics.wheel_lines;
}

void Control::AddItem(Accessible& list, std::string name, const Rect& place, bool selected,
                      bool focused) const {
    Accessible& item = list.parts.emplace_back();
    item.role = AccessibleRole::item;
    item.name = std::move(name);
    item.window = window_;
    item.place = ClientToScreen(window_, Intersect(place, client()));
    item.enabled = list.enabled;
    item.takes_focus = true;
    item.selected = selected;
    item.has_focus = focused && HasFocus();
    if (item.has_focus)
        list.has_focus = false;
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
