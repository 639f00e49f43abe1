// Surfaces of the display, as far as the renderer shows frames through them. There is no such
// display here: the surfaces are ordinary memory, and what is copied to the primary one appears in
// the window. Losing them, which a real display does when its mode changes, can be played by tests.
#pragma once

#include <cstdint>
#include <functional>

#include "albumist/screen/vwd.h"

struct vwd_direct_format {
    int bits = 32;
    uint32_t red_mask = 0xFF0000;
    uint32_t green_mask = 0x00FF00;
    uint32_t blue_mask = 0x0000FF;
};

enum vwd_direct_result : uint32_t {
    DD_OK = 0,
    DDERR_SURFACELOST = 0x887601C2,
    DDERR_WRONGMODE = 0x8876024B,
};

// What a test changes about the display.
struct vwd_direct_display {
    vwd_direct_format format;
    // Asked before each call with its name ("IsLost", "Lock"); anything but DD_OK is its result.
    std::function<uint32_t(const char* function)> fault;
};
vwd_direct_display& vwd_get_direct_display();

// The format of the renderer for pixels that the display describes so, or -1.
int vwd_direct_pixel_format(const vwd_direct_format& format);

// The text for a result code.
const char* vwd_direct_error_text(uint32_t code);
