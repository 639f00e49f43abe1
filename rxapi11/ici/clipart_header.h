// The header of clip-art files.
#pragma once

#include "rxapi11/ici/clipart.h"

// Reads the header from its first line to "#end-header" and looks for the files that it names.
// False with an error pending.
bool clipart_read_header(Core& core, ici::File& file, const std::string& path,
                         const rx_file_finder& find, rx_clipart& clipart);
