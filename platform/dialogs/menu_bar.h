// The menus of a window: its bar and its system menu.
//
// A window of the class `frame_class` with a caption shows its bar below that and opens the menus.
// A frame that draws itself may show its menu in any other way.
#pragma once

#include <string_view>
#include <vector>

#include "platform/dialogs/menu.h"
#include "platform/windows/accessible.h"

namespace platform {

constexpr std::string_view frame_class = "PlatformFrame";
void RegisterFrameClass(); // May be called again.

// The menu goes with the window. The one before is the caller's again.
bool SetMenu(WindowHandle window, MenuHandle menu);
MenuHandle GetMenu(WindowHandle window);
bool DrawMenuBar(WindowHandle window); // After its items changed.
// Sets the bar in what WM_GETOBJECT tells of a window, with its items' places on the screen.
void DescribeMenuBar(Accessible& window, const std::vector<Rect>& places);

// Restore, move, size, minimize, maximize and close; each window that asks has its own, which may
// be changed.
MenuHandle GetSystemMenu(WindowHandle window);
// What WM_CONTEXTMENU does on a window's caption and its icon. False elsewhere.
bool ShowSystemMenu(WindowHandle window, Point on_screen);

} // namespace platform
