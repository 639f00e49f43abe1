// Reads the rows of a bitmap in any of its layouts as 32-bit pixels.
#pragma once

#include "platform/draw/picture.h"

namespace platform {

// Whether the sizes are sound and the layout is one that can be read.
bool IsReadable(const BitmapInfo& info, const void* bits);

// `count` pixels from column `x` of a row, which is counted from the top.
void ReadPixels(const BitmapInfo& info, const void* bits, int x, int row, int count,
                uint32_t* pixels);

} // namespace platform
