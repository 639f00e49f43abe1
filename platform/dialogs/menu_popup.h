// One open menu: its window, where the items are, and which one is selected.
#pragma once

#include <vector>

#include "platform/dialogs/menu.h"
#include "platform/windows/accessible.h"
#include "platform/windows/windows.h"

namespace platform {

// An item as screen readers know it, at its place on the screen.
Accessible DescribeItem(const MenuEntry& item, WindowHandle shown_in, const Rect& place);

class MenuPopup {
public:
    // Makes the hidden window and asks the owner about its items. `from` is the window that it
    // opens from: the owner, or the menu around it.
    MenuPopup(MenuHandle menu, WindowHandle owner, WindowHandle from);
    ~MenuPopup();
    MenuPopup(const MenuPopup&) = delete;
    MenuPopup& operator=(const MenuPopup&) = delete;

    void Show(Rect place);
    Size size() const { return size_; }
    MenuHandle menu() const { return menu_; }
    WindowHandle window() const { return window_; }
    const std::vector<MenuEntry>& items() const { return items_; }

    bool Contains(Point on_screen) const;
    int ItemAt(Point on_screen) const; // -1 between items.
    Rect ItemOnScreen(int position) const;

    int selected() const { return selected_; }
    void Select(int position); // Tells the owner by WM_MENUSELECT.
    // The next item that can be selected, going round; -1 when there is none.
    int Neighbour(int from, int step) const;
    int FindMnemonic(char32_t character) const;

private:
    LResult Handle(uint32_t message, WParam wparam, LParam lparam);
    void Describe(Accessible& object) const;
    void Measure();
    void Paint();
    void DrawItemOf(DeviceContext& context, int position, uint32_t action);
    void DrawPlainItem(DeviceContext& context, const MenuEntry& item, const Rect& rect,
                       bool selected);

    MenuHandle menu_ = 0;
    WindowHandle owner_ = 0;
    WindowHandle window_ = 0;
    std::vector<MenuEntry> items_;
    std::vector<Rect> places_; // In the window.
    Size size_;
    int selected_ = -1;
};

} // namespace platform
