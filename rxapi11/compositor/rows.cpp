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

using Bytes = uint8_t __attribute__((vector_size(16)));
using Pairs = uint16_t __attribute__((vector_size(16)));

struct SixteenPixels {
    Bytes c0, c1, c2, opacity;
};

static Bytes load(const uint8_t* row) {
    Bytes bytes;
    std::memcpy(&bytes, row, sizeof bytes);
    return bytes;
}

// The first or last halves of both, in turns.
static Pairs first(Bytes a, Bytes b) {
    return Pairs(
        __builtin_shufflevector(a, b, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}
static Pairs last(Bytes a, Bytes b) {
    return Pairs(__builtin_shufflevector(a, b, 8, 24, 9, 25, 10, 26, 11, 27, 12, 28, 13, 29, 14, 30,
                                         15, 31));
}

// Eight pixels.
static void put_pixels(uint32_t* pixels, Pairs colours, Pairs colour_and_opacity) {
    const Pairs low =
        __builtin_shufflevector(colours, colour_and_opacity, 0, 8, 1, 9, 2, 10, 3, 11);
    const Pairs high =
        __builtin_shufflevector(colours, colour_and_opacity, 4, 12, 5, 13, 6, 14, 7, 15);
    std::memcpy(pixels, &low, sizeof low);
    std::memcpy(pixels + 4, &high, sizeof high);
}

// A page is larger than the caches, and its memory takes longer to come than its pixels to make. So
// pixels are called for this long before they are written: about one row of a printed page.
constexpr int32_t ahead = 3072;

// `load_from` gives the pixels from a column on. The rows' padding lets it read past the last one.
template <typename Load>
static void pack(uint32_t* pixels, int32_t count, Load load_from) {
    const auto put_block = [&](uint32_t* to, int32_t column) {
        const auto [c0, c1, c2, opacity] = load_from(column);
        put_pixels(to, first(c0, c1), first(c2, opacity));
        put_pixels(to + 8, last(c0, c1), last(c2, opacity));
    };
    if (count < 16) {
        uint32_t few[16];
        put_block(few, 0);
        std::copy_n(few, count, pixels);
        return;
    }
    for (int32_t i = 0; i < count - 16; i += 16) {
        __builtin_prefetch(pixels + ahead + i, 1);
        put_block(pixels + i, i);
    }
    put_block(pixels + count - 16, count - 16);
}

PLATFORM_WIDE void swdil_pack_row(uint32_t* pixels, const swdil_rows& rows, int32_t count) {
    pack(pixels, count, [=](int32_t i) {
        return SixteenPixels{load(rows[0] + i), load(rows[1] + i), load(rows[2] + i),
                             load(rows[3] + i)};
    });
}

PLATFORM_WIDE void swdil_pack_greys(uint32_t* pixels, const uint8_t* greys, int32_t count) {
    pack(pixels, count, [=](int32_t i) {
        const Bytes grey = load(greys + i);
        return SixteenPixels{grey, grey, grey, Bytes{} + 255};
    });
}

PLATFORM_WIDE static void repeat_pixel(uint32_t* pixels, uint32_t* end, uint32_t pixel) {
    using EightPixels = uint32_t __attribute__((vector_size(32)));
    const EightPixels eight = EightPixels{} + pixel;
    for (; end - pixels >= 16; pixels += 16) {
        __builtin_prefetch(pixels + ahead, 1);
        std::memcpy(pixels, &eight, sizeof eight);
        std::memcpy(pixels + 8, &eight, sizeof eight);
    }
    std::fill(pixels, end, pixel);
}

void swdil_fill_pixels(uint32_t* pixels, uint32_t* end, uint32_t pixel) {
    // White paper and empty rows are one byte again and again, and nothing writes long runs of it
    // faster than memset. It calls for nothing ahead, so the end is left to the loop.
    if (end - pixels > ahead && pixel == (pixel & 255) * 0x01010101u) {
        std::memset(pixels, int(pixel & 255), size_t(end - ahead - pixels) * 4);
        pixels = end - ahead;
    }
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
