// Moving and sizing a window with the mouse.
#pragma once

#include "platform/windows/window.h"

namespace platform {

// Runs until the button goes up, Esc takes it back, or the capture is lost. `edge` is a WMSZ_
// value, or 0 to move the whole window.
void RunMoveSize(WindowHandle window, uint32_t edge);

// The desktop placed the window itself, or ended a move that it was asked to do.
void PlaceByHost(WindowHandle window, const Rect& place, bool maximized);
void EndMoveSize(WindowHandle window);

} // namespace platform
