// How items of a list box are selected: by messages, by mouse and by keyboard.

#include <climits>

#include "platform/controls/list_box.h"
#include "platform/controls/list_box_window.h"

namespace platform {

std::optional<LResult> ListBox::HandleSelection(uint32_t message, WParam wparam, LParam lparam) {
    const int index = static_cast<int>(wparam);
    switch (message) {
    case LB_SETCURSEL:
        if (HasSeveral() || (index >= items_.size()))
            return LB_ERR;
        SelectCurrent(std::max(index, -1));
        if (current_ >= 0)
            ShowItem(current_);
        return current_ < 0 ? LB_ERR : current_;
    case LB_GETCURSEL:
        return current_;
    case LB_GETSEL:
        if (!items_.Has(index))
            return LB_ERR;
        return HasSeveral() ? items_[index].selected : index == current_;
    case LB_SETSEL: {
        const int which = static_cast<int>(lparam);
        if (!HasSeveral() || which >= items_.size())
            return LB_ERR;
        for (int i = std::max(which, 0); i < (which < 0 ? items_.size() : which + 1); i++)
            items_[i].selected = wparam != 0;
        Changed(which < 0 ? 0 : which, which < 0 ? INT_MAX : which, ODA_SELECT);
        return 0;
    }
    case LB_GETSELITEMS: {
        if (!HasSeveral())
            return LB_ERR;
        int count = 0;
        for (int i = 0; i < items_.size() && count < index; i++)
            if (items_[i].selected)
                FromLParam<int>(lparam)[count++] = i;
        return count;
    }
    case LB_GETTOPINDEX:
        return top_;
    case LB_SETTOPINDEX:
        SetTop(index);
        return 0;
    default:
        return {};
    }
}

void ListBox::FocusChanged(bool) {
    Changed(std::max(current_, 0), std::max(current_, 0), ODA_FOCUS);
}

std::optional<LResult> ListBox::HandleInput(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_LBUTTONDOWN:
        Press(PointOf(lparam), static_cast<uint32_t>(wparam));
        return 0;
    case WM_MOUSEMOVE:
        if (pressed_)
            Drag(PointOf(lparam));
        return 0;
    case WM_LBUTTONUP:
        if (pressed_)
            Release();
        return 0;
    case WM_CAPTURECHANGED:
        pressed_ = false;
        return 0;
    case WM_LBUTTONDBLCLK:
        if (ItemAt(PointOf(lparam).y) >= 0 && Has(LBS_NOTIFY))
            Command(LBN_DBLCLK);
        return 0;
    case WM_KEYDOWN:
        if (PressKey(static_cast<uint32_t>(wparam)))
            return 0;
        return {};
    case WM_CHAR:
        if (typed_.Add(static_cast<char32_t>(wparam)))
            FindTyped();
        return 0;
    case WM_VSCROLL:
        Scroll(wparam);
        return 0;
    case WM_MOUSEWHEEL:
        if (LastTop() == 0)
            return {};
        SetTop(top_ + WheelLines(wparam));
        return 0;
    default:
        return {};
    }
}

int ListBox::CountSelected() const {
    int count = 0;
    for (int i = 0; i < items_.size(); i++)
        count += items_[i].selected;
    return count;
}

bool ListBox::SelectCurrent(int index) {
    const int old = std::exchange(current_, index);
    if (old == index)
        return false;
    if (old >= 0)
        Changed(old, old, ODA_SELECT);
    if (index >= 0)
        Changed(index, index, ODA_SELECT);
    return true;
}

void ListBox::MoveCurrent(int index) {
    if (items_.Has(index) && SelectCurrent(index))
        ShowItem(index);
}

void ListBox::SelectOnly(int first, int last) {
    if (first > last)
        std::swap(first, last);
    for (int i = 0; i < items_.size(); i++)
        items_[i].selected = i >= first && i <= last;
    Changed(0, INT_MAX, ODA_SELECT);
}

void ListBox::TellChoice() {
    if (Has(LBS_NOTIFY))
        Command(HasSeveral() && CountSelected() == 0 ? LBN_SELCANCEL : LBN_SELCHANGE);
}

void ListBox::Press(Point point, uint32_t keys) {
    SetFocus(window());
    const int index = ItemAt(point.y);
    if (index < 0)
        return;
    SetCapture(window());
    pressed_ = true;
    if (!HasSeveral()) {
        MoveCurrent(index);
        return;
    }
    current_ = index;
    if (keys & MK_CONTROL) {
        items_[index].selected = !items_[index].selected;
        anchor_ = index;
        Changed(index, index, ODA_SELECT);
    } else {
        if (!(keys & MK_SHIFT))
            anchor_ = index;
        SelectOnly(anchor_, index);
    }
    ShowItem(index);
}

void ListBox::Drag(Point point) {
    const int index = ItemAt(std::min(point.y, client().bottom));
    if (index < 0 || index == current_)
        return;
    if (HasSeveral()) {
        if (GetKeyState(VK_CONTROL) < 0)
            return;
        current_ = index;
        SelectOnly(anchor_, index);
        ShowItem(index);
    } else {
        MoveCurrent(index);
    }
}

void ListBox::Release() {
    pressed_ = false;
    if (GetCapture() == window())
        ReleaseCapture();
    TellChoice();
}

bool ListBox::PressKey(uint32_t key) {
    const int last = items_.size() - 1;
    int next = current_;
    switch (key) {
    case VK_UP:
    case VK_LEFT:
        next--;
        break;
    case VK_DOWN:
    case VK_RIGHT:
        next++;
        break;
    case VK_PRIOR:
        next -= PageSize();
        break;
    case VK_NEXT:
        next += PageSize();
        break;
    case VK_HOME:
        next = 0;
        break;
    case VK_END:
        next = last;
        break;
    case VK_SPACE:
        if (!HasSeveral() || !items_.Has(current_))
            return false;
        items_[current_].selected = !items_[current_].selected;
        Changed(current_, current_, ODA_SELECT);
        TellChoice();
        return true;
    default:
        return false;
    }
    if (last >= 0)
        MoveFocus(std::clamp(next, 0, last), GetKeyState(VK_SHIFT) < 0);
    return true;
}

void ListBox::MoveFocus(int index, bool extend) {
    const bool moved = index != current_;
    if (!HasSeveral()) {
        MoveCurrent(index);
    } else {
        current_ = index;
        if (!extend)
            anchor_ = index;
        SelectOnly(anchor_, index);
        ShowItem(index);
    }
    if (moved)
        TellChoice();
}

void ListBox::FindTyped() {
    const int found = items_.Find(typed_.text(), typed_.SearchBehind(current_), false);
    if (found >= 0)
        MoveFocus(found, false);
}

} // namespace platform
