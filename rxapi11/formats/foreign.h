// Pictures in formats that cannot be read here: those of phones and the web, and the raw files of
// cameras. A person who tries one should hear just that, and not that the photo is damaged.
#pragma once

#include "rxapi11/general/stream.h"

#include <span>

// `start` is the first bytes of the file. The stream is left at any place.
bool img_is_foreign(std::span<const uint8_t> start, stream& file);
