// Rows of pixels in, the bytes of a JPEG file out.
//
//     EncodeJpeg({.width = 640, .height = 480, .quality = 90}, [&](int y) { return rows[y]; });
#pragma once

#include <functional>
#include <string>

namespace platform {

struct JpegSettings {
    enum class Pixels { rgb, bgrx, cmyk, count }; // The bytes of one pixel.
    enum class Unit { none, inch, centimetre };

    int width = 0;
    int height = 0;
    Pixels pixels = Pixels::rgb;
    int quality = 0;          // 1 to 100.
    bool full_colour = false; // Colour at full resolution keeps the edges of letters clean.
    bool smallest = false;    // Takes longer, and changes no pixel.
    Unit unit = Unit::none;
    int pixels_per_unit = 1;
};

// Asks for each row once, from the top. The sizes must be from 1 to 65,500; then memory is all
// that can be lacking, which throws std::bad_alloc.
std::string EncodeJpeg(const JpegSettings& settings, const std::function<const void*(int y)>& row);

} // namespace platform
