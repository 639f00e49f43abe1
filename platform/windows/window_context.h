// Device contexts on the pixels of windows.
#pragma once

#include "platform/windows/painting.h"
#include "platform/windows/window_record.h"

namespace platform {

enum class ContextPart { client, window };

// Under the tree's lock. With `update` (from the window's corner) only that part can be drawn.
WindowContext MakeWindowContext(WindowRecord& window, ContextPart part,
                                const Region* update = nullptr);

} // namespace platform
