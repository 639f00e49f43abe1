// Matrices: where the points of a page land on the device, and what a matrix does to shapes.
#pragma once

#include "rxapi11/general/geometry.h"

#include <algorithm>
#include <cmath>
#include <optional>

struct rip_double_point {
    double x, y;
    friend bool operator==(const rip_double_point&, const rip_double_point&) = default;
};

inline rip_double_point rip_map(const rip_matrix& m, double x, double y) {
    return {m.a * x + m.c * y + m.e, m.b * x + m.d * y + m.f};
}

// A distance instead of a place: turned and scaled, not moved.
inline rip_double_point rip_map_vector(const rip_matrix& m, double x, double y) {
    return {m.a * x + m.c * y, m.b * x + m.d * y};
}

// The box around what a box becomes.
struct rip_double_box {
    double x0, y0, x1, y1;
};
inline rip_double_box rip_map_box(const rip_matrix& m, const rip_box& box) {
    const rip_double_point corners[] = {rip_map(m, box.x0, box.y0), rip_map(m, box.x1, box.y0),
                                        rip_map(m, box.x0, box.y1), rip_map(m, box.x1, box.y1)};
    const auto [left, right] = std::ranges::minmax(corners, {}, &rip_double_point::x);
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &rip_double_point::y);
    return {left.x, top.y, right.x, bottom.y};
}

// The matrix that applies `first`, then `then`.
inline rip_matrix rip_concat(const rip_matrix& first, const rip_matrix& then) {
    return {
        first.a * then.a + first.b * then.c,          first.a * then.b + first.b * then.d,
        first.c * then.a + first.d * then.c,          first.c * then.b + first.d * then.d,
        first.e * then.a + first.f * then.c + then.e, first.e * then.b + first.f * then.d + then.f};
}

// Nothing when the matrix presses the page flat.
inline std::optional<rip_matrix> rip_inverse(const rip_matrix& m) {
    const double determinant = m.a * m.d - m.b * m.c;
    if (!(std::fabs(determinant) > 1e-14))
        return std::nullopt;
    return rip_matrix{m.d / determinant,
                      -m.b / determinant,
                      -m.c / determinant,
                      m.a / determinant,
                      (m.c * m.f - m.d * m.e) / determinant,
                      (m.b * m.e - m.a * m.f) / determinant};
}

inline rip_matrix rip_scaling(double sx, double sy) {
    return {sx, 0, 0, sy, 0, 0};
}
inline rip_matrix rip_translation(double tx, double ty) {
    return {1, 0, 0, 1, tx, ty};
}
inline rip_matrix rip_rotation(double angle) {
    return {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0};
}
inline rip_matrix rip_skewing(double x_angle, double y_angle) {
    return {1, std::tan(y_angle), std::tan(x_angle), 1, 0, 0};
}

// Whether a skew by this angle would make lines endless.
inline bool rip_is_right_angle(double angle) {
    constexpr double pi = 3.14159265358979323846;
    return std::fabs(std::fabs(std::fmod(angle, pi)) - pi / 2) <= 1e-10;
}

// The scales along both axes, the skew between them and the turn from 0 to 2 pi: applied in the
// order scale, skew, turn they give the matrix again.
struct matrix_parts {
    double x_scale = 0;
    double y_scale = 0;
    double skew = 0;
    double angle = 0;
};
matrix_parts gen_mtx_decompose(const rip_linear& matrix);

// Whether each element differs by no more than this share of the first matrix's elements together.
bool gen_mtx_equal(const rip_linear& a, const rip_linear& b, double tolerance);
