// Opening pictures, whatever their format is.
#pragma once

#include "rxapi11/ira/file_source.h"

#include <string_view>

// The format is told by what is in the file, not by its name. Without any given colours the file
// says what they are. Empty with an error pending, such as 1301046 when it is no picture.
Ref<img_source> img_open(Core& core, std::string_view name, const img_given_colours& colours = {});
// A scanner. There are none yet, so this is always the error 1301046.
Ref<img_source> img_open_scanner(Core& core, std::string_view name);

// The names of the formats that can be read, and of the scanners.
std::vector<std::string> img_format_names();
std::vector<std::string> img_scanner_names();
