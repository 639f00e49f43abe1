#include "albumist/toolkit/controls/spin_button.h"

using namespace platform;

const MessageMap& VQK_SpinButtonCtrl::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_MOUSEMOVE, &VQK_SpinButtonCtrl::OnMouseMove>(),
        OnMessage<WM_LBUTTONDOWN, &VQK_SpinButtonCtrl::OnLButtonDown>(),
        OnMessage<WM_LBUTTONDBLCLK, &VQK_SpinButtonCtrl::OnLButtonDown>(),
        OnMessage<WM_CAPTURECHANGED, &VQK_SpinButtonCtrl::OnCaptureChanged>(),
        OnMessage<WM_MOUSELEAVE, &VQK_SpinButtonCtrl::OnMouseLeave>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

void VQK_SpinButtonCtrl::Init(VQK_Root& root, const VQK_StateIds& up_ids,
                              const VQK_StateIds& down_ids) {
    Attach(root, true);
    GetContent().AppendChild(up_.emplace(GetDisplay(), up_ids, false).GetNode());
    GetContent().AppendChild(down_.emplace(GetDisplay(), down_ids, false).GetNode());
    up_->SetState(VQK_NORMAL);
    down_->SetState(VQK_NORMAL);
}

void VQK_SpinButtonCtrl::Relayout() {
    const Rect rect = RectInParent();
    const int middle = rect.top + rect.height() / 2;
    SetRect(rect);
    up_->Place({rect.left + left_gap, rect.top, rect.right, middle});
    down_->Place({rect.left + left_gap, middle + 1, rect.right, rect.bottom});
}

VQK_StateImageSet* VQK_SpinButtonCtrl::ArrowAt(Point in_client) {
    const Point point = ScreenToParent(ClientToScreen(window(), in_client));
    for (VQK_StateImageSet* arrow : {&*up_, &*down_})
        if (arrow->GetRect().Contains(point))
            return arrow;
    return nullptr;
}

void VQK_SpinButtonCtrl::Light(const VQK_StateImageSet* under_mouse) {
    for (VQK_StateImageSet* arrow : {&*up_, &*down_}) {
        const VQK_State lit = !pressed_ ? VQK_HOVER : arrow == pressed_ ? VQK_PRESSED : VQK_NORMAL;
        arrow->SetState(arrow == under_mouse ? lit : VQK_NORMAL);
    }
    Redraw();
}

void VQK_SpinButtonCtrl::OnMouseMove(uint32_t, Point point) {
    TrackMouseEvent(window(), TME_LEAVE);
    Light(ArrowAt(point));
    Default();
}

void VQK_SpinButtonCtrl::OnLButtonDown(uint32_t, Point point) {
    Default();
    if (GetCapture() != window())
        return; // The parent has answered the step with a window of its own.
    pressed_ = ArrowAt(point);
    Light(pressed_);
}

void VQK_SpinButtonCtrl::OnCaptureChanged() {
    pressed_ = nullptr;
    TrackMouseEvent(window(), TME_LEAVE);
    Light(ArrowAt(ScreenToClient(window(), GetCursorPos())));
    Default();
}
