// Hues as angles in whole degrees: 0 points to blue, 90 to red, 180 to yellow, 270 to cyan.
#pragma once

#include <array>
#include <cmath>
#include <cstdint>

namespace lumafix {

// The hue of a colour that has none.
inline constexpr int no_hue = -100;

// The colour difference of a pixel or an average of pixels: R-Y and B-Y in eight-bit units.
struct Chroma {
    double red = 0;
    double blue = 0;

    double length() const { return std::sqrt(red * red + blue * blue); }
    friend Chroma operator-(Chroma a, Chroma b) { return {a.red - b.red, a.blue - b.blue}; }
};

int hue_angle(double red, double blue);
inline int hue_angle(Chroma chroma) {
    return hue_angle(chroma.red, chroma.blue);
}

// How far a cast of a hue may be removed, in units of 1/255. Casts between cyan and blue are faults
// of the light; warm ones are mostly what the photographer saw, and orange is skin.
constexpr std::array<uint8_t, 360> make_hue_weights() {
    struct Point {
        int hue, weight;
    };
    constexpr Point points[] = {{0, 35},    {5, 24},    {10, 12},   {60, 7},    {120, 1},
                                {121, 0},   {131, 0},   {132, 1},   {150, 15},  {180, 39},
                                {210, 62},  {240, 86},  {270, 109}, {292, 126}, {293, 127},
                                {320, 127}, {321, 125}, {340, 81},  {359, 37}};
    std::array<uint8_t, 360> weights{};
    for (size_t next = 1; next < std::size(points); ++next) {
        const Point from = points[next - 1], to = points[next];
        const int span = to.hue - from.hue;
        for (int hue = from.hue; hue <= to.hue; ++hue) {
            const int scaled = from.weight * (to.hue - hue) + to.weight * (hue - from.hue);
            weights[static_cast<size_t>(hue)] =
                static_cast<uint8_t>((2 * scaled + span) / (2 * span));
        }
    }
    return weights;
}
inline constexpr std::array<uint8_t, 360> hue_weights = make_hue_weights();

constexpr bool is_hue(int angle) {
    return angle >= 0 && angle <= 359;
}

} // namespace lumafix
