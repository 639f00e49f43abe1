// Arithmetic on 32 pixels at a time.
//
// A plane holds one byte a pixel. 32 bytes are read as 16 numbers of 16 bits, and the even and the
// odd pixels are taken apart with one mask and one shift: that leaves room for products and costs
// less than widening. An operator is written once, as an expression on `swdil_lanes`, and runs on
// both halves. The compiler turns it into whatever vectors the machine has.
#pragma once

#include "platform/base/wide.h"

#include <cstdint>
#include <cstring>

using swdil_lanes = uint16_t __attribute__((vector_size(32)));

inline constexpr int32_t swdil_block = 32; // pixels that are computed together

// Bytes after the last pixel of each row of the compositor, so that blocks may run past it.
inline constexpr int32_t swdil_row_padding = swdil_block;

struct swdil_pixels {
    swdil_lanes even;
    swdil_lanes odd;
};

inline swdil_lanes swdil_load_bytes(const uint8_t* row) {
    swdil_lanes bytes;
    std::memcpy(&bytes, row, sizeof bytes);
    return bytes;
}

inline swdil_pixels swdil_split(swdil_lanes bytes) {
    return {bytes & 255, bytes >> 8};
}

// Each result keeps its own 8 bits.
inline swdil_lanes swdil_join(swdil_pixels pixels) {
    return (pixels.even & 255) | (pixels.odd << 8);
}

// The product of two bytes that stand for 0 to 1. The division costs one more multiplication.
inline swdil_lanes swdil_product(swdil_lanes a, swdil_lanes v) {
    return (a * v + 127) / 255;
}
inline uint8_t swdil_product(uint8_t a, uint8_t v) {
    return uint8_t((a * v + 127) / 255);
}

inline swdil_lanes swdil_smaller(swdil_lanes a, swdil_lanes b) {
    return a < b ? a : b;
}
inline swdil_lanes swdil_larger(swdil_lanes a, swdil_lanes b) {
    return a > b ? a : b;
}

// All bits for the first `count` bytes of a block, none for the rest.
inline swdil_lanes swdil_first_bytes(int32_t count) {
    alignas(64) static constexpr struct Edge {
        uint8_t bytes[2 * swdil_block] = {};
        constexpr Edge() {
            for (int i = 0; i < swdil_block; ++i)
                bytes[i] = 255;
        }
    } edge;
    return swdil_load_bytes(edge.bytes + swdil_block - count);
}
