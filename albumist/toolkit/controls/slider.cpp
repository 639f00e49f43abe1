#include "albumist/toolkit/controls/slider.h"

using namespace platform;

const MessageMap& VQK_SliderCtrl::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &VQK_SliderCtrl::OnPaintRequest>(),
        OnMessage<WM_MOUSEMOVE, &VQK_SliderCtrl::OnMouseMove>(),
        OnMessage<WM_MOUSELEAVE, &VQK_SliderCtrl::OnChange>(),
        OnMessage<WM_LBUTTONDOWN, &VQK_SliderCtrl::OnLButtonDown>(),
        OnMessage<WM_LBUTTONDBLCLK, &VQK_SliderCtrl::OnLButtonDown>(),
        OnMessage<WM_CAPTURECHANGED, &VQK_SliderCtrl::OnCaptureChanged>(),
        OnMessage<WM_ENABLE, &VQK_SliderCtrl::OnChange>(),
        OnMessage<TBM_SETPOS, &VQK_SliderCtrl::OnChange>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

void VQK_SliderCtrl::Init(VQK_Root& root, const VQK_StateIds& thumb_ids,
                          const VQK_FrameIds& channel_ids) {
    Attach(root, true);
    GetContent().AppendChild(thumb_.emplace(GetDisplay(), thumb_ids, false).GetNode());
    GetContent().AppendChild(channel_.emplace(GetDisplay(), channel_ids).GetNode());
    channel_->SetState(VQK_NORMAL);
    has_disabled_thumb_ = thumb_ids[VQK_DISABLED] != 0;
}

// ---- Following the plain track bar

LResult VQK_SliderCtrl::OnChange() {
    const LResult result = Default();
    UpdateThumb();
    return result;
}

// It asks for a paint whenever keys or a held button move its thumb.
void VQK_SliderCtrl::OnPaintRequest() {
    OnPaint();
    UpdateThumb();
}

void VQK_SliderCtrl::OnMouseMove() {
    moved_ = true;
    OnChange();
}

void VQK_SliderCtrl::OnLButtonDown(uint32_t, Point point) {
    Default();
    dragging_ = GetCapture() == window() && GetThumbRect().Contains(point);
    moved_ = false;
    UpdateThumb();
}

void VQK_SliderCtrl::OnCaptureChanged() {
    dragging_ = false;
    OnChange();
}

// ---- Its look

bool VQK_SliderCtrl::IsVertical() const {
    return GetWindowStyle(window()) & TBS_VERT;
}

// A track bar tells of its channel as if it were lying.
Rect VQK_SliderCtrl::ChannelRect() const {
    const Rect lying = GetChannelRect();
    return IsVertical() ? Rect{lying.top, lying.left, lying.bottom, lying.right} : lying;
}

Rect VQK_SliderCtrl::ThumbUnder(Point mouse) const {
    const Rect channel = ChannelRect();
    const Rect thumb = GetThumbRect();
    Point corner = thumb.corner();
    if (IsVertical())
        corner.y = std::clamp(mouse.y, channel.top, channel.bottom) - thumb.height() / 2;
    else
        corner.x = std::clamp(mouse.x, channel.left, channel.right) - thumb.width() / 2;
    return MakeRect(corner, thumb.size());
}

Rect VQK_SliderCtrl::ToParent(const Rect& rect) const {
    return Move(rect, ScreenToParent(ClientToScreen(window(), Point())));
}

void VQK_SliderCtrl::Relayout() {
    SetRect(RectInParent());
    channel_->Place(ToParent(ChannelRect()));
    UpdateThumb();
}

void VQK_SliderCtrl::UpdateThumb() {
    if (!IsJoined())
        return;
    const Point mouse = ScreenToClient(window(), GetCursorPos());
    const Rect rect = dragging_ && moved_ ? ThumbUnder(mouse) : GetThumbRect();
    const bool over = rect.Contains(mouse) && WindowFromPoint(GetCursorPos()) == window();
    if (over)
        TrackMouseEvent(window(), TME_LEAVE);
    thumb_->Place(ToParent(rect));
    const VQK_State by_mouse = dragging_ ? VQK_PRESSED : over ? VQK_HOVER : VQK_NORMAL;
    thumb_->SetState(has_disabled_thumb_ && !IsWindowEnabled(window()) ? VQK_DISABLED : by_mouse);
    Redraw();
}
