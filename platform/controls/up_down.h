// Two small arrows that step the number in another control, their buddy: the class
// "msctls_updown32".
//
// A step starts from the number that the buddy shows. It sets the position first and then the
// buddy's text, so whoever hears of the changed text can tell a step from typing: only after a step
// are both the same. Typing alone never moves the position.
#pragma once

#include "platform/controls/control.h"

namespace platform {

using UpDownStyle = uint32_t;
constexpr UpDownStyle UDS_SETBUDDYINT = 0x02; // Writes the position into the buddy.
constexpr UpDownStyle UDS_ALIGNRIGHT = 0x04;  // Stands at the buddy's edge, inside of it.
constexpr UpDownStyle UDS_AUTOBUDDY = 0x10;   // The control before it.
constexpr UpDownStyle UDS_ARROWKEYS = 0x20;   // The arrow keys step while the buddy has the focus.

using UpDownMessage = uint32_t;
constexpr UpDownMessage UDM_SETPOS = WM_USER + 103; // l: position. The one before.
constexpr UpDownMessage UDM_GETPOS = WM_USER + 104;
constexpr UpDownMessage UDM_SETBUDDY = WM_USER + 105; // w: the buddy. The one before.
constexpr UpDownMessage UDM_GETBUDDY = WM_USER + 106;
constexpr UpDownMessage UDM_SETRANGE32 = WM_USER + 111; // w: minimum, l: maximum.
constexpr UpDownMessage UDM_GETRANGE32 = WM_USER + 112; // w: int* minimum, l: int* maximum.

void RegisterUpDown();

} // namespace platform
