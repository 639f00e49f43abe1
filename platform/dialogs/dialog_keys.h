// The parts of the keyboard rules that making a dialog needs too.
#pragma once

#include "platform/windows/types.h"

namespace platform {

// Enter presses the push button that has the focus, and the dialog's usual one while none has it.
// Only that one is marked. To be called when the focus or the usual button has changed, with the
// button that may have the mark without a right to it.
void MarkWhatEnterPresses(WindowHandle dialog, WindowHandle changed);

} // namespace platform
