#include "platform/controls/combo_list.h"

#include "platform/controls/list_box.h"

namespace platform {

ListBox::Owner ComboList::GetOwner() const {
    return {GetParent(combo_), combo_, ODT_COMBOBOX};
}

BrushHandle ComboList::AskListColours(DeviceContext& context) const {
    const LResult brush =
        SendMessage(combo_, WM_CTLCOLORLISTBOX, reinterpret_cast<WParam>(&context),
                    static_cast<LParam>(window()));
    return reinterpret_cast<BrushHandle>(
        brush ? brush
              : DefWindowProc(window(), WM_CTLCOLORLISTBOX, reinterpret_cast<WParam>(&context), 0));
}

LResult ComboList::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_CREATE:
        combo_ = *static_cast<const WindowHandle*>(FromLParam<CreateStruct>(lparam)->parameter);
        break;
    case WM_MOUSEACTIVATE:
        return MA_NOACTIVATE;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        Press(PointOf(lparam));
        return 0;
    case WM_RBUTTONDOWN:
        if (!client().Contains(PointOf(lparam)))
            Tell(LBN_SELCANCEL);
        return 0;
    case WM_MOUSEMOVE:
        if (!pressed_outside_items_ && client().Contains(PointOf(lparam)))
            MoveCurrent(ItemAt(PointOf(lparam).y));
        return 0;
    case WM_LBUTTONUP:
        Release(PointOf(lparam));
        return 0;
    case WM_CANCELMODE:
        Tell(LBN_SELCANCEL);
        return 0;
    case WM_CAPTURECHANGED:
        if (!scrolling_ && static_cast<WindowHandle>(lparam) != window())
            Tell(LBN_SELCANCEL);
        return 0;
    default:
        break;
    }
    return ListBox::Handle(message, wparam, lparam);
}

void ComboList::Tell(int notice) const {
    SendMessage(combo_, WM_COMMAND, static_cast<WParam>(MakeLong(0, notice)),
                static_cast<LParam>(window()));
}

// With the capture every press comes here, wherever it is.
void ComboList::Press(Point point) {
    if (client().Contains(point))
        return;
    const Point on_screen = ClientToScreen(window(), point);
    if (!GetWindowRect(window()).Contains(on_screen)) {
        Tell(LBN_SELCANCEL);
        return;
    }
    pressed_outside_items_ = true;
    if (SendMessage(window(), WM_NCHITTEST, 0, MakeLong(on_screen)) == HTVSCROLL)
        UseScrollBar(on_screen);
}

void ComboList::UseScrollBar(Point on_screen) {
    scrolling_ = true;
    SendMessage(window(), WM_NCLBUTTONDOWN, HTVSCROLL, MakeLong(on_screen));
    pressed_outside_items_ = false;
    if (IsWindowVisible(window()))
        SetCapture(window());
    scrolling_ = false;
}

void ComboList::Release(Point point) {
    if (std::exchange(pressed_outside_items_, false) || !client().Contains(point))
        return;
    const int item = ItemAt(point.y);
    if (item < 0)
        return;
    MoveCurrent(item);
    Tell(LBN_SELCHANGE);
}

} // namespace platform
