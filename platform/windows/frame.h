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
// Gives a top-level window with a caption its round corners, for this size.
void ShapeFrame(WindowHandle window, Size size);
// The mouse is on this part of the frame, or with HTNOWHERE has left it.
void HoverFramePart(WindowHandle window, int hit_code);

// A press on a part of the frame; follows the mouse until the button goes up.
void PressFramePart(WindowHandle window, int hit_code, Point on_screen);

} // namespace platform
