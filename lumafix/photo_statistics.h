// What the pixels of a photo say: how often each luminance occurs and with which colour, which hues
// there are, and how colourful they are.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace lumafix {

struct LuminanceBin {
    uint32_t samples = 0;
    uint32_t chroma_samples = 0;
    int64_t red = 0;  // sum of R-Y
    int64_t blue = 0; // sum of B-Y
};

struct PhotoStatistics {
    std::array<LuminanceBin, 256> luminance{};
    std::array<uint32_t, 360> hues{};
    std::array<uint32_t, 250> chroma_lengths{};
};

// Where the pixels of an image lie. Strides are in bytes and may be negative.
struct PixelArea {
    const uint8_t* pixels;
    uint32_t width;
    uint32_t height;
    ptrdiff_t rowStride;
    ptrdiff_t pixelStride;
};

enum class PixelOrder { none, ycbcr, bgr, rgb };

PixelOrder pixel_order(int32_t format);

void gather_statistics(PhotoStatistics& statistics, const PixelArea& area, PixelOrder order,
                       bool with_chroma);

} // namespace lumafix
