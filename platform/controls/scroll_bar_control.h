// A scroll bar as a window of its own: the class "ScrollBar". Its parent hears WM_HSCROLL or
// WM_VSCROLL and sets the position itself.
#pragma once

#include <cstdint>

namespace platform {

constexpr uint32_t SBS_VERT = 1;

using ScrollBarMessage = uint32_t;
constexpr ScrollBarMessage SBM_SETPOS = 0x00E0; // w: position, l: whether to redraw.
constexpr ScrollBarMessage SBM_GETPOS = 0x00E1;
constexpr ScrollBarMessage SBM_SETSCROLLINFO =
    0x00E9; // w: whether to redraw, l: const ScrollInfo*.
constexpr ScrollBarMessage SBM_GETSCROLLINFO = 0x00EA; // l: ScrollInfo*.

void RegisterScrollBar();

} // namespace platform
