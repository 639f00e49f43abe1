// Landscapes that look like photos from afar: sky with clouds and sun, mountains that fade into the
// distance, and water, meadow or sand in front.
#pragma once

#include <cstdint>

struct Colour {
    float r, g, b;
};
inline Colour operator+(Colour a, Colour b) {
    return {a.r + b.r, a.g + b.g, a.b + b.b};
}
inline Colour operator*(Colour a, float f) {
    return {a.r * f, a.g * f, a.b * f};
}
inline Colour mix(Colour a, Colour b, float t) {
    return a * (1 - t) + b * t;
}

enum class Ground { water, meadow, sand };

struct Scene {
    const char* name;
    int width, height;
    uint32_t seed;
    Colour zenith, horizon, light; // of the sky's top, its lower edge, and the sun
    float sun_x, sun_y;            // parts of the picture, from the top left
    float clouds;                  // how much of the sky they take
    float shore;                   // where the ground begins, from the top
    int ridges;
    float ridge_height;
    Colour rock;
    float snow_line; // part of a ridge's height above which snow lies; 2 for none
    Ground ground;
    Colour near_ground;
};

// The light that comes from a place of the picture; x and y are parts of its height.
Colour light_at(const Scene& scene, float x, float y);
