// Colours as window messages and settings carry them: red in the lowest byte, then green and blue.
#pragma once

#include <cstdint>

namespace platform {

using Colour = uint32_t;

constexpr Colour RGB(unsigned red, unsigned green, unsigned blue) {
    return (red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16;
}
constexpr uint8_t Red(Colour colour) {
    return static_cast<uint8_t>(colour);
}
constexpr uint8_t Green(Colour colour) {
    return static_cast<uint8_t>(colour >> 8);
}
constexpr uint8_t Blue(Colour colour) {
    return static_cast<uint8_t>(colour >> 16);
}

// A pixel as surfaces and pictures hold it: alpha in the highest byte, then red, green and blue.
constexpr uint32_t PixelOf(Colour colour) {
    return 0xFF000000u | static_cast<uint32_t>(Red(colour)) << 16 |
           static_cast<uint32_t>(Green(colour)) << 8 | Blue(colour);
}
constexpr Colour ColourOf(uint32_t pixel) {
    return RGB(pixel >> 16, pixel >> 8, pixel);
}

constexpr Colour white = RGB(255, 255, 255);
constexpr Colour black = RGB(0, 0, 0);

} // namespace platform
