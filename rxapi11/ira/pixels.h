// Rows of samples as files and clients store them, turned into the library's pixels.
//
// The functions work on one row in buffers of the caller. A pixel is four bytes: three colours that
// are not multiplied by the opacity, and the opacity. Between unpacking and conversion the four
// bytes can also be the amounts of four inks.
#pragma once

#include <cstdint>
#include <span>

inline constexpr uint32_t img_grey = 0xFF808080; // stands for what cannot be read

struct img_layout {
    int bits = 8;     // a sample: 1 to 8, 12 or 16, packed from the most significant bit on
    int channels = 3; // colours of a pixel, 0 to 4
    int extra = 0;    // samples behind them, of which the first can be the opacity
    bool opacity = false;
    bool premultiplied = false;
    bool native = false; // samples of 16 bits stand the way this machine has them

    int samples() const { return channels + extra; }
    int64_t row_bytes(int64_t width) const { return (width * samples() * bits + 7) / 8; }
};

// Pixels x to x + count - 1 of a row. One colour fills all three. Four colours are inks and take
// the place of the opacity; when there is an opacity as well, they become red, green and blue at
// once.
void img_unpack_row(const img_layout& layout, const uint8_t* row, int32_t x, int32_t count,
                    uint32_t* pixels);

// The colours of pixels that were multiplied by their opacity.
void img_unpremultiply(std::span<uint32_t> pixels);
void img_premultiply(std::span<uint32_t> pixels);
// Opaque pixels: what shows through is white paper.
void img_blend_on_white(std::span<uint32_t> pixels);

// Inks without a profile: black covers what the other inks leave. The pixels are red, green and
// blue and opaque afterwards.
void img_inks_to_rgb(std::span<uint32_t> pixels);
