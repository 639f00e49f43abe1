// The eight ways to put one picture on another, for pixels and paints.
//
// With colours multiplied by alpha they all have one form:
//     A · factor(alpha of B) + B · factor(alpha of A), cut at 255
// so one loop serves all of them. A is the first picture, B the second.
#pragma once

#include <array>
#include <cstdint>

#include "albumist/screen/vwd.h"

enum vwd_composite_op {
    VWD_COMPOSE_OVER = 0,
    VWD_COMPOSE_IN = 1,
    VWD_COMPOSE_OUT = 2,
    VWD_COMPOSE_ATOP = 3,
    VWD_COMPOSE_PLUS_ATOP = 4,
    VWD_COMPOSE_XOR = 5,
    VWD_COMPOSE_PLUS = 6,
    VWD_COMPOSE_PLUS_IN = 7,
    vwd_composite_op_count
};

// What remains of one picture, by the alpha of the other one.
enum class vwd_factor : uint8_t {
    nothing,
    all,
    inside, // As much as the other covers
    outside // and as much as it does not cover.
};

struct vwd_factors {
    vwd_factor a = vwd_factor::all;
    vwd_factor b = vwd_factor::all;
    bool operator==(const vwd_factors&) const = default;
};

constexpr vwd_factors vwd_factors_of(vwd_composite_op op) {
    using enum vwd_factor;
    constexpr vwd_factors list[] = {{all, outside},    {inside, nothing}, {outside, nothing},
                                    {inside, outside}, {inside, all},     {outside, outside},
                                    {all, all},        {inside, inside}};
    static_assert(std::size(list) == vwd_composite_op_count);
    return list[op];
}

// What a factor becomes when the other picture is opaque.
constexpr vwd_factor vwd_factor_of_opaque(vwd_factor factor) {
    return factor == vwd_factor::inside    ? vwd_factor::all
           : factor == vwd_factor::outside ? vwd_factor::nothing
                                           : factor;
}

// i · j / 255, to the nearest number.
constexpr uint32_t vwd_multiply_bytes(uint32_t i, uint32_t j) {
    const uint32_t t = i * j + 128;
    return (t + (t >> 8)) >> 8;
}

// A row of pixels, or one colour all along it.
class vwd_pixel_row {
public:
    explicit vwd_pixel_row(const uint32_t* pixels) : pixels_(pixels) {}
    explicit vwd_pixel_row(uint32_t colour) { colour_.fill(colour); }

    // Eight pixels that can be read from the given one on.
    const uint32_t* at(int i) const { return pixels_ ? pixels_ + i : colour_.data(); }

private:
    const uint32_t* pixels_ = nullptr;
    std::array<uint32_t, 8> colour_;
};

// `out` may be one of the operands.
void vwd_blend_row(vwd_factors factors, const vwd_pixel_row& a, const vwd_pixel_row& b, int count,
                   uint32_t* out);
uint32_t vwd_blend_pixel(vwd_factors factors, uint32_t a, uint32_t b);

// Colours of paints are not multiplied, which keeps them exact where little alpha remains.
vwd_paint vwd_blend_paints(vwd_composite_op op, const vwd_paint& a, const vwd_paint& b);
