#include "albumist/gob/colour.h"

#include <algorithm>
#include <cmath>

#include "albumist/foundation/colour.h"
#include "albumist/gob/description.h"

O_LabColour O_LabColour::FromScript(const ici::Value& array) {
    using description::RealAt;
    return {RealAt(array, 0), RealAt(array, 1), RealAt(array, 2)};
}

ici::Value O_LabColour::ToScript() const {
    return Scripting().make_array({L, a, b});
}

O_LaboColour O_LaboColour::FromKit(const ici::Value& array, size_t number) {
    const auto part = [&](size_t index) { return description::RealAt(array, 4 * number + index); };
    return {{part(0), part(1), part(2)}, part(3) * 0.01};
}

O_HSVColour O_HSVColour::FromLab(const O_LabColour& colour) {
    const UT_RGB rgb = UT_XYZToRGB(UT_LabToXYZ({colour.L, colour.a, colour.b}));
    const auto shown = [](double part) { return std::clamp(part, 0.0, 1.0); };
    const UT_HSV hsv = UT_RGBToHSV({shown(rgb.r), shown(rgb.g), shown(rgb.b)});
    return {hsv.h, hsv.s, hsv.v};
}

O_LabColour O_HSVColour::ToLab() const {
    const UT_Lab lab = UT_XYZToLab(UT_RGBToXYZ(UT_HSVToRGB({h, s, v})));
    return {lab.L, lab.a, lab.b};
}

void O_ColourDiff::Set(const O_LabColour& from, const O_LabColour& to) {
    difference_ = O_HSVColour::FromLab(to) - O_HSVColour::FromLab(from);
}

bool O_ColourDiff::IsZero() const {
    return IsNearlyEqual(difference_.h, 0) && IsNearlyEqual(difference_.s, 0) &&
           IsNearlyEqual(difference_.v, 0);
}

O_LabColour O_ColourDiff::Apply(const O_LabColour& colour) const {
    constexpr double nearly_neutral = 10;
    if (std::fabs(colour.a) < nearly_neutral && std::fabs(colour.b) < nearly_neutral)
        return colour;
    return (O_HSVColour::FromLab(colour) + difference_).ToLab();
}

O_LaboColour O_ColourDiff::Apply(const O_LaboColour& colour) const {
    return {Apply(static_cast<const O_LabColour&>(colour)), colour.opacity};
}
