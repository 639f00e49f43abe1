// The built-in shapes: fourteen closed outlines, and the six short waves that ripples repeat.
#pragma once

#include <string_view>

#include "albumist/LustraEffects/Lfx/geometry/edge_shape.h"

namespace LFX_StockShapes {

enum Outline {
    circle,
    square,
    diamond,
    rectangle,
    teardrop,
    heart,
    oval,
    superellipse,
    rounder_superellipse,
    egg,
    triangle,
    hexagon,
    five_pointed_star,
    six_pointed_star,
    outline_count
};

enum Wave {
    sine_wave,
    square_wave,
    triangular_wave,
    sawtooth_wave,
    ocean_wave,
    straight_line,
    wave_count
};

// A type that there is not counts as the circle. A hollow outline has a hole of its own form, of 10
// to 90 percent of its size.
void BuildOutline(LFX_EdgeShape& shape, int type, double width, double height, bool hollow,
                  double inner_percent);
std::string_view OutlineName(int type);

// For a number that there is not, shows a message and leaves the shape empty.
bool BuildWaveProfile(LFX_EdgeShape& shape, int number);
std::string_view WaveName(int number);

// About x = 0.5, and running from left to right again.
void Mirror(LFX_EdgeShape& shape);

} // namespace LFX_StockShapes
