#include "rxapi11/general/matrix.h"

#include <cmath>
#include <numbers>

static constexpr double nothing = 1e-14;

static bool vanishes(double x, double y) {
    return std::fabs(x) < nothing && std::fabs(y) < nothing;
}

matrix_parts gen_mtx_decompose(const rip_linear& m) {
    const double determinant = m.a * m.d - m.b * m.c;
    matrix_parts parts;
    if (std::fabs(determinant) >= nothing) {
        parts.x_scale = std::hypot(m.a, m.b);
        parts.y_scale = determinant / parts.x_scale;
        parts.skew = (m.a * m.c + m.b * m.d) / determinant;
        parts.angle = std::atan2(m.b, m.a);
        if (parts.y_scale < 0) {
            parts.x_scale = -parts.x_scale;
            parts.y_scale = -parts.y_scale;
            parts.angle += std::numbers::pi;
        }
    } else if (vanishes(m.a, m.b)) {
        parts.y_scale = std::hypot(m.c, m.d);
        parts.angle = std::atan2(-m.c, m.d);
    } else if (vanishes(m.c, m.d)) {
        parts.x_scale = std::hypot(m.a, m.b);
        parts.angle = std::atan2(m.b, m.a);
    }
    if (parts.angle >= 2 * std::numbers::pi)
        parts.angle -= 2 * std::numbers::pi;
    if (parts.angle < 0)
        parts.angle += 2 * std::numbers::pi;
    return parts;
}

bool gen_mtx_equal(const rip_linear& a, const rip_linear& b, double tolerance) {
    const double most =
        tolerance * (std::fabs(a.a) + std::fabs(a.b) + std::fabs(a.c) + std::fabs(a.d));
    return std::fabs(a.a - b.a) <= most && std::fabs(a.b - b.b) <= most &&
           std::fabs(a.c - b.c) <= most && std::fabs(a.d - b.d) <= most;
}
