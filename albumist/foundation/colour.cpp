#include "albumist/foundation/colour.h"

#include <algorithm>
#include <cmath>

#include "platform/draw/colour.h"

namespace {

constexpr UT_XYZ white = {95.04, 100, 108.89};

double SignedPower(double value, double power) {
    return std::copysign(std::pow(std::fabs(value), power), value);
}

double CubeRootOrLine(double t) {
    return t > 0.008856 ? std::cbrt(t) : 7.787 * t + 16.0 / 116;
}
double CubeOrLine(double f) {
    return f > 6.0 / 29 ? f * f * f : (f - 16.0 / 116) / 7.787;
}

unsigned ToByte(double value) {
    return static_cast<unsigned>(std::clamp(value, 0.0, 1.0) * 255 + 0.5);
}

} // namespace

UT_Lab UT_RGBToLab(uint32_t colour) {
    return UT_XYZToLab(UT_RGBToXYZ({platform::Red(colour) / 255.0, platform::Green(colour) / 255.0,
                                    platform::Blue(colour) / 255.0}));
}

uint32_t UT_LabToRGB(double L, double a, double b) {
    const UT_RGB colour = UT_XYZToRGB(UT_LabToXYZ({L, a, b}));
    return platform::RGB(ToByte(colour.r), ToByte(colour.g), ToByte(colour.b));
}

UT_XYZ UT_LabToXYZ(const UT_Lab& colour) {
    const double fy = (colour.L + 16) / 116;
    return {white.X * CubeOrLine(fy + colour.a / 500),
            white.Y * (colour.L > 8 ? fy * fy * fy : colour.L / 903.3),
            white.Z * CubeOrLine(fy - colour.b / 200)};
}

UT_Lab UT_XYZToLab(const UT_XYZ& colour) {
    const double y = colour.Y / white.Y;
    const double fx = CubeRootOrLine(colour.X / white.X), fy = CubeRootOrLine(y),
                 fz = CubeRootOrLine(colour.Z / white.Z);
    return {y > 0.008856 ? 116 * fy - 16 : 903.3 * y, 500 * (fx - fy), 200 * (fy - fz)};
}

UT_RGB UT_XYZToRGB(const UT_XYZ& c) {
    const double r = 0.01 * (3.506435 * c.X - 1.740153 * c.Y - 0.544051 * c.Z);
    const double g = 0.01 * (-1.069246 * c.X + 1.977821 * c.Y + 0.03526 * c.Z);
    const double b = 0.01 * (0.056437 * c.X - 0.197012 * c.Y + 1.050123 * c.Z);
    return {SignedPower(r, 1 / 2.2), SignedPower(g, 1 / 2.2), SignedPower(b, 1 / 2.2)};
}

UT_XYZ UT_RGBToXYZ(const UT_RGB& colour) {
    const double r = 100 * SignedPower(colour.r, 2.2);
    const double g = 100 * SignedPower(colour.g, 2.2);
    const double b = 100 * SignedPower(colour.b, 2.2);
    return {0.3935 * r + 0.3653 * g + 0.1916 * b, 0.2124 * r + 0.7011 * g + 0.0865 * b,
            0.0187 * r + 0.1119 * g + 0.9582 * b};
}

UT_HSV UT_RGBToHSV(const UT_RGB& c) {
    const double max = std::max({c.r, c.g, c.b});
    const double range = max - std::min({c.r, c.g, c.b});
    if (max == 0)
        return {-1, 0, 0};
    if (range == 0)
        return {-1, 0, max};
    const double sector = c.r == max   ? (c.g - c.b) / range
                          : c.g == max ? 2 + (c.b - c.r) / range
                                       : 4 + (c.r - c.g) / range;
    return {sector * 60 + (sector < 0 ? 360 : 0), range / max, max};
}

UT_RGB UT_HSVToRGB(const UT_HSV& c) {
    if (c.s == 0)
        return {c.v, c.v, c.v};
    double hue = c.h < 0 ? c.h + 360 : c.h > 360 ? c.h - 360 : c.h;
    hue = hue == 360 ? 0 : hue / 60;
    const double part = hue - std::floor(hue);
    const double low = c.v * (1 - c.s), falling = c.v * (1 - c.s * part),
                 rising = c.v * (1 - c.s * (1 - part));
    switch (static_cast<int>(std::floor(hue))) {
    case 0:
        return {c.v, rising, low};
    case 1:
        return {falling, c.v, low};
    case 2:
        return {low, c.v, rising};
    case 3:
        return {low, falling, c.v};
    case 4:
        return {rising, low, c.v};
    default:
        return {c.v, low, falling};
    }
}
