// The 210 colours of displays with 256 colours: 6 levels of red, 7 of green and 5 of blue. One
// palette serves the whole process while somebody holds it.
#pragma once

#include <array>
#include <cstdint>

#include "albumist/screen/vwd.h"

constexpr int vwd_palette_red_levels = 6;
constexpr int PFC_NUM_GREEN_LEVELS = 7;
constexpr int PFC_NUM_BLUE_LEVELS = 5;
constexpr int vwd_palette_size =
    vwd_palette_red_levels * PFC_NUM_GREEN_LEVELS * PFC_NUM_BLUE_LEVELS;

// Blue changes fastest, red slowest.
constexpr int vwd_palette_index(int red_level, int green_level, int blue_level) {
    return (red_level * PFC_NUM_GREEN_LEVELS + green_level) * PFC_NUM_BLUE_LEVELS + blue_level;
}

struct vwd_palette {
    std::array<uint32_t, vwd_palette_size> colours; // 0x00RRGGBB
};
