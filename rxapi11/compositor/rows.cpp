#include "rxapi11/compositor/rows.h"

#include "rxapi11/compositor/lanes.h"

#include <algorithm>

PLATFORM_WIDE void swdil_premultiply_rows(const swdil_rows& rows, int32_t count) {
    for (int32_t i = 0; i < count; i += swdil_block) {
        const swdil_pixels opacity = swdil_split(swdil_load_bytes(rows[3] + i));
        const swdil_lanes mask = swdil_first_bytes(std::min(count - i, swdil_block));
        for (int channel = 0; channel < 3; ++channel) {
            const swdil_lanes old = swdil_load_bytes(rows[size_t(channel)] + i);
            const swdil_pixels colour = swdil_split(old);
            const swdil_lanes scaled = swdil_join(
                {swdil_product(colour.even, opacity.even), swdil_product(colour.odd, opacity.odd)});
            const swdil_lanes result = (scaled & mask) | (old & ~mask);
            std::memcpy(rows[size_t(channel)] + i, &result, sizeof result);
        }
    }
}

// 256 * 255 / opacity, rounded; 0 where the opacity is 0, so that transparent pixels become black.
static constexpr auto steps = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t opacity = 1; opacity < 256; ++opacity)
        table[opacity] = (130560 / opacity + 1) >> 1;
    return table;
}();

static bool all_opaque(const uint8_t* opacity) {
    uint64_t words[swdil_block / 8];
    std::memcpy(words, opacity, sizeof words);
    return (words[0] & words[1] & words[2] & words[3]) == ~uint64_t(0);
}

PLATFORM_WIDE void swdil_straighten_rows(const swdil_rows& rows, int32_t count) {
    for (int32_t i = 0; i < count; i += swdil_block) {
        // Most pixels of a page are opaque, and those do not change.
        if (all_opaque(rows[3] + i))
            continue;
        uint32_t step[swdil_block];
        for (int32_t k = 0; k < swdil_block; ++k)
            step[k] = steps[rows[3][i + k]];
        const int32_t pixels = std::min(count - i, swdil_block);
        for (size_t channel = 0; channel < 3; ++channel) {
            uint8_t colour[swdil_block];
            for (int32_t k = 0; k < swdil_block; ++k)
                colour[k] = uint8_t(std::min((128 + rows[channel][i + k] * step[k]) >> 8, 255u));
            if (pixels == swdil_block)
                std::memcpy(rows[channel] + i, colour, swdil_block);
            else
                std::memcpy(rows[channel] + i, colour, size_t(pixels));
        }
    }
}

PLATFORM_WIDE void swdil_pack_row(uint32_t* pixels, const swdil_rows& rows, int32_t count) {
    const uint8_t* __restrict c0 = rows[0];
    const uint8_t* __restrict c1 = rows[1];
    const uint8_t* __restrict c2 = rows[2];
    const uint8_t* __restrict opacity = rows[3];
    uint8_t* __restrict bytes = reinterpret_cast<uint8_t*>(pixels);
    for (int32_t i = 0; i < count; ++i) {
        bytes[4 * i] = c0[i];
        bytes[4 * i + 1] = c1[i];
        bytes[4 * i + 2] = c2[i];
        bytes[4 * i + 3] = opacity[i];
    }
}

PLATFORM_WIDE void swdil_pack_greys(uint32_t* pixels, const uint8_t* greys, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        pixels[i] = greys[i] * 0x010101u | 0xFF000000;
}

PLATFORM_WIDE static void repeat_pixel(uint32_t* pixels, uint32_t* end, uint32_t pixel) {
    std::fill(pixels, end, pixel);
}

void swdil_fill_rows(uint32_t* pixels, uint32_t* end, uint32_t pixel) {
    // White paper and empty rows are one byte again and again, which nothing writes faster.
    if (pixel == (pixel & 255) * 0x01010101u)
        std::memset(pixels, int(pixel & 255), size_t(end - pixels) * 4);
    else
        repeat_pixel(pixels, end, pixel);
}

PLATFORM_WIDE void swdil_split_row(const swdil_rows& rows, const uint32_t* pixels, int32_t count) {
    uint8_t* __restrict c0 = rows[0];
    uint8_t* __restrict c1 = rows[1];
    uint8_t* __restrict c2 = rows[2];
    uint8_t* __restrict opacity = rows[3];
    const uint8_t* __restrict bytes = reinterpret_cast<const uint8_t*>(pixels);
    for (int32_t i = 0; i < count; ++i) {
        c0[i] = bytes[4 * i];
        c1[i] = bytes[4 * i + 1];
        c2[i] = bytes[4 * i + 2];
        opacity[i] = bytes[4 * i + 3];
    }
}

PLATFORM_WIDE void swdil_split_colour(const swdil_rows& rows, const uint32_t* pixels,
                                      int32_t count) {
    uint8_t* __restrict c0 = rows[0];
    uint8_t* __restrict c1 = rows[1];
    uint8_t* __restrict c2 = rows[2];
    for (int32_t i = 0; i < count; ++i) {
        c0[i] = uint8_t(pixels[i]);
        c1[i] = uint8_t(pixels[i] >> 8);
        c2[i] = uint8_t(pixels[i] >> 16);
    }
}

PLATFORM_WIDE void swdil_extract_opacity(uint8_t* __restrict row, const uint32_t* pixels,
                                         int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        row[i] = uint8_t(pixels[i] >> 24);
}
