// How pictures are scaled: with the filter's usual size, or one that the page asks for.
#pragma once

#include <cstdint>

struct rip_image_style {
    int32_t mode = 2; // 2 the usual size; 0 and 1 the width and height given here
    int16_t width = 0;
    int16_t height = 0;
    int32_t filter = 0; // box, triangular, gaussian, gaussian_2
    friend bool operator==(const rip_image_style&, const rip_image_style&) = default;
};
