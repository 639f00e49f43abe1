#include "albumist/screen/soft/pixel_blend.h"

#include <algorithm>
#include <cstring>

#include "platform/base/wide.h"

namespace {

constexpr int block = 8; // Pixels that are computed together.
using Pixels = uint32_t __attribute__((vector_size(4 * block)));
using Lanes = uint16_t __attribute__((vector_size(4 * block))); // Every other byte, with room.

// Every factor is (alpha & mask) ^ flip, because 255 - alpha has all bits of alpha flipped.
struct Bits {
    uint16_t mask;
    uint16_t flip;
};
constexpr Bits BitsOf(vwd_factor factor) {
    const bool by_alpha = factor == vwd_factor::inside || factor == vwd_factor::outside;
    const bool flipped = factor == vwd_factor::all || factor == vwd_factor::outside;
    return {static_cast<uint16_t>(by_alpha ? 255 : 0), static_cast<uint16_t>(flipped ? 255 : 0)};
}

inline Pixels Load(const uint32_t* from) {
    Pixels pixels;
    std::memcpy(&pixels, from, sizeof pixels);
    return pixels;
}

inline Lanes Factor(Pixels other, Bits bits) {
    const Pixels alpha = other >> 24;
    return (reinterpret_cast<Lanes>(alpha | alpha << 16) & bits.mask) ^ bits.flip;
}

inline Lanes Product(Lanes a, Lanes b) {
    const Lanes t = a * b + 128;
    return (t + (t >> 8)) >> 8;
}

inline Lanes Sum(Lanes a, Lanes factor_a, Lanes b, Lanes factor_b) {
    const Lanes sum = Product(a, factor_a) + Product(b, factor_b);
    const Lanes most = sum - sum + 255;
    return sum < most ? sum : most;
}

inline Pixels Blend(Pixels a, Pixels b, Bits bits_a, Bits bits_b) {
    const Lanes factor_a = Factor(b, bits_a);
    const Lanes factor_b = Factor(a, bits_b);
    const Lanes lanes_a = reinterpret_cast<Lanes>(a);
    const Lanes lanes_b = reinterpret_cast<Lanes>(b);
    const Lanes even = Sum(lanes_a & 255, factor_a, lanes_b & 255, factor_b);
    const Lanes odd = Sum(lanes_a >> 8, factor_a, lanes_b >> 8, factor_b);
    return reinterpret_cast<Pixels>(even | odd << 8);
}

PLATFORM_WIDE void BlendRow(Bits bits_a, Bits bits_b, const vwd_pixel_row& a,
                            const vwd_pixel_row& b, int count, uint32_t* out) {
    int i = 0;
    for (; i + block <= count; i += block) {
        const Pixels blended = Blend(Load(a.at(i)), Load(b.at(i)), bits_a, bits_b);
        std::memcpy(out + i, &blended, sizeof blended);
    }
    if (i == count)
        return;
    const size_t rest = sizeof(uint32_t) * static_cast<size_t>(count - i);
    Pixels last_a = {};
    Pixels last_b = {};
    std::memcpy(&last_a, a.at(i), rest);
    std::memcpy(&last_b, b.at(i), rest);
    const Pixels blended = Blend(last_a, last_b, bits_a, bits_b);
    std::memcpy(out + i, &blended, rest);
}

} // namespace

void vwd_blend_row(vwd_factors factors, const vwd_pixel_row& a, const vwd_pixel_row& b, int count,
                   uint32_t* out) {
    BlendRow(BitsOf(factors.a), BitsOf(factors.b), a, b, count, out);
}

uint32_t vwd_blend_pixel(vwd_factors factors, uint32_t a, uint32_t b) {
    const auto factor = [](vwd_factor f, uint32_t other) {
        const Bits bits = BitsOf(f);
        return (other >> 24 & bits.mask) ^ bits.flip;
    };
    const uint32_t factor_a = factor(factors.a, b);
    const uint32_t factor_b = factor(factors.b, a);
    uint32_t blended = 0;
    for (int shift = 0; shift < 32; shift += 8)
        blended |= std::min(255u, vwd_multiply_bytes(a >> shift & 255, factor_a) +
                                      vwd_multiply_bytes(b >> shift & 255, factor_b))
                   << shift;
    return blended;
}

// ---- Paints

namespace {

// Turns a colour that was multiplied by alpha back, halves upwards.
uint32_t Divide(uint32_t alpha, uint32_t value) {
    if (alpha == 0)
        return value == 0 ? 0 : 255;
    return std::min(255u, (2 * 255 * value + alpha) / (2 * alpha));
}

// How much alpha each paint gives to the result.
struct Shares {
    uint32_t a;
    uint32_t b;
};
Shares SharesOf(vwd_factors factors, uint32_t alpha_a, uint32_t alpha_b) {
    const auto share = [](vwd_factor factor, uint32_t own, uint32_t other) {
        const Bits bits = BitsOf(factor);
        return vwd_multiply_bytes(own, (other & bits.mask) ^ bits.flip);
    };
    return {share(factors.a, alpha_a, alpha_b), share(factors.b, alpha_b, alpha_a)};
}

uint32_t BlendColour(vwd_composite_op op, uint32_t alpha_a, uint32_t a, uint32_t alpha_b,
                     uint32_t b, Shares shares) {
    constexpr auto multiply = vwd_multiply_bytes;
    const uint32_t alpha = shares.a + shares.b;
    switch (op) {
    case VWD_COMPOSE_IN:
    case VWD_COMPOSE_OUT:
        return a;
    case VWD_COMPOSE_ATOP:
        return multiply(alpha_a, a) + multiply(255 - alpha_a, b);
    case VWD_COMPOSE_OVER:
        return Divide(alpha, multiply(255 - alpha_a, multiply(alpha_b, b)) + multiply(alpha_a, a));
    default: {
        const uint32_t sum = multiply(shares.a, a) + multiply(shares.b, b);
        return alpha <= 255 ? Divide(alpha, sum) : std::min(255u, sum);
    }
    }
}

} // namespace

vwd_paint vwd_blend_paints(vwd_composite_op op, const vwd_paint& a, const vwd_paint& b) {
    const Shares shares = SharesOf(vwd_factors_of(op), a.alpha, b.alpha);
    const auto colour = [&](uint8_t of_a, uint8_t of_b) {
        return static_cast<uint8_t>(BlendColour(op, a.alpha, of_a, b.alpha, of_b, shares));
    };
    vwd_paint blended;
    blended.red = colour(a.red, b.red);
    blended.green = colour(a.green, b.green);
    blended.blue = colour(a.blue, b.blue);
    blended.alpha = static_cast<uint8_t>(std::min(255u, shares.a + shares.b));
    return blended;
}
