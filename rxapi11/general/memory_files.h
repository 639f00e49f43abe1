// Files whose bytes are the client's memory: registered once, then read by name by every thread.
#pragma once

#include "rxapi11/general/core.h"

#include <cstddef>
#include <span>
#include <string>
#include <string_view>

// Registers the pieces as one file and answers its name, which begins "[internal]". The pieces are
// not copied: they have to stay until the file is removed. Empty with an error pending when a piece
// has a size but no address.
std::string register_memory_file(Core& core, std::span<const std::span<const std::byte>> pieces);
// Streams that are still open on the file fail from now on.
bool remove_memory_file(Core& core, std::string_view name);
