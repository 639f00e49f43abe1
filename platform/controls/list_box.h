// Lists of texts: the class "ListBox", and "ComboLBox", the list that a combo box opens.
//
// A list shows its vertical scroll bar (WS_VSCROLL) exactly while its items do not fit. An owner
// that draws is asked by WM_DRAWITEM at once whenever the selection, the focus, the scrolled place
// or the contents of a visible list change, and again in WM_PAINT.
#pragma once

#include <cstdint>

namespace platform {

using ListBoxStyle = uint32_t;
constexpr ListBoxStyle LBS_NOTIFY = 0x0001; // Tells its parent of choices.
constexpr ListBoxStyle LBS_SORT = 0x0002;
constexpr ListBoxStyle LBS_OWNERDRAWFIXED = 0x0010;    // Asks once for the height of all items,
constexpr ListBoxStyle LBS_OWNERDRAWVARIABLE = 0x0020; // or for each.
constexpr ListBoxStyle LBS_HASSTRINGS = 0x0040; // Owner-drawn items are texts, not just numbers.
constexpr ListBoxStyle LBS_NOINTEGRALHEIGHT = 0x0100; // Accepted; a list keeps its height.
constexpr ListBoxStyle LBS_EXTENDEDSEL = 0x0800;      // Several items, with Shift and Ctrl.

constexpr int LB_ERR = -1; // What every message answers when there is no such item.

using ListBoxMessage = uint32_t;
constexpr ListBoxMessage LB_ADDSTRING = 0x0180;    // l: const char*. The item's position.
constexpr ListBoxMessage LB_INSERTSTRING = 0x0181; // w: position, -1 for the end; l: const char*.
constexpr ListBoxMessage LB_DELETESTRING = 0x0182; // w: position. How many are left.
constexpr ListBoxMessage LB_RESETCONTENT = 0x0184;
constexpr ListBoxMessage LB_SETSEL = 0x0185;    // Of several. w: selected, l: position, -1: all.
constexpr ListBoxMessage LB_SETCURSEL = 0x0186; // Of one. w: position, -1: none.
constexpr ListBoxMessage LB_GETSEL = 0x0187;    // w: position. Whether it is selected.
constexpr ListBoxMessage LB_GETCURSEL = 0x0188; // Of several: the one with the focus.
constexpr ListBoxMessage LB_GETTEXT = 0x0189;   // w: position, l: std::string*. The length.
constexpr ListBoxMessage LB_GETCOUNT = 0x018B;
constexpr ListBoxMessage LB_GETTOPINDEX = 0x018E;
// The next item that begins with a text, without case. w: the position before it, -1 for the
// start; goes on from the start at the end. l: const char*.
constexpr ListBoxMessage LB_FINDSTRING = 0x018F;
constexpr ListBoxMessage LB_GETSELITEMS = 0x0191; // w: room, l: int*. How many were written.
constexpr ListBoxMessage LB_SETTOPINDEX = 0x0197; // w: position; as far as there are items.
constexpr ListBoxMessage LB_GETITEMRECT = 0x0198; // w: position, l: Rect*.
constexpr ListBoxMessage LB_GETITEMDATA = 0x0199;
constexpr ListBoxMessage LB_SETITEMDATA = 0x019A;   // w: position, l: the owner's own.
constexpr ListBoxMessage LB_SETITEMHEIGHT = 0x01A0; // w: position, l: pixels.
constexpr ListBoxMessage LB_GETITEMHEIGHT = 0x01A1;
constexpr ListBoxMessage LB_FINDSTRINGEXACT = 0x01A2; // As LB_FINDSTRING, for the whole text.
constexpr ListBoxMessage LB_ITEMFROMPOINT = 0x01A9; // l: point. The nearest; above it 1 if outside.

constexpr int LBN_SELCHANGE = 1;
constexpr int LBN_DBLCLK = 2;
constexpr int LBN_SELCANCEL = 3; // The last selected item no longer is.

void RegisterListBox();

} // namespace platform
