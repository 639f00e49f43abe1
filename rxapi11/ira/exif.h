// What cameras write into their pictures, as far as it says how to place them.
#pragma once

#include <cstdint>
#include <span>

struct img_exif {
    uint32_t orientation = 1;
    double x_resolution = 0; // pixels a millimetre, 0 when not told
    double y_resolution = 0;
};

// Reads a block that begins with its byte order. Damaged blocks tell as much as can be read.
img_exif img_read_exif(std::span<const uint8_t> block);
