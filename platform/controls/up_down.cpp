#include "platform/controls/up_down.h"

#include <utility>

#include "platform/base/number.h"
#include "platform/controls/calls.h"
#include "platform/controls/theme.h"

namespace platform {
namespace {

class UpDown : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    enum Arrow { none, up, down };

    Rect PlaceOf(Arrow arrow) const;
    Arrow ArrowAt(Point point) const;
    WindowHandle SetBuddy(WindowHandle buddy);
    void StandInBuddy();
    int64_t BuddyNumber() const;
    int InRange(int64_t position) const;
    int SetPosition(int64_t position);
    void ShowInBuddy() const;
    void Step(Arrow arrow);
    void Press(Point point);
    void Released() override;
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void Repeat() override;

    int minimum_ = 100; // So the upper arrow counts down until a range is set.
    int maximum_ = 0;
    int position_ = 0;
    WindowHandle buddy_ = 0;
    Rect whole_buddy_;   // Its place before it made room,
    Rect smaller_buddy_; // and since then.
    ProcedureId buddy_keys_ = 0;
    Arrow pressed_ = none;
    Arrow hot_ = none;
};

LResult UpDown::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_CREATE:
        if (Has(UDS_AUTOBUDDY))
            SetBuddy(GetPreviousSibling(window()));
        return 0;
    case WM_DESTROY:
        RemoveProcedure(buddy_, std::exchange(buddy_keys_, 0));
        return 0;
    case UDM_SETRANGE32:
        minimum_ = static_cast<int>(wparam);
        maximum_ = static_cast<int>(lparam);
        return 0;
    case UDM_GETRANGE32:
        if (wparam)
            *reinterpret_cast<int*>(wparam) = minimum_;
        if (lparam)
            *FromLParam<int>(lparam) = maximum_;
        return 0;
    case UDM_SETPOS:
        return SetPosition(static_cast<int>(lparam));
    case UDM_GETPOS:
        return position_;
    case UDM_SETBUDDY:
        return static_cast<LResult>(SetBuddy(wparam));
    case UDM_GETBUDDY:
        return static_cast<LResult>(buddy_);
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        Press(PointOf(lparam));
        return 0;
    case WM_MOUSEMOVE:
        TrackMouseEvent(window(), TME_LEAVE);
        hot_ = ArrowAt(PointOf(lparam));
        Redraw();
        return 0;
    case WM_MOUSELEAVE:
        hot_ = none;
        Redraw();
        return 0;
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

void UpDown::Repeat() {
    if (ArrowAt(ScreenToClient(window(), GetCursorPos())) == pressed_)
        Step(pressed_);
}

Rect UpDown::PlaceOf(Arrow arrow) const {
    const Rect all = client();
    const int middle = all.height() / 2;
    return arrow == up ? Rect{0, 0, all.right, middle} : Rect{0, middle, all.right, all.bottom};
}

UpDown::Arrow UpDown::ArrowAt(Point point) const {
    return PlaceOf(up).Contains(point) ? up : PlaceOf(down).Contains(point) ? down : none;
}

WindowHandle UpDown::SetBuddy(WindowHandle buddy) {
    RemoveProcedure(buddy_, std::exchange(buddy_keys_, 0));
    const WindowHandle old = std::exchange(buddy_, buddy);
    if (old != buddy)
        smaller_buddy_ = {};
    if (!IsWindow(buddy))
        return old;
    StandInBuddy();
    if (Has(UDS_ARROWKEYS))
        buddy_keys_ = AddProcedure(
            buddy, [this](WindowHandle w, uint32_t message, WParam wparam, LParam lparam) {
                if (message != WM_KEYDOWN || (wparam != VK_UP && wparam != VK_DOWN))
                    return CallNextProcedure(w, message, wparam, lparam);
                if (IsEnabled())
                    Step(wparam == VK_UP ? up : down);
                return LResult{0};
            });
    return old;
}

// A layout attaches the buddy again after it has placed it; one that was not placed anew has made
// room already.
void UpDown::StandInBuddy() {
    if (!Has(UDS_ALIGNRIGHT))
        return;
    Rect buddy = GetPlaceInParent(buddy_);
    if (buddy == smaller_buddy_)
        buddy = whole_buddy_;
    whole_buddy_ = buddy;
    Rect own = buddy;
    own.left = buddy.right = own.right - system_metrics.scroll_width;
    smaller_buddy_ = buddy;
    MoveWindow(buddy_, buddy);
    MoveWindow(window(), own);
}

int64_t UpDown::BuddyNumber() const {
    if (!Has(UDS_SETBUDDYINT) || !IsWindow(buddy_))
        return position_;
    return ReadInteger(GetWindowText(buddy_)).value_or(position_);
}

int UpDown::InRange(int64_t position) const {
    const auto [low, high] = std::minmax(minimum_, maximum_);
    return static_cast<int>(std::clamp<int64_t>(position, low, high));
}

int UpDown::SetPosition(int64_t position) {
    const int old = std::exchange(position_, InRange(position));
    ShowInBuddy();
    return old;
}

// A text that stands there already is not set again: its owner may answer by setting the position.
// What is typed after another one was set is a new number.
void UpDown::ShowInBuddy() const {
    const std::string text = std::to_string(position_);
    if (!Has(UDS_SETBUDDYINT) || !IsWindow(buddy_) || GetWindowText(buddy_) == text)
        return;
    SetWindowText(buddy_, text);
    if (GetFocus() == buddy_)
        SelectAllInField(buddy_);
}

void UpDown::Step(Arrow arrow) {
    const int direction = minimum_ <= maximum_ ? 1 : -1;
    SetPosition(BuddyNumber() + (arrow == up ? direction : -direction));
    SendMessage(parent(), WM_VSCROLL, static_cast<WParam>(MakeLong(SB_THUMBPOSITION, position_)),
                static_cast<LParam>(window()));
}

void UpDown::Press(Point point) {
    pressed_ = ArrowAt(point);
    if (pressed_ == none)
        return;
    if (IsWindow(buddy_) && IsWindowEnabled(buddy_))
        SetFocus(buddy_);
    HoldMouse(true);
    Redraw();
    Step(pressed_);
}

void UpDown::Released() {
    pressed_ = none;
    Redraw();
    SendMessage(parent(), WM_VSCROLL, static_cast<WParam>(MakeLong(SB_ENDSCROLL, position_)),
                static_cast<LParam>(window()));
}

void UpDown::Describe(Accessible& object) {
    object.role = AccessibleRole::spin_button;
    object.range = {minimum_, maximum_, InRange(BuddyNumber())};
}

void UpDown::Paint(DeviceContext& context) {
    const Theme& theme = GetTheme();
    for (const Arrow arrow : {up, down}) {
        const Rect place = PlaceOf(arrow);
        context.FillRect(place, pressed_ == arrow              ? theme.pressed
                                : hot_ == arrow && IsEnabled() ? theme.hot
                                                               : theme.field);
        DrawArrow(context, place, arrow == up ? Direction::up : Direction::down,
                  IsEnabled() ? theme.text : theme.grey_text);
    }
    context.FrameRect(client(), CreateSolidBrush(theme.line));
}

} // namespace

void RegisterUpDown() {
    RegisterControl<UpDown>("msctls_updown32");
}

} // namespace platform
