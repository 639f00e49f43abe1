#include "albumist/toolkit/status_bar.h"

#include "platform/controls/calls.h"
#include "platform/controls/status_bar.h"
#include "platform/windows/accessible.h"

using namespace platform;

namespace {

constexpr int status_text_inset = 10;
constexpr int grip_tag = 100;

} // namespace

const MessageMap& VQK_StatusBar::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_SETTEXT, &VQK_StatusBar::OnTextChanged>(),
        OnMessage<SB_SETTEXT, &VQK_StatusBar::OnTextChanged>(),
        OnMessage<WM_NCHITTEST, &VQK_StatusBar::OnNcHitTest>(),
        OnMessage<WM_GETOBJECT, &VQK_StatusBar::OnGetObject>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

void VQK_StatusBar::Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_StatusBarLook& look) {
    Attach(root, true);
    if (look.grip)
        GetContent().AppendChild(
            grip_.emplace(GetDisplay(), *look.grip, false, grip_tag).GetNode());
    text_ = VQK_TextLeaf(GetDisplay());
    GetContent().AppendChild(text_.GetNode());
    if (look.frame) {
        GetContent().AppendChild(frame_skin_.emplace(GetDisplay(), *look.frame).GetNode());
        frame_skin_->SetState(VQK_NORMAL);
    }
    colour_ = look.text;
    font_ = VQK_CreateFont(font);
}

bool VQK_StatusBar::Create(WindowHandle parent, uint32_t style, uintptr_t id) {
    if (!CStatusBar::Create(parent, style, id))
        return false;
    PreSubclassWindow();
    return true;
}

void VQK_StatusBar::PreSubclassWindow() {
    SetControlFont(window(), font_);
    Join(window());
}

void VQK_StatusBar::Relayout() {
    const Rect rect = RectInParent();
    SetRect(rect);
    if (frame_skin_)
        frame_skin_->Place(rect);
    text_.Set(GetWindowText(window()), GetWindowFont(window()), colour_, {},
              {rect.left + status_text_inset, rect.top, rect.right, rect.bottom});
    if (grip_) {
        grip_->PlaceAligned(rect, VQK_Align::end, VQK_Align::end);
        grip_->SetState(IsZoomed(GetAncestor(window(), Ancestor::root)) ? VQK_HIDDEN : VQK_NORMAL);
    }
}

LResult VQK_StatusBar::OnTextChanged() {
    const LResult result = Default();
    if (IsJoined()) {
        Relayout();
        Redraw();
    }
    return result;
}

int VQK_StatusBar::OnNcHitTest(Point point) {
    if (!GetWindowRect(window()).Contains(point))
        return HTNOWHERE;
    return GetContent().TagAt(ScreenToParent(point)) == grip_tag ? HTBOTTOMRIGHT : HTCLIENT;
}

LResult VQK_StatusBar::OnGetObject(WParam, LParam object) {
    const LResult result = Default();
    auto& line = *FromLParam<Accessible>(object);
    if (!news_.empty()) {
        Accessible& notice = line.parts.emplace_back();
        notice.role = AccessibleRole::notice;
        notice.name = news_;
        notice.window = window();
        notice.place = line.place;
    }
    return result;
}
