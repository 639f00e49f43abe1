#include "albumist/document/layout/photos.h"

#include <cmath>
#include <numbers>

double slopeAngle(AL_Point derivative) {
    if (derivative.x == 0)
        return derivative.y > 0 ? std::numbers::pi / 2 : -std::numbers::pi / 2;
    return std::atan(derivative.y / derivative.x);
}

AL_Point CubicCurve::at(double t) const {
    const double u = 1 - t;
    const double weights[] = {u * u * u, 3 * u * u * t, 3 * u * t * t, t * t * t};
    AL_Point sum{0, 0};
    for (int i = 0; i < 4; ++i) {
        sum.x += weights[i] * points[i].x;
        sum.y += weights[i] * points[i].y;
    }
    return sum;
}

AL_Point CubicCurve::derivative(double t) const {
    const double u = 1 - t;
    const double weights[] = {3 * u * u, 6 * u * t, 3 * t * t};
    AL_Point sum{0, 0};
    for (int i = 0; i < 3; ++i) {
        sum.x += weights[i] * (points[i + 1].x - points[i].x);
        sum.y += weights[i] * (points[i + 1].y - points[i].y);
    }
    return sum;
}
