// The parts of placing windows that other files of this room need.
#pragma once

#include "platform/windows/window.h"

namespace platform {

// Sizes travel in 16 bits of a message.
constexpr int largest_window_side = 60000;

// Asks the window for its client area (WM_NCCALCSIZE).
void RecalculateClient(WindowHandle window);
// WM_SIZE and WM_MOVE as they tell the current place.
void SendSizeAndMove(WindowHandle window);
void SendSize(WindowHandle window);
void SendMove(WindowHandle window);

// The limits that a window gives itself (WM_GETMINMAXINFO). The host hears of them too.
MinMaxInfo AskLimits(WindowHandle window);

// Takes over what the desktop has done with a top-level window. The desktop has the last word: a
// window that answered with another place could argue with it for ever.
void TakeHostPlace(WindowHandle window, const Rect& place, bool maximized);
void TakeHostMinimized(WindowHandle window, bool minimized);

} // namespace platform
