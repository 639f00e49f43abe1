// The scroll bars that the layer draws itself.
#pragma once

#include "platform/draw/device_context.h"
#include "platform/windows/scroll.h"

namespace platform {

void DrawScrollBar(DeviceContext& context, const Rect& rect, int bar, const ScrollInfo& info,
                   bool enabled);

// Sends WM_VSCROLL or WM_HSCROLL for a press on a bar until the button goes up. The rectangle is
// from the window's corner.
void FollowScrollBar(WindowHandle window, int bar, const Rect& rect, Point on_screen);

// Where the thumb is while it is dragged; a message has no room for places beyond 16 bits.
void SetTrackPosition(WindowHandle window, int bar, int position);

} // namespace platform
