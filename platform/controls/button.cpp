#include "platform/controls/button.h"

#include "platform/controls/control.h"
#include "platform/controls/theme.h"

namespace platform {
namespace {

bool IsRadioButton(WindowHandle window) {
    return (GetWindowStyle(window) & BS_TYPEMASK) == BS_AUTORADIOBUTTON &&
           SendMessage(window, WM_GETDLGCODE) & DLGC_RADIOBUTTON;
}

class Button : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    uint32_t kind() const { return style() & BS_TYPEMASK; }
    bool IsCheckBox() const { return kind() == BS_CHECKBOX || kind() == BS_AUTOCHECKBOX; }
    bool HasMark() const {
        return (IsCheckBox() || kind() == BS_AUTORADIOBUTTON) && !Has(BS_PUSHLIKE);
    }

    LResult DialogCode() const;
    void SetPressed(bool pressed);
    void Press();
    void FollowMouse(Point point);
    void Release(bool inside);
    void DoubleClick();
    void Click();
    void CheckOnlyThis();
    void FocusChanged(bool focused) override;
    void Changed(uint32_t action);

    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void TextChanged() override { Changed(ODA_DRAWENTIRE); }
    void EnableChanged() override { Changed(ODA_DRAWENTIRE); }
    void PaintGroup(DeviceContext& context) const;
    void PaintFace(DeviceContext& context) const;
    void PaintText(DeviceContext& context, Rect place) const;
    void AskOwner(DeviceContext& context, uint32_t action) const;

    int check_ = 0;
    bool pressed_ = false; // Looks pressed.
    bool held_ = false;    // The mouse or the space key went down on it.
    bool hot_ = false;
};

LResult Button::DialogCode() const {
    switch (kind()) {
    case BS_PUSHBUTTON:
        return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
    case BS_DEFPUSHBUTTON:
        return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
    case BS_AUTORADIOBUTTON:
        return DLGC_BUTTON | DLGC_RADIOBUTTON;
    case BS_GROUPBOX:
        return DLGC_STATIC;
    default:
        return DLGC_BUTTON;
    }
}

LResult Button::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case BM_GETCHECK:
        return check_;
    case BM_SETCHECK:
        check_ = static_cast<int>(wparam);
        Redraw();
        return 0;
    case BM_GETSTATE:
        return (check_ & 3) | (pressed_ ? BST_PUSHED : 0);
    case BM_SETSTYLE:
        ModifyStyle(window(), 0xFFFF, static_cast<uint32_t>(wparam) & 0xFFFF);
        if (lparam)
            Redraw();
        return 0;
    case BM_CLICK:
        Click();
        return 0;
    case WM_GETDLGCODE:
        return DialogCode();
    case WM_NCHITTEST:
        return kind() == BS_GROUPBOX ? HTTRANSPARENT : Default(message, wparam, lparam);
    case WM_LBUTTONDOWN:
        Press();
        return 0;
    case WM_LBUTTONDBLCLK:
        DoubleClick();
        return 0;
    case WM_MOUSEMOVE:
        FollowMouse(PointOf(lparam));
        return 0;
    case WM_MOUSELEAVE:
        hot_ = false;
        Redraw();
        return 0;
    case WM_LBUTTONUP:
        if (held_)
            Release(client().Contains(PointOf(lparam)));
        return 0;
    case WM_KEYDOWN:
        if (wparam != VK_SPACE)
            break;
        if (!(lparam & key_was_down) && !held_)
            Press();
        return 0;
    case WM_KEYUP:
        if (wparam != VK_SPACE)
            break;
        if (held_)
            Release(true);
        return 0;
    case WM_CAPTURECHANGED:
        held_ = false;
        SetPressed(false);
        return 0;
    default:
        break;
    }
    return Control::Handle(message, wparam, lparam);
}

// An owner that draws hears of every change at once: it may have taken over WM_PAINT.
void Button::Changed(uint32_t action) {
    if (kind() == BS_OWNERDRAW && IsWindowVisible(window()))
        if (const WindowContext context = GetDC(window()))
            AskOwner(*context, action);
    Redraw();
}

void Button::SetPressed(bool pressed) {
    if (pressed_ == pressed)
        return;
    pressed_ = pressed;
    Changed(ODA_SELECT);
}

void Button::Press() {
    held_ = true;
    SetFocus(window());
    SetCapture(window());
    SetPressed(true);
}

void Button::FollowMouse(Point point) {
    if (held_) {
        SetPressed(client().Contains(point));
    } else if (!hot_) {
        hot_ = true;
        TrackMouseEvent(window(), TME_LEAVE);
        Redraw();
    }
}

void Button::Release(bool inside) {
    held_ = false;
    SetPressed(false);
    if (GetCapture() == window())
        ReleaseCapture();
    if (inside)
        Click();
}

void Button::DoubleClick() {
    if (kind() == BS_OWNERDRAW || kind() == BS_AUTORADIOBUTTON)
        Command(BN_DOUBLECLICKED);
    else
        Press(); // For everybody else a quick second click is one more click.
}

void Button::Click() {
    if (kind() == BS_AUTOCHECKBOX)
        SendMessage(window(), BM_SETCHECK, check_ == 0);
    else if (kind() == BS_AUTORADIOBUTTON)
        CheckOnlyThis();
    Command(BN_CLICKED);
}

// A group reaches from one control with WS_GROUP up to the next.
void Button::CheckOnlyThis() {
    const std::vector<WindowHandle> siblings = GetChildren(parent());
    const auto self = std::find(siblings.begin(), siblings.end(), window());
    if (self == siblings.end())
        return;
    const auto starts_group = [](WindowHandle one) { return GetWindowStyle(one) & WS_GROUP; };
    auto first = self;
    while (first != siblings.begin() && !starts_group(*first))
        --first;
    const auto last = std::find_if(self + 1, siblings.end(), starts_group);
    for (auto one = first; one != last; ++one)
        if (*one != window() && IsRadioButton(*one))
            SendMessage(*one, BM_SETCHECK, 0);
    SendMessage(window(), BM_SETCHECK, 1);
}

void Button::FocusChanged(bool focused) {
    if (!focused && held_) {
        held_ = false;
        if (GetCapture() == window())
            ReleaseCapture();
        SetPressed(false);
    }
    Changed(ODA_FOCUS);
    SendMessage(parent(), WM_BUTTONFOCUS, window());
}

// Whoever gives it another look may keep the check.
void Button::Describe(Accessible& object) {
    object.role = kind() == BS_GROUPBOX          ? AccessibleRole::group
                  : IsCheckBox()                 ? AccessibleRole::check_box
                  : kind() == BS_AUTORADIOBUTTON ? AccessibleRole::radio_button
                                                 : AccessibleRole::button;
    object.checked = SendMessage(window(), BM_GETCHECK) == BST_CHECKED;
}

void Button::AskOwner(DeviceContext& context, uint32_t action) const {
    DrawItem item = {.type = ODT_BUTTON,
                     .control_id = GetDlgCtrlID(window()),
                     .action = action,
                     .window = window(),
                     .context = &context,
                     .rect = client()};
    item.state = (pressed_ ? ODS_SELECTED : 0) | (HasFocus() ? ODS_FOCUS : 0) |
                 (IsEnabled() ? 0 : ODS_DISABLED);
    context.SelectFont(font());
    SendMessage(parent(), WM_DRAWITEM, item.control_id, AsLParam(&item));
}

void Button::Paint(DeviceContext& context) {
    const BrushHandle ground = AskColours(
        HasMark() || kind() == BS_GROUPBOX ? WM_CTLCOLORSTATIC : WM_CTLCOLORBTN, context);
    if (kind() == BS_OWNERDRAW) {
        context.FillRect(client(), ground);
        AskOwner(context, ODA_DRAWENTIRE);
        return;
    }
    context.SelectFont(font());
    context.SetTransparent(true);
    if (!IsEnabled())
        context.SetTextColor(GetTheme().grey_text);
    if (kind() != BS_GROUPBOX) // A group stands around other controls.
        context.FillRect(client(), ground);
    if (kind() == BS_GROUPBOX)
        PaintGroup(context);
    else
        PaintFace(context);
}

void Button::PaintGroup(DeviceContext& context) const {
    const std::string text = GetWindowText(window());
    const int line = LineHeight();
    Rect frame = client();
    frame.top += line / 2;
    const int width = text.empty() ? 0 : context.GetTextExtentPoint32(text).width;
    context.SaveDC();
    if (width > 0)
        context.ExcludeClipRect({6, 0, 14 + width, line});
    context.SelectPen({Pen::solid, 1, GetTheme().line});
    context.SelectBrush(GetHollowBrush());
    context.RoundRect(frame, GetTheme().corner, GetTheme().corner);
    context.RestoreDC();
    context.DrawText(text, {10, 0, client().right - 8, line}, DT_SINGLELINE);
}

void Button::PaintFace(DeviceContext& context) const {
    const Look look = !IsEnabled() ? Look::disabled
                      : pressed_   ? Look::pressed
                      : hot_       ? Look::hot
                                   : Look::normal;
    const Rect all = client();
    if (HasMark()) {
        constexpr int gap = 8;
        const int top = (style() & BS_VCENTER) == BS_TOP ? 1 : (all.height() - check_mark_size) / 2;
        DrawCheckMark(context, MakeRect({0, top}, {check_mark_size, check_mark_size}),
                      kind() == BS_AUTORADIOBUTTON, check_,
                      look == Look::normal && HasFocus() ? Look::hot : look);
        PaintText(context, {check_mark_size + gap, 0, all.right, all.bottom});
        return;
    }
    const bool accented = HasFocus() || kind() == BS_DEFPUSHBUTTON;
    const Look box = check_ && look != Look::disabled ? Look::pressed : look;
    DrawButtonBox(context, all, box, accented);
    if (box == Look::hot)
        context.SetTextColor(GetTheme().accent_text);
    PaintText(context, Inflate(all, -GetTheme().padding, -2));
}

void Button::PaintText(DeviceContext& context, Rect place) const {
    const std::string text = GetWindowText(window());
    const uint32_t across = style() & BS_CENTER;
    const uint32_t down = style() & BS_VCENTER;
    uint32_t flags = across == BS_LEFT || (across == 0 && HasMark()) ? DT_LEFT
                     : across == BS_RIGHT                            ? DT_RIGHT
                                                                     : DT_CENTER;
    flags |= Has(BS_MULTILINE) ? DT_WORDBREAK : DT_SINGLELINE;
    Rect needed = place;
    std::string measured = text;
    context.DrawText(measured, needed, flags | DT_CALCRECT);
    const int spare = place.height() - needed.height();
    const int shift = down == BS_TOP ? 0 : down == BS_BOTTOM ? spare : spare / 2;
    place.top += std::max(shift, 0);
    context.DrawText(text, place, flags);
}

} // namespace

void RegisterButton() {
    RegisterControl<Button>("Button");
}

} // namespace platform
