// Some desktops let a window come to the front only for a program that a person has just started.
// Such a start has a permission for that, and can hand it to the program that runs already.
#pragma once

#include <string>

namespace platform {

// What this start was given; empty when it was nothing.
std::string GetForegroundPermission();

// The next SetForegroundWindow uses it.
void AllowSetForegroundWindow(const std::string& permission);

// For the host, which does that.
std::string TakeForegroundPermission();

} // namespace platform
