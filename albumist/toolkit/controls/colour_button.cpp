#include "albumist/toolkit/controls/colour_button.h"

#include "albumist/toolkit/controls/button.h"

using namespace platform;

const MessageMap& VQK_ColourButton::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_MOUSEMOVE, &VQK_ColourButton::OnMouseMove>(),
        OnMessage<WM_LBUTTONDOWN, &VQK_ColourButton::OnLButtonDown>(),
        OnMessage<WM_LBUTTONDBLCLK, &VQK_ColourButton::OnLButtonDown>(),
        OnMessage<WM_LBUTTONUP, &VQK_ColourButton::OnLButtonUp>(),
        OnMessage<WM_MOUSELEAVE, &VQK_ColourButton::OnMouseGone>(),
        OnMessage<WM_ENABLE, &VQK_ColourButton::OnMouseGone>(),
        OnMessage<WM_GETDLGCODE, &VQK_ColourButton::OnGetDlgCode>(),
        OnMessage<BM_SETSTYLE, &VQK_ColourButton::OnSetStyle>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

void VQK_ColourButton::Init(VQK_Root& root, const VQK_FrameIds& frame_ids, Colour colour,
                            bool hide_when_disabled, const VQK_SizeHint& hint) {
    Attach(root, true);
    frame_skin_.emplace(GetDisplay(), frame_ids, true);
    swatch_ = VWDX_Node::Rectangle(GetDisplay());
    GetContent().SetChild(0, frame_skin_->GetNode());
    GetContent().SetChild(1, swatch_);
    colour_ = colour;
    hide_when_disabled_ = hide_when_disabled;
    SetSizeHint(hint);
}

void VQK_ColourButton::PreSubclassWindow() {
    SetButtonStyle(BS_OWNERDRAW);
    Join(window());
}

void VQK_ColourButton::SetColour(Colour colour) {
    colour_ = colour;
    UpdateSwatch();
}

void VQK_ColourButton::Relayout() {
    const Rect rect = RectInParent();
    SetRect(rect);
    frame_skin_->Place(rect);
    swatch_.Cover(rect);
    UpdateSwatch();
}

void VQK_ColourButton::UpdateSwatch() {
    const bool enabled = IsWindowEnabled(window());
    const bool marked = over_ || enter_mark_.IsShown();
    const VQK_State by_mouse = !marked ? VQK_NORMAL : over_ && pressed_ ? VQK_PRESSED : VQK_HOVER;
    frame_skin_->SetState(enabled ? by_mouse : VQK_DISABLED);
    swatch_.SetColour(colour_);
    swatch_.Show(enabled || !hide_when_disabled_);
    Redraw();
}

void VQK_ColourButton::OnMouseMove(uint32_t keys, Point point) {
    over_ = VQK_IsMouseOn(window(), point);
    pressed_ = pressed_ && keys & MK_LBUTTON; // It may have gone up over another window.
    if (over_)
        TrackMouseEvent(window(), TME_LEAVE);
    UpdateSwatch();
    Default();
}

void VQK_ColourButton::OnLButtonDown(uint32_t, Point point) {
    pressed_ = true;
    OnMouseMove(MK_LBUTTON, point);
}

void VQK_ColourButton::OnLButtonUp(uint32_t, Point point) {
    OnMouseMove(0, point);
}

void VQK_ColourButton::OnMouseGone() {
    over_ = false;
    UpdateSwatch();
    Default();
}

LResult VQK_ColourButton::OnGetDlgCode() {
    return Default() | enter_mark_.code();
}

void VQK_ColourButton::OnSetStyle(WParam style, LParam) {
    enter_mark_.FollowStyle(static_cast<ButtonStyle>(style));
    UpdateSwatch();
}
