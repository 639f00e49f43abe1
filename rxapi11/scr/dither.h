// Ordered dithers for displays with few colours. Rows have 4-byte pixels; x and y say where the
// first pixel lies in the matrix, which repeats.
#pragma once

#include <array>
#include <cstdint>

// Each of 0 to 254 four or five times, neighbours as unlike as they can be.
extern const uint8_t scr_threshold_matrix[32][32];

inline int scr_threshold(int x, int y) {
    return scr_threshold_matrix[y & 31][x & 31];
}

// One of the levels from 0 to `top` for a value from 0 to 255.
inline int scr_quantise(int value, int top, int threshold) {
    const int sum = threshold + top * value;
    return (sum + (sum >> 8)) >> 8;
}

// 0x00RRGGBB: six reds, seven greens and five blues, of which blue changes fastest.
inline constexpr auto scr_palette = [] {
    std::array<uint32_t, 210> colours{};
    for (uint32_t i = 0; i < colours.size(); i++)
        colours[i] = i / 35 * 255 / 5 << 16 | i / 5 % 7 * 255 / 6 << 8 | i % 5 * 255 / 4;
    return colours;
}();

inline constexpr std::array<uint32_t, 16> scr_sixteen_colours = {
    0x000000, 0x800000, 0x008000, 0x808000, 0x000080, 0x800080, 0x008080, 0xC0C0C0,
    0x808080, 0xFF0000, 0x00FF00, 0xFFFF00, 0x0000FF, 0xFF00FF, 0x00FFFF, 0xFFFFFF};

// Places in `scr_palette`, `step` bytes apart. Green goes against the other two, which keeps greys
// even. `coverage`, unless it is null, gets the fourth bytes.
void scr_dither_rgb_palette(const uint8_t* pixels, int count, int x, int y, uint8_t* places,
                            int step, uint8_t* coverage = nullptr, int coverage_step = 1);

// The place of one pixel in `scr_sixteen_colours`, and the threshold of its blue.
uint8_t scr_nearest_of_sixteen(const uint8_t* pixel, int x, int y);
inline int scr_blue_threshold(int x, int y) {
    return scr_threshold(x, y - 9);
}
// Two pixels a byte, the first in the high half.
void scr_dither_rgb_16(const uint8_t* pixels, int count, int x, int y, uint8_t* places);
