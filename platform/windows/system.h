// The measures, fonts and colours of the desktop as this program sees it. They are the same on
// every machine, so that layouts and pictures are too.
#pragma once

#include <string_view>

#include "platform/draw/colour.h"
#include "platform/draw/font.h"
#include "platform/draw/geometry.h"

namespace platform {

struct SystemMetrics {
    int border = 1;          // SM_CXBORDER, SM_CYBORDER
    int frame = 4;           // SM_CXFRAME, SM_CYFRAME
    int scroll_width = 16;   // SM_CXVSCROLL, and the width of an arrow
    int scroll_height = 16;  // SM_CYHSCROLL, and the height of an arrow
    int caption_width = 32;  // Of a button in the caption.
    int caption_height = 32; // SM_CYCAPTION
    int menu_width = 20;
    int menu_height = 28;    // SM_CYMENU, SM_CYMENUSIZE
    int minimum_width = 160; // SM_CXMIN
    int minimum_height = 40; // SM_CYMIN
    int combo_height = 24;   // Of a closed combo box in the GUI font.
    int drag_width = 4;      // SM_CXDRAG
    int drag_height = 4;     // SM_CYDRAG
    int icon_size = 32;      // SM_CXICON
    int wheel_lines = 3;
    int caret_blink = 500; // In milliseconds, like the next one.
    int double_click = 500;
};
inline constexpr SystemMetrics system_metrics;

FontHandle GetCaptionFont();
FontHandle GetMenuFont();

enum SystemColour {
    COLOR_SCROLLBAR,
    COLOR_ACTIVECAPTION,
    COLOR_INACTIVECAPTION,
    COLOR_MENU,
    COLOR_WINDOW,
    COLOR_WINDOWFRAME,
    COLOR_MENUTEXT,
    COLOR_WINDOWTEXT,
    COLOR_CAPTIONTEXT,
    COLOR_INACTIVECAPTIONTEXT,
    COLOR_HIGHLIGHT,
    COLOR_HIGHLIGHTTEXT,
    COLOR_HOTLIGHT, // What the mouse is on.
    COLOR_BTNFACE,
    COLOR_BTNSHADOW,
    COLOR_BTNHIGHLIGHT,
    COLOR_BTNTEXT,
    COLOR_GRAYTEXT,
    COLOR_INFOTEXT,
    COLOR_INFOBK,
    COLOR_COUNT
};
Colour GetSysColor(SystemColour colour);

Rect GetScreenRect();
// The screen without panels and docks.
Rect GetWorkArea();
// Of the screen that holds a point.
Rect GetWorkArea(Point point);
// Of the screen that shows most of a rectangle, such as a window's.
Rect GetWorkArea(const Rect& rect);

void MessageBeep();

// Tells all top-level windows that a part of the settings changed (WM_SETTINGCHANGE): "devices"
// when printers came or went, "jobs" when they have printed all there was. From any thread.
void NotifySettingChange(std::string_view section);

} // namespace platform
