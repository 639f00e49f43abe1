// A field for one line of text: the class "Edit".
//
// Places in the text are bytes; one within a character counts as its start. Every change, also by
// WM_SETTEXT, sends EN_UPDATE and then EN_CHANGE before the call returns.
#pragma once

#include <cstdint>

namespace platform {

using EditStyle = uint32_t;
constexpr EditStyle ES_AUTOHSCROLL = 0x0080; // Accepted; a line always scrolls.
constexpr EditStyle ES_NOHIDESEL = 0x0100;   // Shows the selection without the focus, too.
constexpr EditStyle ES_READONLY = 0x0800;
constexpr EditStyle ES_NUMBER = 0x2000; // Takes only digits from the keyboard.
// Of rich edits.
constexpr EditStyle ES_MULTILINE = 0x0004;
constexpr EditStyle ES_AUTOVSCROLL = 0x0040;
constexpr EditStyle ES_WANTRETURN = 0x1000; // Enter starts a paragraph, also in a dialog.

using EditMessage = uint32_t;
// w: uint32_t* start, l: uint32_t* end, either may be missing. Both, as by MakeLong.
constexpr EditMessage EM_GETSEL = 0x00B0;
constexpr EditMessage EM_SETSEL = 0x00B1; // w: start, l: end, where the caret goes. (0, -1) is all.
constexpr EditMessage EM_SCROLLCARET = 0x00B7;
constexpr EditMessage EM_GETMODIFY = 0x00B8;
constexpr EditMessage EM_SETMODIFY = 0x00B9;
constexpr EditMessage EM_REPLACESEL = 0x00C2; // w: whether it can be undone, l: const char*.
constexpr EditMessage EM_LIMITTEXT = 0x00C5;  // w: characters that can be typed or pasted; 0: any.
constexpr EditMessage EM_CANUNDO = 0x00C6;
constexpr EditMessage EM_UNDO = 0x00C7; // Whether there was something. Of a line, also undoes that.
constexpr EditMessage EM_EMPTYUNDOBUFFER = 0x00CD;
constexpr EditMessage EM_SETREADONLY = 0x00CF; // w: whether it is.
// w: place. The point in the client area, as scrolled; -1 at the end of a plain edit's text.
constexpr EditMessage EM_POSFROMCHAR = 0x00D6;

constexpr int EN_SETFOCUS = 0x0100;
constexpr int EN_KILLFOCUS = 0x0200;
constexpr int EN_CHANGE = 0x0300;
constexpr int EN_UPDATE = 0x0400;

void RegisterEdit();

} // namespace platform
