// Writes finished surfaces into memory in the pixel format of the output.
#pragma once

#include <array>
#include <cstdint>

#include "albumist/screen/area.h"
#include "albumist/screen/surface.h"

// The functions of one format. See vwd.h for how they are called; in the formats 1 to 7 their
// target is a vwd_pixel_target.
struct vwd_pixel_functions {
    vwd_span_copy copy = nullptr;
    vwd_span_fill fill = nullptr;
    vwd_span_commands commands = nullptr;
};

struct vwd_pixel_target {
    uint8_t* pixels = nullptr;
    ptrdiff_t stride = 0; // In bytes.
};

constexpr int vwd_pixel_format_count = 9;

// All formats but that of the callback context, whose functions the caller brings.
std::array<vwd_pixel_functions, vwd_pixel_format_count> vwd_memory_pixel_functions();

const vwd_pixel_functions& vwd_get_pixel_functions(vwd_context& context, int format);

// Draws the part of a surface under the area. The target's first pixel is (origin_x, origin_y).
void vwd_put_surface(const vwd_pixel_functions& functions, vwd_surface& surface,
                     const vwd_area& area, int origin_x, int origin_y, void* target);

// Thresholds of the palette format by pixel.
extern const uint8_t vwd_dither_matrix[32][32];
