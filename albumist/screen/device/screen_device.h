// The output device that renders a page into pixels for the screen:
//
//     VWDX_Pixels pixels;
//     ... the device parameters "resolution_x" and "resolution_y" ...
//     RX_device(VWDX_screen_device, &pixels, x0, y0, x1, y1);
//     ... render, and close the device ...
//
// Each page replaces the pixels of the one before. Any number of threads may render at once.
#pragma once

#include <cstdint>
#include <span>

#include "albumist/screen/bridge/pixels.h"

constexpr const char* VWDX_screen_device = "ab_proxy_loader";

// Before the first worker starts. False, with the library's error set, when it refuses.
bool VWDX_RegisterScreenDevice();

// Red, green, blue and alpha bytes, as the library delivers them, to pixels of the screen.
void VWDX_PremultiplyRow(const uint8_t* from, std::span<uint32_t> to);
