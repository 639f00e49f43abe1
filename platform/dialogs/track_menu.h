// Opens a menu at a point of the screen and lets a person choose from it.
//
// The call returns when the menu is closed. Each menu that opens sends WM_INITMENUPOPUP to the
// owner, then gets its window, of the class "#32768" and still hidden, and only then asks about its
// owner-drawn items (WM_MEASUREITEM, WM_DRAWITEM). WM_CANCELMODE to the owner closes everything.
#pragma once

#include <functional>

#include "platform/dialogs/menu.h"
#include "platform/windows/types.h"

namespace platform {

// Answers the command that was chosen, or 0. The menu does not cover `exclude`.
uint32_t TrackPopupMenu(MenuHandle menu, Point point, WindowHandle owner,
                        const Rect* exclude = nullptr);

// The menu that this thread has open, and the window it belongs to.
struct TrackedMenu {
    MenuHandle menu = 0;
    WindowHandle owner = 0;
};
TrackedMenu GetTrackedMenu();

// Above an item's place in the answer to WM_MENUCHAR: it is chosen. Any other answer only beeps.
constexpr int MNC_EXECUTE = 2;

// Part of a menu bar: moving onto another item of it, or an arrow key, opens that one instead.
struct OpenBar {
    int current = -1;
    int count = 0;
    std::function<int(Point)> item_at; // -1 outside.
    int next = -1;                     // Which one to open after this menu has closed.
};
// Posts what was chosen to the owner. `item` is its place on the screen, which the menu does not
// cover.
void TrackBarMenu(MenuHandle menu, const Rect& item, WindowHandle owner, OpenBar& bar,
                  bool select_first);

} // namespace platform
