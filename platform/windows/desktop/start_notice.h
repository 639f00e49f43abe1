// Desktops show that a program starts until a window of it appears. A start that hands its photos
// to the program that runs already has none, and has to say that it is done.
#pragma once

#include <string>

namespace platform {

// What names this start to the desktop; empty when nothing does. To be asked before Qt takes it.
std::string GetStartNotice();
void EndStartNotice(const std::string& notice);

} // namespace platform
