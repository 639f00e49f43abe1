// A text about what the library holds and does, to which each module adds its lines.
#pragma once

#include "rxapi11/general/core.h"

#include <string>

// Appends lines when the detail asked for is high enough. What goes beyond the room is cut off.
using status_callback = void (*)(Core& core, int detail, std::string& text);

// False with an error pending when 64 are registered already, or when it never was.
bool st_add_status_callback(Core& core, status_callback callback);
bool st_remove_status_callback(Core& core, status_callback callback);

// The text, made anew when it is a second old or the detail differs. It stays valid until the next
// call.
const char* st_status_text(Core& core, int detail);
