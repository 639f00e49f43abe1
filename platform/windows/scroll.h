// Scroll bars as numbers. Windows with skins draw their own; the layer draws them for the windows
// that leave WM_NCPAINT to it.
#pragma once

#include "platform/windows/types.h"

namespace platform {

enum ScrollBar { SB_HORZ = 0, SB_VERT = 1 };

using ScrollInfoMask = uint32_t;
constexpr ScrollInfoMask SIF_RANGE = 0x0001;
constexpr ScrollInfoMask SIF_PAGE = 0x0002;
constexpr ScrollInfoMask SIF_POS = 0x0004;
// A bar with nothing to scroll is disabled instead of hidden.
constexpr ScrollInfoMask SIF_DISABLENOSCROLL = 0x0008;
constexpr ScrollInfoMask SIF_ALL = SIF_RANGE | SIF_PAGE | SIF_POS;

struct ScrollInfo {
    uint32_t mask = SIF_ALL;
    int minimum = 0;
    int maximum = 0;
    int page = 0;
    int position = 0;
    int track_position = 0; // Of the thumb while it is dragged.
};

// Sets what the mask names and answers the position, which stays within minimum and
// maximum - page + 1. Shows or hides the bar by whether there is something to scroll.
int SetScrollInfo(WindowHandle window, int bar, const ScrollInfo& info, bool redraw = true);
ScrollInfo GetScrollInfo(WindowHandle window, int bar);
void SetScrollPos(WindowHandle window, int bar, int position, bool redraw = true);
int GetScrollPos(WindowHandle window, int bar);

// Sets or clears WS_HSCROLL or WS_VSCROLL, and the client area follows.
void ShowScrollBar(WindowHandle window, int bar, bool show);

// Not one that SIF_DISABLENOSCROLL keeps with nothing to scroll.
bool IsScrollBarEnabled(WindowHandle window, int bar);

// WM_HSCROLL and WM_VSCROLL.
using ScrollCode = uint32_t;
constexpr ScrollCode SB_LINEUP = 0;
constexpr ScrollCode SB_LINELEFT = 0;
constexpr ScrollCode SB_LINEDOWN = 1;
constexpr ScrollCode SB_LINERIGHT = 1;
constexpr ScrollCode SB_PAGEUP = 2;
constexpr ScrollCode SB_PAGELEFT = 2;
constexpr ScrollCode SB_PAGEDOWN = 3;
constexpr ScrollCode SB_PAGERIGHT = 3;
constexpr ScrollCode SB_THUMBPOSITION = 4;
constexpr ScrollCode SB_THUMBTRACK = 5;
constexpr ScrollCode SB_TOP = 6;
constexpr ScrollCode SB_LEFT = 6;
constexpr ScrollCode SB_BOTTOM = 7;
constexpr ScrollCode SB_RIGHT = 7;
constexpr ScrollCode SB_ENDSCROLL = 8;

// Where such a message leads from a position: on by a line or a page, to the dragged thumb, or to
// an end. The answer may lie outside the range; a code that moves nothing answers the position
// itself.
int PositionAfter(ScrollCode code, int position, int line, int page, int thumb);
// Where the thumb is. The message tells 16 bits of it; the bar knows all.
int PlaceOfThumb(WindowHandle window, int bar, int told);

} // namespace platform
