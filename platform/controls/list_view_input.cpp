#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/list_view_window.h"
#include "platform/controls/tool_tip.h"

namespace platform {

std::optional<LResult> ListView::HandleInput(uint32_t message, WParam wparam, LParam lparam) {
    const Point point = PointOf(lparam);
    if (message >= WM_MOUSEFIRST && message < WM_MOUSEWHEEL)
        RelayToTip(message, wparam, lparam);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_LBUTTONDOWN:
        Press(point, static_cast<uint32_t>(wparam));
        return 0;
    case WM_MOUSEMOVE:
        Move(point);
        return 0;
    case WM_LBUTTONUP:
        Release();
        return 0;
    case WM_LBUTTONDBLCLK:
        Tell(NM_DBLCLK, ItemAt(point), point);
        return 0;
    case WM_RBUTTONDOWN:
        PressRight(point);
        return 0;
    case WM_MOUSELEAVE:
        SetHot(-1);
        return 0;
    case WM_CAPTURECHANGED:
        pressed_ = -1;
        return 0;
    case WM_MOUSEWHEEL: {
        if (!Has(WS_VSCROLL))
            return {};
        const int line = IsReport() ? CellSize().height : CellSize().height / 3;
        ScrollTo(left_, top_ + WheelLines(wparam) * line);
        return 0;
    }
    case WM_KEYDOWN:
        if (PressKey(static_cast<uint32_t>(wparam)))
            return 0;
        return {};
    case WM_CHAR:
        if (typed_.Add(static_cast<char32_t>(wparam)))
            FindTyped();
        return 0;
    default:
        return {};
    }
}

// A press on a selected item may begin to drag it, so only the release changes the selection then.
void ListView::Press(Point point, uint32_t keys) {
    SetFocus(window());
    const int item = ItemAt(point);
    with_control_ = keys & MK_CONTROL && HasSeveral();
    if (item < 0) {
        if (!with_control_)
            SelectOnly(-1, -1);
        return;
    }
    SetCapture(window());
    pressed_ = item;
    pressed_at_ = point;
    change_at_release_ = IsSelected(item) && !(keys & MK_SHIFT);
    if (!change_at_release_) {
        if (keys & MK_SHIFT && HasSeveral())
            SelectOnly(anchor_, item);
        else if (with_control_)
            SetState(item, LVIS_SELECTED, LVIS_SELECTED);
        else
            SelectOnly(item, item);
    }
    if (!(keys & MK_SHIFT))
        anchor_ = item;
    SetFocused(item);
}

void ListView::Move(Point point) {
    if (pressed_ < 0) {
        SetHot(ItemAt(point));
        return;
    }
    if (!IsDragDistance(pressed_at_, point))
        return;
    const int item = std::exchange(pressed_, -1);
    if (GetCapture() == window())
        ReleaseCapture();
    Tell(LVN_BEGINDRAG, item, pressed_at_);
}

void ListView::Release() {
    const int item = std::exchange(pressed_, -1);
    if (GetCapture() == window())
        ReleaseCapture();
    if (HasItem(item) && change_at_release_) {
        if (with_control_)
            SetState(item, 0, LVIS_SELECTED);
        else
            SelectOnly(item, item);
    }
}

void ListView::PressRight(Point point) {
    SetFocus(window());
    const int item = ItemAt(point);
    if (item < 0 || !IsSelected(item))
        SelectOnly(item, item);
    if (item >= 0)
        SetFocused(item);
}

bool ListView::PressKey(uint32_t key) {
    const int per_row = PerRow();
    const int page = std::max(View().height() / CellSize().height, 1) * per_row;
    int next = std::max(focused_, 0);
    switch (key) {
    case VK_UP:
        next -= per_row;
        break;
    case VK_DOWN:
        next += per_row;
        break;
    case VK_LEFT:
    case VK_RIGHT:
        if (IsReport()) {
            ScrollTo(left_ + (key == VK_LEFT ? -16 : 16), top_);
            return true;
        }
        next += key == VK_LEFT ? -1 : 1;
        break;
    case VK_PRIOR:
        next = std::max(next - page, 0);
        break;
    case VK_NEXT:
        next = std::min(next + page, count() - 1);
        break;
    case VK_HOME:
        next = 0;
        break;
    case VK_END:
        next = count() - 1;
        break;
    case VK_SPACE:
        if (HasItem(focused_))
            SetState(focused_, GetKeyState(VK_CONTROL) < 0 ? ~At(focused_).state : LVIS_SELECTED,
                     LVIS_SELECTED);
        return true;
    case 'A':
        if (GetKeyState(VK_CONTROL) >= 0 || !HasSeveral())
            return false;
        SelectOnly(0, count() - 1);
        return true;
    default:
        return false;
    }
    if (focused_ < 0 && key != VK_END)
        next = 0; // The first key only enters the list.
    if (HasItem(next))
        MoveFocus(next);
    return true;
}

void ListView::MoveFocus(int index) {
    if (GetKeyState(VK_SHIFT) < 0 && HasSeveral()) {
        SelectOnly(anchor_, index);
    } else if (GetKeyState(VK_CONTROL) >= 0 || !HasSeveral()) {
        SelectOnly(index, index);
        anchor_ = index;
    }
    SetFocused(index);
}

void ListView::FindTyped() {
    for (int i = 1; i <= count(); i++) {
        const int index = (typed_.SearchBehind(focused_) + i) % count();
        if (StartsWithNoCase(TextOf(index, 0), typed_.text())) {
            MoveFocus(index);
            return;
        }
    }
}

void ListView::SetHot(int index) {
    if (hot_ == index)
        return;
    RedrawItem(std::exchange(hot_, index));
    RedrawItem(index);
    if (index >= 0)
        TrackMouseEvent(window(), TME_LEAVE);
    if (tip_) { // Each item has a tip of its own.
        SendMessage(tip_, TTM_ACTIVATE, 0);
        SendMessage(tip_, TTM_ACTIVATE, 1);
    }
}

// ---- Tips

void ListView::RelayToTip(uint32_t message, WParam wparam, LParam lparam) {
    if (!(extended_ & (LVS_EX_INFOTIP | LVS_EX_LABELTIP)))
        return;
    if (!tip_) {
        RegisterToolTip();
        tip_ = CreateWindow({.class_name = "tooltips_class32",
                             .style = WS_POPUP | TTS_NOPREFIX,
                             .extended_style = WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
                             .parent = window()});
        const ToolInfo tool = {.flags = TTF_IDISHWND, .window = window(), .id = window()};
        SendMessage(tip_, TTM_ADDTOOL, 0, AsLParam(&tool));
    }
    const Message relayed = {window(), message, wparam, lparam};
    SendMessage(tip_, TTM_RELAYEVENT, 0, AsLParam(&relayed));
}

std::string ListView::TipText() {
    if (!HasItem(hot_))
        return {};
    const std::string label = TextOf(hot_, 0);
    if (extended_ & LVS_EX_INFOTIP) {
        ListViewInfoTip tip;
        tip.item = hot_;
        Notify(LVN_GETINFOTIP, tip);
        if (!tip.text.empty())
            return tip.text;
    }
    if (!(extended_ & LVS_EX_LABELTIP) || !HasItem(hot_))
        return {};
    const WindowContext context = GetDC(0);
    context->SelectFont(font());
    const int room = PartOf(hot_, LVIR_LABEL).width() - 4;
    return context->GetTextExtentPoint32(label).width > room ? label : std::string();
}

} // namespace platform
