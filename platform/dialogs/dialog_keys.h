// The parts of the keyboard rules that making a dialog needs too.
#pragma once

#include "platform/windows/types.h"

namespace platform {

// Shows a push button as the one that Enter presses, or as any other. Does nothing to the rest.
void MarkDefaultButton(WindowHandle button, bool is_default);

} // namespace platform
