// Push buttons, check boxes, radio buttons and group boxes: the class "Button". Its parent hears of
// clicks by WM_COMMAND.
#pragma once

#include <cstdint>

namespace platform {

// The low four bits of the style are the kind.
using ButtonStyle = uint32_t;
constexpr ButtonStyle BS_PUSHBUTTON = 0;
constexpr ButtonStyle BS_DEFPUSHBUTTON = 1;
constexpr ButtonStyle BS_CHECKBOX = 2; // Its owner changes the check.
constexpr ButtonStyle BS_AUTOCHECKBOX = 3;
constexpr ButtonStyle BS_GROUPBOX = 7;
constexpr ButtonStyle BS_AUTORADIOBUTTON = 9;
constexpr ButtonStyle BS_OWNERDRAW = 11; // Asks its parent by WM_DRAWITEM.
constexpr ButtonStyle BS_TYPEMASK = 15;
constexpr ButtonStyle BS_LEFT = 0x0100;
constexpr ButtonStyle BS_RIGHT = 0x0200;
constexpr ButtonStyle BS_CENTER = 0x0300;
constexpr ButtonStyle BS_TOP = 0x0400;
constexpr ButtonStyle BS_BOTTOM = 0x0800;
constexpr ButtonStyle BS_VCENTER = 0x0C00;
constexpr ButtonStyle BS_PUSHLIKE = 0x1000; // A check box or radio button that looks like a button.
constexpr ButtonStyle BS_MULTILINE = 0x2000;

using ButtonMessage = uint32_t;
constexpr ButtonMessage BM_GETCHECK = 0x00F0; // 0 off, 1 on, 2 neither.
constexpr ButtonMessage BM_SETCHECK = 0x00F1; // w: as above.
constexpr ButtonMessage BM_GETSTATE = 0x00F2; // The check, and BST_ bits.
constexpr ButtonMessage BM_SETSTYLE = 0x00F4; // w: the low half of the style, l: whether to redraw.
constexpr ButtonMessage BM_CLICK = 0x00F5;

using ButtonState = uint32_t;
constexpr ButtonState BST_CHECKED = 1;
constexpr ButtonState BST_PUSHED = 4;

constexpr int BN_CLICKED = 0;
constexpr int BN_DOUBLECLICKED = 5;

// To the parent of a button that has got or lost the focus, w: a dialog marks what Enter presses.
constexpr uint32_t WM_BUTTONFOCUS = 0x0369;

void RegisterButton();

} // namespace platform
