// The question mark of a caption: the next press asks a control what it is for.
#pragma once

#include "platform/windows/types.h"

namespace platform {

// Runs until a press, which becomes WM_HELP, or any key.
void RunContextHelp(WindowHandle window);

} // namespace platform
