// What the library takes from the user's system when it starts.
#pragma once

#include <string>

// The file of the first or second halftone screen (0 or 1), from the section "Rendrix RIP" of the
// user's win.ini.
std::string default_screen_file(int index);
