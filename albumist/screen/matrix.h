// Matrix and rounding helpers that are no part of the public face.
#pragma once

#include <cmath>

#include "albumist/screen/vwd.h"

// First a, then b.
inline vwd_matrix vwd_mx_multiply(const vwd_matrix& a, const vwd_matrix& b) {
    vwd_matrix product;
    vwd_multiply_matrices(&a, &b, &product);
    return product;
}

inline vwd_point vwd_mx_apply(const vwd_matrix& m, vwd_point p) {
    return {m.a * p.x + m.c * p.y + m.tx, m.b * p.x + m.d * p.y + m.ty};
}

inline vwd_matrix2 vwd_mx_linear_part(const vwd_matrix& m) {
    return {m.a, m.b, m.c, m.d};
}

inline vwd_point vwd_mx_apply2(const vwd_matrix2& m, vwd_point p) {
    return {m.a * p.x + m.c * p.y, m.b * p.x + m.d * p.y};
}

// Ask vwd_is_matrix2_invertible first.
inline vwd_matrix2 vwd_mx_invert2(const vwd_matrix2& m) {
    vwd_matrix2 inverse;
    vwd_invert_matrix2(&m, &inverse);
    return inverse;
}

// How the second of two matrices differs from the first. All change detection rests on this.
enum vwd_mx_change {
    VWD_MX_SAME = 0,
    VWD_MX_CLOSE = 1,     // Within the tolerance.
    VWD_MX_SHIFTED = 2,   // Moved by whole pixels, up to the pixel tolerance.
    VWD_MX_MOVED = 3,     // Moved otherwise.
    VWD_MX_DIFFERENT = 4, // Scaled, turned or bent.
};
struct vwd_mx_difference {
    vwd_mx_change change = VWD_MX_SAME;
    vwd_point delta; // Of the translation, except when the change is VWD_MX_DIFFERENT.
    int shift_x = 0; // For VWD_MX_SHIFTED.
    int shift_y = 0;
};
vwd_mx_difference vwd_mx_compare(const vwd_matrix& a, const vwd_matrix& b, double tolerance,
                                 double pixel_tolerance);

// What counts as a change of a node's geometry.
constexpr double vwd_geometry_tolerance = 0.00005;
constexpr double vwd_precise_pixel_tolerance = 0.1;
constexpr double vwd_loose_pixel_tolerance = 0.6;

inline bool vwd_mx_is_same_pen(const vwd_matrix2& a, const vwd_matrix2& b) {
    const auto near = [](double x, double y) { return std::fabs(x - y) <= vwd_geometry_tolerance; };
    return near(a.a, b.a) && near(a.b, b.b) && near(a.c, b.c) && near(a.d, b.d);
}

// Carries the two points of a gradient through a matrix. The second one slides so that the lines of
// one colour, which stand across the gradient, end up where the matrix puts them.
vwd_segment vwd_matrix_transform_segment(const vwd_segment& segment, const vwd_matrix& m);

inline int vwd_floor_to_int(double x) {
    return static_cast<int>(std::floor(x));
}
inline int vwd_ceil_to_int(double x) {
    return static_cast<int>(std::ceil(x));
}
inline int vwd_round_to_int(double x) {
    return static_cast<int>(std::floor(x + 0.5));
}
