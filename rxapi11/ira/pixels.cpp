#include "rxapi11/ira/pixels.h"

#include <bit>
#include <cstring>

static_assert(std::endian::native == std::endian::little);

namespace {

constexpr uint32_t opaque = 0xFF000000;

uint32_t pixel_of(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    return a | b << 8 | c << 16 | d << 24;
}

// a * b / 255, rounded to the nearest.
uint32_t multiply(uint32_t a, uint32_t b) {
    const uint32_t product = a * b + 128;
    return (product + (product >> 8)) >> 8;
}

// Samples of a row one after the other, as bytes.
class ByteSamples {
public:
    ByteSamples(const img_layout&, const uint8_t* row, int64_t first) : next(row + first) {}
    uint32_t operator()() { return *next++; }
    void skip(int count) { next += count; }

private:
    const uint8_t* next;
};

template <bool native>
class WideSamples {
public:
    WideSamples(const img_layout&, const uint8_t* row, int64_t first) : next(row + first * 2) {}
    uint32_t operator()() {
        const uint32_t value = native ? next[0] | next[1] << 8 : next[0] << 8 | next[1];
        next += 2;
        return (value * 255 + 32895) >> 16;
    }
    void skip(int count) { next += int64_t(count) * 2; }

private:
    const uint8_t* next;
};

class BitSamples {
public:
    BitSamples(const img_layout& layout, const uint8_t* row, int64_t first)
        : row(row), bits(layout.bits), at(first * layout.bits), most((1u << layout.bits) - 1) {}
    uint32_t operator()() {
        uint32_t value = 0;
        for (int left = bits; left > 0;) {
            const int free = 8 - int(at % 8), taken = free < left ? free : left;
            value = value << taken | (row[at / 8] >> (free - taken) & ((1u << taken) - 1));
            at += taken;
            left -= taken;
        }
        return (value * 255 + most / 2) / most;
    }
    void skip(int count) { at += int64_t(count) * bits; }

private:
    const uint8_t* row;
    const int bits;
    int64_t at;
    const uint32_t most;
};

template <typename Samples>
void unpack(const img_layout& layout, const uint8_t* row, int32_t x, int32_t count,
            uint32_t* pixels) {
    const int channels = layout.channels;
    Samples next(layout, row, int64_t(x) * layout.samples());
    for (int32_t i = 0; i < count; i++) {
        uint32_t bytes[4] = {0, 0, 0, 255};
        for (int c = 0; c < channels; c++)
            bytes[c] = next();
        if (channels == 1)
            bytes[1] = bytes[2] = bytes[0];
        pixels[i] = pixel_of(bytes[0], bytes[1], bytes[2], bytes[3]);
        const uint32_t opacity = layout.opacity ? next() : 255;
        next.skip(layout.extra - layout.opacity);
        if (layout.opacity) {
            if (channels == 4)
                img_inks_to_rgb({pixels + i, 1});
            pixels[i] = (pixels[i] & ~opaque) | opacity << 24;
        }
    }
}

void unpack_bytes(const img_layout& layout, const uint8_t* row, int32_t x, int32_t count,
                  uint32_t* pixels) {
    const int samples = layout.samples();
    const uint8_t* from = row + int64_t(x) * samples;
    if (samples == 4 && (layout.channels == 4 || (layout.channels == 3 && layout.opacity))) {
        std::memcpy(pixels, from, size_t(count) * 4);
    } else if (samples == 3 && layout.channels == 3) {
        for (int32_t i = 0; i < count; i++, from += 3)
            pixels[i] = pixel_of(from[0], from[1], from[2], 255);
    } else if (samples == 1 && layout.channels == 1) {
        for (int32_t i = 0; i < count; i++)
            pixels[i] = from[i] * 0x010101u | opaque;
    } else {
        unpack<ByteSamples>(layout, row, x, count, pixels);
    }
}

} // namespace

void img_unpack_row(const img_layout& layout, const uint8_t* row, int32_t x, int32_t count,
                    uint32_t* pixels) {
    if (layout.bits == 8)
        unpack_bytes(layout, row, x, count, pixels);
    else if (layout.bits == 16)
        (layout.native ? unpack<WideSamples<true>> : unpack<WideSamples<false>>)(layout, row, x,
                                                                                 count, pixels);
    else
        unpack<BitSamples>(layout, row, x, count, pixels);
    if (layout.premultiplied && layout.opacity)
        img_unpremultiply({pixels, size_t(count)});
}

void img_unpremultiply(std::span<uint32_t> pixels) {
    for (uint32_t& pixel : pixels) {
        const uint32_t opacity = pixel >> 24;
        if (opacity == 255 || opacity == 0)
            continue;
        uint32_t result = opacity << 24;
        for (int shift = 0; shift < 24; shift += 8) {
            const uint32_t colour = ((pixel >> shift & 255) * 255 + opacity / 2) / opacity;
            result |= (colour < 255 ? colour : 255) << shift;
        }
        pixel = result;
    }
}

void img_premultiply(std::span<uint32_t> pixels) {
    for (uint32_t& pixel : pixels) {
        const uint32_t opacity = pixel >> 24;
        if (opacity != 255)
            pixel = pixel_of(multiply(pixel & 255, opacity), multiply(pixel >> 8 & 255, opacity),
                             multiply(pixel >> 16 & 255, opacity), opacity);
    }
}

void img_blend_on_white(std::span<uint32_t> pixels) {
    for (uint32_t& pixel : pixels) {
        const uint32_t opacity = pixel >> 24;
        if (opacity == 255)
            continue;
        const auto blend = [&](uint32_t colour) { return 255 - multiply(255 - colour, opacity); };
        pixel =
            pixel_of(blend(pixel & 255), blend(pixel >> 8 & 255), blend(pixel >> 16 & 255), 255);
    }
}

void img_inks_to_rgb(std::span<uint32_t> pixels) {
    for (uint32_t& pixel : pixels) {
        const uint32_t paper = 255 - (pixel >> 24);
        pixel = pixel_of(multiply(255 - (pixel & 255), paper),
                         multiply(255 - (pixel >> 8 & 255), paper),
                         multiply(255 - (pixel >> 16 & 255), paper), 255);
    }
}
