// Sliders: the class "msctls_trackbar32". The parent hears WM_HSCROLL, or WM_VSCROLL of an upright
// one, with the control as lparam and SB_ENDSCROLL at the end.
#pragma once

#include "platform/windows/messages.h"

namespace platform {

using TrackBarStyle = uint32_t;
constexpr TrackBarStyle TBS_VERT = 0x02; // The least position is at the top.
constexpr TrackBarStyle TBS_BOTH = 0x08;
constexpr TrackBarStyle TBS_NOTICKS = 0x10;

using TrackBarMessage = uint32_t;
constexpr TrackBarMessage TBM_GETPOS = WM_USER;
constexpr TrackBarMessage TBM_SETPOS = WM_USER + 5;       // w: whether to redraw, l: position.
constexpr TrackBarMessage TBM_SETRANGEMIN = WM_USER + 7;  // l: minimum.
constexpr TrackBarMessage TBM_SETRANGEMAX = WM_USER + 8;  // l: maximum.
constexpr TrackBarMessage TBM_SETPAGESIZE = WM_USER + 21; // l: positions. The one before.
constexpr TrackBarMessage TBM_GETPAGESIZE = WM_USER + 22;
constexpr TrackBarMessage TBM_SETLINESIZE = WM_USER + 23;
constexpr TrackBarMessage TBM_GETTHUMBRECT = WM_USER + 25; // l: Rect*.
// l: Rect*. That of an upright slider is reported lying: x and y have changed places.
constexpr TrackBarMessage TBM_GETCHANNELRECT = WM_USER + 26;

void RegisterTrackBar();

} // namespace platform
