// Ramps of colour as polynomials, with 23 bits behind the point, and the sums and products that
// blending them takes.
#pragma once

#include <array>
#include <optional>

#include "albumist/screen/soft/pixel_blend.h"
#include "albumist/screen/surface.h"

constexpr int64_t vwd_ramp_full = int64_t{255} << vwd_ramp_bits;

constexpr size_t vwd_alpha = 3; // Its place among the four channels.

// Blue, green, red and alpha at a pixel, and what is added to them from pixel to pixel. A plain
// colour is a ramp that does not rise.
struct vwd_ramp {
    std::array<int64_t, 4> values = {};
    std::array<int64_t, 4> firsts = {};
    std::array<int64_t, 4> seconds = {}; // Added to the firsts; alpha has none.
    bool quadratic = false;

    bool is_flat() const { return firsts == std::array<int64_t, 4>() && !quadratic; }
};

// The run must be a plain colour or a ramp. The ramp begins at the run's first pixel.
vwd_ramp vwd_ramp_of(const vwd_any_run& run);

// The pixel at the beginning of a ramp.
uint32_t vwd_pack_ramp(const vwd_ramp& ramp);

// a · factor + b · factor for `count` pixels, or nothing where only pixels can tell. With
// `saturated` the sum is known to be opaque.
std::optional<vwd_ramp> vwd_blend_ramps(vwd_factors factors, const vwd_ramp& a, const vwd_ramp& b,
                                        int count, bool saturated);
