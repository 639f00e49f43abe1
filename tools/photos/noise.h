// Smooth randomness: the same place always has the same value, and near places have near values.
#pragma once

#include <cmath>
#include <cstdint>

inline float random_at(int32_t x, int32_t y, uint32_t seed) {
    uint32_t h = uint32_t(x) * 0x8DA6B343u ^ uint32_t(y) * 0xD8163841u ^ seed * 0xCB1AB31Fu;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    h = (h ^ h >> 12) * 0x297A2D39u;
    return float((h ^ h >> 15) >> 8) / float(1 << 24);
}

inline float smooth_noise(float x, float y, uint32_t seed) {
    const float left = std::floor(x), top = std::floor(y);
    const auto ix = int32_t(left), iy = int32_t(top);
    const auto ease = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const float u = ease(x - left), v = ease(y - top);
    const float a = random_at(ix, iy, seed), b = random_at(ix + 1, iy, seed);
    const float c = random_at(ix, iy + 1, seed), d = random_at(ix + 1, iy + 1, seed);
    return a + (b - a) * u + (c - a + (a - b - c + d) * u) * v;
}

// Noise at many scales at once, 0 to 1, as clouds and mountains have it.
inline float fractal(float x, float y, uint32_t seed, int octaves, float roughness = 0.5f) {
    float sum = 0, weight = 1, total = 0;
    for (int i = 0; i < octaves; i++) {
        sum += weight * smooth_noise(x, y, seed + uint32_t(i));
        total += weight;
        weight *= roughness;
        // Each octave is turned, so that no grid shows.
        const float turned = 1.6f * x + 1.2f * y;
        y = 1.6f * y - 1.2f * x;
        x = turned;
    }
    return sum / total;
}
