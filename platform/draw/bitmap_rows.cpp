#include "platform/draw/bitmap_rows.h"

#include <cstring>

namespace platform {

bool IsReadable(const BitmapInfo& info, const void* bits) {
    constexpr int most = 1 << 20;
    const int depth = info.bits_per_pixel;
    if (!bits || info.width <= 0 || info.width > most || info.height == 0 || info.height > most ||
        info.height < -most)
        return false;
    return depth == 24 || depth == 32 || depth == 1 || depth == 4 || depth == 8;
}

void ReadPixels(const BitmapInfo& info, const void* bits, int x, int row, int count,
                uint32_t* pixels) {
    const size_t line = static_cast<size_t>(info.height < 0 ? row : info.height - 1 - row);
    const uint8_t* data = static_cast<const uint8_t*>(bits) + line * info.stride();
    const size_t first = static_cast<size_t>(x);
    if (info.bits_per_pixel == 32) {
        std::memcpy(pixels, data + first * 4, static_cast<size_t>(count) * 4);
        return;
    }
    if (info.bits_per_pixel == 24) {
        data += first * 3;
        for (int i = 0; i < count; i++, data += 3)
            pixels[i] = 0xFF000000u | static_cast<uint32_t>(data[2]) << 16 |
                        static_cast<uint32_t>(data[1]) << 8 | data[0];
        return;
    }
    const size_t depth = static_cast<size_t>(info.bits_per_pixel);
    const size_t mask = (size_t{1} << depth) - 1;
    for (size_t i = first; i < first + static_cast<size_t>(count); i++) {
        const size_t shift = 8 - depth - i * depth % 8;
        const size_t index = data[i * depth / 8] >> shift & mask;
        *pixels++ = 0xFF000000u | (index < info.colours.size() ? info.colours[index] : 0);
    }
}

} // namespace platform
