// Colours in the spaces that the album uses. Packed colours have red in the low byte. L is 0 to
// 100, X, Y and Z are 0 to 100, red, green and blue 0 to 1, hues 0 to 360 and −1 for a grey.
#pragma once

#include <cstdint>

struct UT_Lab {
    double L, a, b;
};
struct UT_XYZ {
    double X, Y, Z;
};
struct UT_RGB {
    double r, g, b;
};
struct UT_HSV {
    double h, s, v;
};

UT_Lab UT_RGBToLab(uint32_t colour);
uint32_t UT_LabToRGB(double L, double a, double b);

UT_XYZ UT_LabToXYZ(const UT_Lab& colour);
UT_Lab UT_XYZToLab(const UT_XYZ& colour);
UT_RGB UT_XYZToRGB(const UT_XYZ& colour); // Colours that a screen cannot show lie outside 0 to 1.
UT_XYZ UT_RGBToXYZ(const UT_RGB& colour);
UT_HSV UT_RGBToHSV(const UT_RGB& colour);
UT_RGB UT_HSVToRGB(const UT_HSV& colour);
