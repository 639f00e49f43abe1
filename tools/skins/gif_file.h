// The kind of file that the buttons of exported web pages have.
#pragma once

#include "tools/skins/bitmap.h"

namespace skins {

// Of an opaque picture with at most 256 colours. Throws for more.
std::string GifFile(const Bitmap& bitmap);

} // namespace skins
