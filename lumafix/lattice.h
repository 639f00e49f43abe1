// Lattices as they come from callers, and the colours in them.
#pragma once

#include "lumafix/lumafix.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>

namespace lumafix {

// Whether a lattice takes every eight-bit colour: its nodes rise from 0 to 255 on each axis, and it
// holds three samples of eight or sixteen bits a node. Says nothing of its data.
bool takes_every_colour(const TonixLutDesc& lattice);

size_t node_count(const TonixLutDesc& lattice);

inline uint8_t to_byte(int value) {
    return static_cast<uint8_t>(std::clamp(value, 0, 255));
}

struct Colour {
    uint8_t samples[3];
};

// Turns Y, Cb, Cr with 128 for no chroma into R, G, B.
inline Colour rgb_from_ycbcr(int y, int cb, int cr) {
    constexpr int one = 1 << 16;
    auto scaled = [](int chroma, double factor) {
        return chroma * static_cast<int>(factor * one + 0.5);
    };
    const int level = y * one + one / 2;
    cb -= 128, cr -= 128;
    return {{to_byte((level + scaled(cr, 1.402)) >> 16),
             to_byte((level - scaled(cb, 0.34414) - scaled(cr, 0.71414)) >> 16),
             to_byte((level + scaled(cb, 1.772)) >> 16)}};
}

} // namespace lumafix
