// The frame that the layer gives to windows without skins: border, caption with its buttons, scroll
// bars. Flat and quiet.
#pragma once

#include "platform/windows/window.h"

namespace platform {

// The client area that such a frame leaves of a window rectangle.
Rect InsideFrame(const Rect& window, uint32_t style, uint32_t extended_style);

int FrameHitTest(WindowHandle window, Point on_screen);
void PaintDefaultFrame(WindowHandle window);
void InvalidateFrame(WindowHandle window);

// A press on a part of the frame; follows the mouse until the button goes up.
void PressFramePart(WindowHandle window, int hit_code, Point on_screen);

} // namespace platform
