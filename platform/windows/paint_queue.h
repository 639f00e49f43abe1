// How a thread's queue finds out what there is to paint.
#pragma once

#include "platform/windows/thread_queue.h"

namespace platform {

// The next window that needs WM_PAINT, parents first; 0 when there is none. Frames are painted on
// the way, by WM_NCPAINT.
WindowHandle FindWindowToPaint(const ThreadQueue& queue, const MessageRange& range);

} // namespace platform
