#include "albumist/screen/soft/ramp.h"

#include <algorithm>
#include <cmath>

namespace {

// The product of two values that stand for 0 to 255, halves upwards.
int64_t Multiply(int64_t a, int64_t b) {
    return static_cast<int64_t>(std::floor(static_cast<double>(a) * static_cast<double>(b) /
                                               static_cast<double>(vwd_ramp_full) +
                                           0.5));
}

// How much of a picture remains, along the row.
struct Share {
    int64_t value = 0;
    int64_t first = 0;
};

Share ShareOf(vwd_factor factor, const vwd_ramp& other) {
    switch (factor) {
    case vwd_factor::nothing:
        return {0, 0};
    case vwd_factor::all:
        return {vwd_ramp_full, 0};
    case vwd_factor::inside:
        return {other.values[vwd_alpha], other.firsts[vwd_alpha]};
    case vwd_factor::outside:
        break;
    }
    return {vwd_ramp_full - other.values[vwd_alpha], -other.firsts[vwd_alpha]};
}

// One of the two must not rise.
vwd_ramp Multiply(const vwd_ramp& ramp, Share share) {
    vwd_ramp product;
    for (size_t i = 0; i < 4; ++i) {
        product.values[i] = Multiply(ramp.values[i], share.value);
        product.firsts[i] = share.first == 0 ? Multiply(ramp.firsts[i], share.value)
                                             : Multiply(ramp.values[i], share.first);
        product.seconds[i] = Multiply(ramp.seconds[i], share.value);
    }
    product.quadratic = ramp.quadratic && share.value != 0;
    return product;
}

vwd_ramp Add(const vwd_ramp& a, const vwd_ramp& b) {
    vwd_ramp sum;
    for (size_t i = 0; i < 4; ++i) {
        sum.values[i] = a.values[i] + b.values[i];
        sum.firsts[i] = a.firsts[i] + b.firsts[i];
        sum.seconds[i] = a.seconds[i] + b.seconds[i];
    }
    sum.quadratic = a.quadratic || b.quadratic;
    return sum;
}

// Whether the blend of two ramps that both rise is written as a ramp. Where it is not, pixels are
// closer to the truth.
bool TwoRampsStay(vwd_factors factors, const vwd_ramp& a, const vwd_ramp& b) {
    if (factors.a == vwd_factor::all && factors.b == vwd_factor::all)
        return true;
    if (factors.b == vwd_factor::nothing)
        return !b.quadratic;
    return !a.quadratic && !b.quadratic && factors.a == vwd_factor::inside;
}

bool Fits(const vwd_ramp& ramp, int count, int64_t most_alpha) {
    constexpr int64_t half = int64_t{1} << (vwd_ramp_bits - 1);
    const int64_t n = count - 1;
    for (size_t i = 0; i < 4; ++i) {
        const int64_t most = i == vwd_alpha ? most_alpha : vwd_ramp_full + half - 1;
        const int64_t last =
            ramp.values[i] + n * ramp.firsts[i] + n * (n - 1) / 2 * ramp.seconds[i];
        if (std::min(ramp.values[i], last) < 0 || std::max(ramp.values[i], last) > most)
            return false;
    }
    return true;
}

} // namespace

vwd_ramp vwd_ramp_of(const vwd_any_run& run) {
    vwd_ramp ramp;
    for (size_t i = 0; i < 4; ++i) {
        if (run.run.kind == VWD_RUN_FLAT) {
            ramp.values[i] = int64_t{run.flat.pixel >> (8 * i) & 255} << vwd_ramp_bits;
        } else if (run.run.kind == VWD_RUN_LINEAR) {
            ramp.values[i] = run.linear.values[i];
            ramp.firsts[i] = run.linear.increments[i];
        } else {
            ramp.values[i] = run.quadratic.values[i];
            ramp.firsts[i] = run.quadratic.firsts[i];
            ramp.seconds[i] = i == vwd_alpha ? 0 : run.quadratic.seconds[i];
        }
    }
    ramp.quadratic = run.run.kind == VWD_RUN_QUADRATIC;
    return ramp;
}

uint32_t vwd_pack_ramp(const vwd_ramp& ramp) {
    constexpr int64_t half = int64_t{1} << (vwd_ramp_bits - 1);
    const auto byte = [](int64_t value) { return static_cast<uint32_t>(value >> vwd_ramp_bits); };
    return byte(ramp.values[vwd_alpha] + half) << 24 | byte(ramp.values[2]) << 16 |
           byte(ramp.values[1]) << 8 | byte(ramp.values[0]);
}

std::optional<vwd_ramp> vwd_blend_ramps(vwd_factors factors, const vwd_ramp& a, const vwd_ramp& b,
                                        int count, bool saturated) {
    Share share_a = ShareOf(factors.a, b);
    const Share share_b = ShareOf(factors.b, a);
    if ((share_a.first != 0 && !a.is_flat()) || (share_b.first != 0 && !b.is_flat()))
        return {};
    if (!a.is_flat() && !b.is_flat() && !TwoRampsStay(factors, a, b))
        return {};
    if (factors.b == vwd_factor::nothing && share_a.first == 0) {
        constexpr int64_t half = int64_t{1} << (vwd_ramp_bits - 1);
        share_a.value = (share_a.value + half) >> vwd_ramp_bits << vwd_ramp_bits;
    }
    vwd_ramp sum = Add(Multiply(a, share_a), Multiply(b, share_b));
    if (saturated) {
        if (sum.quadratic)
            return {};
        sum.values[vwd_alpha] = vwd_ramp_full;
        sum.firsts[vwd_alpha] = 0;
        for (size_t i = 0; i < vwd_alpha; ++i)
            if (std::max(sum.values[i], sum.values[i] + (count - 1) * sum.firsts[i]) >
                vwd_ramp_full)
                return {};
    }
    if (!Fits(sum, count, vwd_ramp_full))
        return {};
    return sum;
}
