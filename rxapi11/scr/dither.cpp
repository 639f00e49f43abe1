#include "rxapi11/scr/dither.h"

#include <algorithm>

void scr_dither_rgb_palette(const uint8_t* pixels, int count, int x, int y, uint8_t* places,
                            int step, uint8_t* coverage, int coverage_step) {
    for (int i = 0; i < count; i++, pixels += 4, places += step) {
        const int threshold = scr_threshold(x + i, y);
        *places = uint8_t(scr_quantise(pixels[0], 5, threshold) * 35 +
                          scr_quantise(pixels[1], 6, 254 - threshold) * 5 +
                          scr_quantise(pixels[2], 4, threshold));
        if (coverage)
            coverage[std::ptrdiff_t(i) * coverage_step] = pixels[3];
    }
}

uint8_t scr_nearest_of_sixteen(const uint8_t* pixel, int x, int y) {
    constexpr int bright = 8, light_grey = 7, dark_grey = 8;
    const int thresholds[] = {scr_threshold(x, y), scr_threshold(x, y + 11),
                              scr_blue_threshold(x, y)};
    const auto strongest = std::max_element(pixel, pixel + 3) - pixel;
    const int most = pixel[strongest];
    int place = 0;
    for (int i = 0; i < 3; i++) {
        const bool lit = most < 128 ? thresholds[i] < 2 * pixel[i]
                                    : i == strongest || most * thresholds[i] < 255 * pixel[i];
        place |= lit << i;
    }
    if (most >= 128 && thresholds[strongest] * 127 < 255 * (most - 128))
        place |= bright;
    // The half-bright white would be too light.
    return uint8_t(place == light_grey ? dark_grey : place);
}

void scr_dither_rgb_16(const uint8_t* pixels, int count, int x, int y, uint8_t* places) {
    for (int i = 0; i < count; i++, pixels += 4) {
        const uint8_t place = scr_nearest_of_sixteen(pixels, x + i, y);
        places[i / 2] = uint8_t(i % 2 ? places[i / 2] | place : place << 4);
    }
}
