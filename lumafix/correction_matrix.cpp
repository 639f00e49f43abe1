#include "lumafix/correction_matrix.h"

#include "lumafix/tone_curve.h"

#include <algorithm>
#include <array>

namespace lumafix {
namespace {

// Luminance, Cb, Cr.
struct Vector {
    double y, cb, cr;

    double length() const { return std::sqrt(y * y + cb * cb + cr * cr); }
    Vector scaled(double factor) const { return {y * factor, cb * factor, cr * factor}; }
    friend Vector operator-(Vector a, Vector b) { return {a.y - b.y, a.cb - b.cb, a.cr - b.cr}; }
};

double dot(Vector a, Vector b) {
    return a.y * b.y + a.cb * b.cb + a.cr * b.cr;
}

Vector cross(Vector a, Vector b) {
    return {a.cb * b.cr - a.cr * b.cb, a.cr * b.y - a.y * b.cr, a.y * b.cb - a.cb * b.y};
}

using Matrix = std::array<double, 9>;

constexpr Matrix unit = {1, 0, 0, 0, 1, 0, 0, 0, 1};

// a * b^T
Matrix outer(Vector a, Vector b) {
    return {a.y * b.y,   a.y * b.cb, a.y * b.cr,  a.cb * b.y, a.cb * b.cb,
            a.cb * b.cr, a.cr * b.y, a.cr * b.cb, a.cr * b.cr};
}

Matrix operator*(const Matrix& a, const Matrix& b) {
    Matrix product{};
    for (size_t row = 0; row < 3; ++row)
        for (size_t column = 0; column < 3; ++column)
            for (size_t i = 0; i < 3; ++i)
                product[3 * row + column] += a[3 * row + i] * b[3 * i + column];
    return product;
}

// Turns one direction into another; both have length 1.
Matrix rotation(Vector from, Vector to) {
    Vector axis = cross(from, to);
    const double sine = axis.length();
    if (sine == 0)
        return unit;
    axis = axis.scaled(1 / sine);
    const double cosine = dot(from, to);
    const Matrix along = outer(axis, axis);
    const Matrix across = {0, -axis.cr, axis.cb, axis.cr, 0, -axis.y, -axis.cb, axis.y, 0};
    Matrix result;
    for (size_t i = 0; i < 9; ++i)
        result[i] = cosine * unit[i] + (1 - cosine) * along[i] + sine * across[i];
    return result;
}

// Scales along one direction of length 1 and leaves what stands across it.
Matrix stretch(Vector direction, double factor) {
    Matrix result = outer(direction, direction);
    for (size_t i = 0; i < 9; ++i)
        result[i] = unit[i] + (factor - 1) * result[i];
    return result;
}

struct Weights {
    double dark, bright;
};

// How much of the colour at either end is taken for a cast. Two ends on different sides of the
// circle don't share a light; the bluish one of them is then left as it is.
Weights cast_weights(int dark_hue, int bright_hue) {
    auto is_bluish = [](int hue) { return hue >= 225 && hue <= 359; };
    auto is_other = [](int hue) { return hue >= 0 && hue <= 224; };
    Weights weights{1, 1};
    if (is_hue(dark_hue))
        weights.dark = hue_weights[static_cast<size_t>(dark_hue)] / 255.0;
    if (is_bluish(bright_hue) && is_other(dark_hue) && bright_hue - dark_hue >= 60)
        weights.bright = 0;
    if (is_bluish(dark_hue) && is_other(bright_hue) && dark_hue - bright_hue >= 60)
        weights.dark = 0;
    return weights;
}

Vector point_of(const ReferencePoint& point, double weight) {
    return {double(point.level), 0.564 * point.chroma.blue * weight,
            0.713 * point.chroma.red * weight};
}

} // namespace

TonixResult neutral_correction(int gain) {
    TonixResult correction{};
    std::transform(unit.begin(), unit.end(), correction.matrix,
                   [](double element) { return static_cast<int32_t>(element * 1024); });
    std::ranges::copy(identity_curve(), correction.curve);
    correction.hueSpan = correction.hueBright = correction.hueDark = no_hue;
    correction.gain = gain;
    return correction;
}

TonixResult make_correction(const PhotoAnalysis& analysis, uint16_t flags) {
    TonixResult correction = neutral_correction(analysis.gain);
    if (!analysis.corrects)
        return correction;

    const bool cast = flags & TonixColourCast, range = flags & TonixToneRange;
    const Weights weights =
        cast ? cast_weights(analysis.dark.hue, analysis.bright.hue) : Weights{0, 0};
    const Vector dark = point_of(analysis.dark, weights.dark);
    const Vector span = point_of(analysis.bright, weights.bright) - dark;
    const double length = span.length();
    const double target = analysis.target_bright - analysis.target_dark;
    const Vector direction = span.scaled(1 / length);

    const Matrix turned = cast ? rotation(direction, {1, 0, 0}) : unit;
    const Matrix matrix = range ? turned * stretch(direction, target / length) : turned;
    std::transform(matrix.begin(), matrix.end(), correction.matrix,
                   [](double element) { return static_cast<int32_t>(element * 1024); });

    correction.darkLevel = static_cast<int16_t>(analysis.dark.level);
    correction.darkCb = static_cast<int16_t>(dark.cb);
    correction.darkCr = static_cast<int16_t>(dark.cr);
    correction.targetLevel =
        range || !cast ? static_cast<int16_t>(analysis.target_dark) : correction.darkLevel;
    correction.hueSpan = static_cast<int16_t>(analysis.hueSpan);
    correction.hueBright = static_cast<int16_t>(analysis.bright.hue);
    correction.hueDark = static_cast<int16_t>(analysis.dark.hue);
    return correction;
}

} // namespace lumafix
