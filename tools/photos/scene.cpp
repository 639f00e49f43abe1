#include "tools/photos/scene.h"

#include "tools/photos/noise.h"

#include <algorithm>

static float step_between(float from, float to, float value) {
    const float t = std::clamp((value - from) / (to - from), 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

static float sun_x(const Scene& s) {
    return s.sun_x * float(s.width) / float(s.height);
}

static Colour sky(const Scene& s, float x, float y) {
    const float height = std::clamp(1 - y / s.shore, 0.0f, 1.0f);
    Colour colour = mix(s.horizon, s.zenith, std::pow(height, 0.7f));
    const float distance = std::hypot(x - sun_x(s), y - s.sun_y);
    colour =
        colour + s.light * (0.55f * std::exp(-distance * 5) + 0.2f * std::exp(-distance * 1.5f));
    colour = mix(colour, s.light * 1.5f, step_between(0.031f, 0.026f, distance));
    // Clouds lie on a ceiling above the viewer, so they get flat towards the horizon.
    const float depth = 1 / (height + 0.18f);
    const float cloud = fractal((x - 0.7f) * depth * 1.7f + 9, depth * 3.1f, s.seed, 7, 0.55f);
    const float cover = step_between(1 - s.clouds, 1.25f - s.clouds, cloud);
    const float shade =
        fractal((x - 0.72f) * depth * 1.7f + 9, depth * 3.1f - 0.12f, s.seed, 5, 0.55f);
    const Colour lit = mix(s.horizon, s.light, 0.55f) * (1.02f + 0.9f * (cloud - shade));
    colour = mix(colour, lit, cover * 0.88f * step_between(0.0f, 0.18f, height));
    return colour;
}

static float ridge_top(const Scene& s, int ridge, float x) {
    const float near = float(ridge + 1) / float(s.ridges);
    const float seed_x = x * (1.3f + 1.1f * near) + float(ridge) * 17;
    const float peaks = fractal(seed_x, float(ridge) * 3.7f, s.seed + 100, 8, 0.47f);
    return s.shore -
           s.ridge_height * (1.15f - 0.85f * near) * (0.15f + 1.5f * std::max(peaks - 0.28f, 0.0f));
}

static Colour slope(const Scene& s, int ridge, float x, float y, float top) {
    const float near = float(ridge + 1) / float(s.ridges);
    const float scale = 9 + 8 * near;
    const auto height = [&](float dx, float dy) {
        return fractal((x + dx) * scale, (y + dy) * scale * 0.7f, s.seed + 300 + uint32_t(ridge), 7,
                       0.6f);
    };
    const float side = sun_x(s) > x ? 1.0f : -1.0f;
    const float lit =
        std::clamp(0.5f + 5.5f * (height(0, 0) - height(0.012f * side, -0.008f)), 0.05f, 1.3f);
    const float up = (s.shore - y) / std::max(s.ridge_height, 0.01f);
    const float snow = step_between(s.snow_line - 0.08f, s.snow_line + 0.08f,
                                    up + 0.5f * (height(0.5f, 0) - 0.5f));
    Colour colour = mix(s.rock * (0.75f + 0.5f * height(0.3f, 0.2f)), {0.93f, 0.95f, 1.0f}, snow);
    colour = colour * (0.3f + 0.75f * lit) + s.light * (0.1f * lit);
    // Air between the viewer and the ridge, thicker towards its foot.
    const float air =
        (1 - near) * 0.75f + 0.12f + 0.25f * step_between(top, s.shore, y) * (1 - near);
    return mix(colour, mix(s.horizon, s.light, 0.1f), std::min(air, 0.93f));
}

static Colour above_ground(const Scene& s, float x, float y) {
    for (int ridge = s.ridges - 1; ridge >= 0; ridge--)
        if (const float top = ridge_top(s, ridge, x); y > top)
            return slope(s, ridge, x, y, top);
    return sky(s, x, y);
}

static Colour water(const Scene& s, float x, float y) {
    const float depth = (y - s.shore) / (1 - s.shore); // 0 far, 1 near
    const float distance = 1 / (depth + 0.05f);
    const float wave = fractal(x * distance * 2.2f, distance * 13, s.seed + 500, 5, 0.55f) - 0.5f;
    const float mirrored = s.shore - (y - s.shore) * 0.95f + wave * 0.16f * (0.25f + depth);
    const Colour image = above_ground(s, x + wave * 0.03f, std::min(mirrored, s.shore - 0.002f));
    Colour colour = mix(image * 0.9f, s.near_ground, 0.12f + 0.45f * depth);
    const float glitter = std::exp(-std::fabs(x - sun_x(s)) * (7 - 3 * depth));
    return colour + s.light * (step_between(0.09f, 0.2f, wave) * 0.65f * glitter);
}

// Grass and flowers stand in rows that grow towards the viewer.
static Colour meadow(const Scene& s, float x, float y) {
    const float depth = (y - s.shore) / (1 - s.shore);
    const float distance = 1 / (depth + 0.08f);
    const float field = fractal(x * distance * 1.5f, distance * 4, s.seed + 600, 5);
    const float blades = fractal(x * distance * 70, distance * 26, s.seed + 610, 3, 0.7f);
    Colour colour =
        s.near_ground * (0.45f + 0.6f * field + 0.55f * (blades - 0.35f) * (0.4f + depth));
    colour = mix(colour, s.horizon, 0.35f * (1 - step_between(0, 0.35f, depth)));
    const float u = x * distance * 26, v = distance * 30;
    const auto cell_x = int32_t(std::floor(u)), cell_y = int32_t(std::floor(v));
    const float place = random_at(cell_x, cell_y, s.seed + 620);
    const float patch = fractal(x * distance * 2, distance * 3, s.seed + 630, 3);
    const float petal =
        std::hypot(u - float(cell_x) - 0.3f - 0.4f * place, (v - float(cell_y) - 0.5f) * 0.9f);
    if (place < 0.55f * step_between(0.42f, 0.62f, patch) && petal < 0.3f) {
        constexpr Colour flowers[] = {{0.86f, 0.2f, 0.14f},
                                      {0.96f, 0.82f, 0.25f},
                                      {0.95f, 0.93f, 0.9f},
                                      {0.52f, 0.36f, 0.75f}};
        const Colour flower = flowers[int(random_at(cell_x, cell_y, s.seed + 640) * 3.99f)];
        colour = mix(colour, flower * (1.1f - 1.6f * petal), 0.85f);
    }
    return colour;
}

static Colour sand(const Scene& s, float x, float y) {
    const float depth = (y - s.shore) / (1 - s.shore);
    const float bend = fractal(x * 1.5f, depth * 2.5f, s.seed + 700, 4);
    const float dune = std::sin((depth * 2.1f + bend * 2.4f + x * 0.6f) * 5);
    const float ripple = std::sin((y / (0.25f + depth) * 90 + bend * 60 + x * 25));
    const float grain = fractal(x * 180, y * 180, s.seed + 710, 3, 0.8f);
    const Colour colour =
        s.near_ground * (0.74f + 0.24f * dune + 0.05f * ripple * depth + 0.22f * (grain - 0.5f));
    return mix(colour, s.horizon, 0.4f * (1 - step_between(0, 0.4f, depth)));
}

Colour light_at(const Scene& s, float x, float y) {
    if (y < s.shore)
        return above_ground(s, x, y);
    switch (s.ground) {
    case Ground::water:
        return water(s, x, y);
    case Ground::meadow:
        return meadow(s, x, y);
    default:
        return sand(s, x, y);
    }
}
