// Points as vectors, for the geometry of blends, strokes and curves.
#pragma once

#include <cmath>

#include "albumist/foundation/geometry.h"

namespace plane {

inline UT_Point operator+(UT_Point a, UT_Point b) {
    return {a.x + b.x, a.y + b.y};
}
inline UT_Point operator-(UT_Point a, UT_Point b) {
    return {a.x - b.x, a.y - b.y};
}
inline UT_Point operator*(double factor, UT_Point v) {
    return {factor * v.x, factor * v.y};
}
inline double Dot(UT_Point a, UT_Point b) {
    return a.x * b.x + a.y * b.y;
}
inline double Cross(UT_Point a, UT_Point b) {
    return a.x * b.y - a.y * b.x;
}
inline double Length(UT_Point v) {
    return std::sqrt(Dot(v, v));
}
// A vector without length stays as it is.
inline UT_Point Unit(UT_Point v) {
    const double length = Length(v);
    return length == 0 ? v : UT_Point{v.x / length, v.y / length};
}
// Of length 1, to the right of the way when y grows upwards.
inline UT_Point RightNormal(UT_Point v) {
    return Unit({v.y, -v.x});
}
inline UT_Point Between(UT_Point a, UT_Point b, double t) {
    return a + t * (b - a);
}
inline UT_Point Midpoint(UT_Point a, UT_Point b) {
    return 0.5 * (a + b);
}
inline bool Coincide(UT_Point a, UT_Point b, double tolerance) {
    return std::fabs(a.x - b.x) < tolerance && std::fabs(a.y - b.y) < tolerance;
}

// What a matrix does to a measure that has no direction, such as the width of a line.
inline double MeanScale(const UT_Matrix& matrix) {
    const UT_Matrix::Parts parts = matrix.Decompose();
    return (std::fabs(parts.x_scale) + std::fabs(parts.y_scale)) / 2;
}

} // namespace plane
