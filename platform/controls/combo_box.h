// A choice that opens as a list: the class "ComboBox". Its list is a hidden window of the class
// "ComboLBox" on the desktop, made and destroyed together with it; the list asks the combo box for
// its colours (WM_CTLCOLORLISTBOX) whenever it paints.
//
// The height that a combo box is given is that with its list open; the window keeps that of one
// item.
#pragma once

#include <cstdint>

namespace platform {

using ComboBoxStyle = uint32_t;
constexpr ComboBoxStyle CBS_DROPDOWN = 2; // Behaves as the next one: nothing can be typed.
constexpr ComboBoxStyle CBS_DROPDOWNLIST = 3;
constexpr ComboBoxStyle CBS_OWNERDRAWFIXED = 0x0010; // As the styles of list boxes.
constexpr ComboBoxStyle CBS_OWNERDRAWVARIABLE = 0x0020;
constexpr ComboBoxStyle CBS_SORT = 0x0100;
constexpr ComboBoxStyle CBS_HASSTRINGS = 0x0200;

constexpr int CB_ERR = -1;

// Where nothing else is said, these are the messages of list boxes under other numbers.
using ComboBoxMessage = uint32_t;
constexpr ComboBoxMessage CB_ADDSTRING = 0x0143;
constexpr ComboBoxMessage CB_GETCOUNT = 0x0146;
constexpr ComboBoxMessage CB_GETCURSEL = 0x0147; // While the list is open, what the mouse is on.
constexpr ComboBoxMessage CB_GETLBTEXT = 0x0148; // w: position, l: std::string*. The length.
constexpr ComboBoxMessage CB_RESETCONTENT = 0x014B;
constexpr ComboBoxMessage CB_FINDSTRING = 0x014C;
constexpr ComboBoxMessage CB_SETCURSEL = 0x014E;
constexpr ComboBoxMessage CB_SHOWDROPDOWN = 0x014F; // w: whether to open the list.
constexpr ComboBoxMessage CB_GETDROPPEDCONTROLRECT =
    0x0152;                                          // l: Rect* on the screen, list and all.
constexpr ComboBoxMessage CB_SETITEMHEIGHT = 0x0153; // w: position, -1 for the combo box itself.
constexpr ComboBoxMessage CB_GETITEMHEIGHT = 0x0154;
constexpr ComboBoxMessage CB_GETDROPPEDSTATE = 0x0157; // Whether the list is open.
constexpr ComboBoxMessage CB_FINDSTRINGEXACT = 0x0158;
constexpr ComboBoxMessage CB_GETTOPINDEX = 0x015B;
constexpr ComboBoxMessage CB_SETTOPINDEX = 0x015C;
constexpr ComboBoxMessage CB_GETDROPPEDWIDTH = 0x015F;
constexpr ComboBoxMessage CB_SETDROPPEDWIDTH = 0x0160; // w: pixels; never less than the combo box.

constexpr int CBN_SELCHANGE = 1; // After CBN_CLOSEUP when the list was open.
constexpr int CBN_DROPDOWN = 7;
constexpr int CBN_CLOSEUP = 8;
constexpr int CBN_SELENDOK = 9;
constexpr int CBN_SELENDCANCEL = 10;

void RegisterComboBox();

} // namespace platform
