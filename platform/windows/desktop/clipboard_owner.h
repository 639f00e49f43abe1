// Whether the program that owns the clipboard answers.
//
// Qt asks it on the display's thread and waits for seconds. If that program hangs, all windows here
// would hang with it, so it is asked beforehand, over a line of its own.
#pragma once

#include <chrono>

namespace platform {

// From any thread. True on a display that is not X11: there Qt does not wait.
bool ClipboardOwnerAnswers(std::chrono::milliseconds patience);

} // namespace platform
