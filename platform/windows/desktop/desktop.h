// The program on a real desktop.
#pragma once

#include <functional>

namespace platform {

// Whether the environment names one.
bool HasDisplay();

// Opens the display and runs `program` on a thread of its own, which may make windows; the calling
// thread, which must be the process's first, serves the display until `program` returns. Answers
// what that returned. Without a display the process ends with 1 and a message on the error output.
//
// The density is taken from the screen. The desktop knows the program as NAME.desktop, by the name
// of its file in small letters. Signals that ask it to end close its main windows.
int RunOnDesktop(int& argc, char** argv, const std::function<int()>& program);

} // namespace platform
