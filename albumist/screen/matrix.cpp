#include "albumist/screen/matrix.h"

namespace {

double Determinant(const vwd_matrix2& m) {
    return m.a * m.d - m.b * m.c;
}

vwd_matrix WithOffset(const vwd_matrix2& m, double tx, double ty) {
    return {m.a, m.b, m.c, m.d, tx, ty};
}

constexpr double smallest_determinant = 1e-10;

} // namespace

double vwd_hypot(double x, double y) {
    return std::sqrt(x * x + y * y);
}

void vwd_set_identity_matrix(vwd_matrix* m) {
    *m = {};
}

void vwd_set_translation_matrix(vwd_matrix* m, double tx, double ty) {
    *m = {1, 0, 0, 1, tx, ty};
}

void vwd_set_scale_matrix(vwd_matrix* m, double sx, double sy) {
    *m = {sx, 0, 0, sy, 0, 0};
}

void vwd_set_rotation_matrix(vwd_matrix* m, double angle) {
    vwd_matrix2 linear;
    vwd_set_rotation_matrix2(&linear, angle);
    *m = WithOffset(linear, 0, 0);
}

void vwd_set_shear_matrix(vwd_matrix* m, double angle_x, double angle_y) {
    vwd_matrix2 linear;
    vwd_set_shear_matrix2(&linear, angle_x, angle_y);
    *m = WithOffset(linear, 0, 0);
}

void vwd_multiply_matrices(const vwd_matrix* a, const vwd_matrix* b, vwd_matrix* out) {
    *out = {a->a * b->a + a->b * b->c,           a->a * b->b + a->b * b->d,
            a->c * b->a + a->d * b->c,           a->c * b->b + a->d * b->d,
            a->tx * b->a + a->ty * b->c + b->tx, a->tx * b->b + a->ty * b->d + b->ty};
}

void vwd_invert_matrix(const vwd_matrix* m, vwd_matrix* out) {
    const vwd_matrix2 linear = vwd_mx_invert2(vwd_mx_linear_part(*m));
    *out = WithOffset(linear, -m->tx * linear.a - m->ty * linear.c,
                      -m->tx * linear.b - m->ty * linear.d);
}

bool vwd_is_matrix_invertible(const vwd_matrix* m) {
    return std::fabs(vwd_get_matrix_determinant(m)) > smallest_determinant;
}

double vwd_get_matrix_determinant(const vwd_matrix* m) {
    return Determinant(vwd_mx_linear_part(*m));
}

void vwd_transform_point(double x, double y, const vwd_matrix* m, double* out_x, double* out_y) {
    const vwd_point p = vwd_mx_apply(*m, {x, y});
    *out_x = p.x;
    *out_y = p.y;
}

void vwd_inverse_transform_point(double x, double y, const vwd_matrix* m, double* out_x,
                                 double* out_y) {
    const vwd_matrix2 linear = vwd_mx_linear_part(*m);
    vwd_inverse_transform_vector2(x - m->tx, y - m->ty, &linear, out_x, out_y);
}

void vwd_decompose_matrix(const vwd_matrix* m, double* scale_x, double* scale_y, double* shear,
                          double* angle) {
    const double determinant = vwd_get_matrix_determinant(m);
    *scale_x = vwd_hypot(m->a, m->b);
    *scale_y = determinant / *scale_x;
    *shear = (m->a * m->c + m->b * m->d) / determinant;
    *angle = std::atan2(m->b, m->a);
}

void vwd_decompose_matrix_with_offset(const vwd_matrix* m, double* scale_x, double* scale_y,
                                      double* shear, double* angle, double* tx, double* ty) {
    vwd_decompose_matrix(m, scale_x, scale_y, shear, angle);
    *tx = m->tx;
    *ty = m->ty;
}

void vwd_set_identity_matrix2(vwd_matrix2* m) {
    *m = {};
}

void vwd_set_scale_matrix2(vwd_matrix2* m, double sx, double sy) {
    *m = {sx, 0, 0, sy};
}

void vwd_set_rotation_matrix2(vwd_matrix2* m, double angle) {
    const double sine = std::sin(angle);
    const double cosine = std::cos(angle);
    *m = {cosine, sine, -sine, cosine};
}

void vwd_set_shear_matrix2(vwd_matrix2* m, double angle_x, double angle_y) {
    *m = {1, std::tan(angle_y), std::tan(angle_x), 1};
}

void vwd_multiply_matrices2(const vwd_matrix2* a, const vwd_matrix2* b, vwd_matrix2* out) {
    *out = {a->a * b->a + a->b * b->c, a->a * b->b + a->b * b->d, a->c * b->a + a->d * b->c,
            a->c * b->b + a->d * b->d};
}

void vwd_invert_matrix2(const vwd_matrix2* m, vwd_matrix2* out) {
    const double k = 1 / Determinant(*m);
    *out = {m->d * k, -m->b * k, -m->c * k, m->a * k};
}

bool vwd_is_matrix2_invertible(const vwd_matrix2* m) {
    return std::fabs(Determinant(*m)) > smallest_determinant;
}

double vwd_get_matrix2_determinant(const vwd_matrix2* m) {
    return Determinant(*m);
}

void vwd_transform_vector2(double x, double y, const vwd_matrix2* m, double* out_x, double* out_y) {
    const vwd_point p = vwd_mx_apply2(*m, {x, y});
    *out_x = p.x;
    *out_y = p.y;
}

void vwd_inverse_transform_vector2(double x, double y, const vwd_matrix2* m, double* out_x,
                                   double* out_y) {
    const double k = 1 / Determinant(*m);
    *out_x = k * (m->d * x - m->c * y);
    *out_y = k * (m->a * y - m->b * x);
}

vwd_mx_difference vwd_mx_compare(const vwd_matrix& a, const vwd_matrix& b, double tolerance,
                                 double pixel_tolerance) {
    const auto differ = [tolerance](double x, double y) { return std::fabs(x - y) > tolerance; };
    vwd_mx_difference difference;
    if (a == b)
        return difference;
    if (differ(a.a, b.a) || differ(a.b, b.b) || differ(a.c, b.c) || differ(a.d, b.d)) {
        difference.change = VWD_MX_DIFFERENT;
        return difference;
    }
    const vwd_point delta = difference.delta = {b.tx - a.tx, b.ty - a.ty};
    if (std::fabs(delta.x) < tolerance && std::fabs(delta.y) < tolerance) {
        difference.change = VWD_MX_CLOSE;
        return difference;
    }
    const double shift_x = std::floor(delta.x + 0.5);
    const double shift_y = std::floor(delta.y + 0.5);
    // Beyond this no picture could be shifted anyway, and the shift would not fit.
    constexpr double farthest = 1e9;
    if (std::fabs(delta.x - shift_x) <= pixel_tolerance &&
        std::fabs(delta.y - shift_y) <= pixel_tolerance && std::fabs(shift_x) < farthest &&
        std::fabs(shift_y) < farthest) {
        difference.change = VWD_MX_SHIFTED;
        difference.shift_x = static_cast<int>(shift_x);
        difference.shift_y = static_cast<int>(shift_y);
    } else {
        difference.change = VWD_MX_MOVED;
    }
    return difference;
}

vwd_segment vwd_matrix_transform_segment(const vwd_segment& segment, const vwd_matrix& m) {
    const vwd_point first = vwd_mx_apply(m, {segment.x1, segment.y1});
    vwd_point second = vwd_mx_apply(m, {segment.x2, segment.y2});
    const vwd_point across =
        vwd_mx_apply2(vwd_mx_linear_part(m), {segment.y1 - segment.y2, segment.x2 - segment.x1});
    const double squared_length = across.x * across.x + across.y * across.y;
    if (squared_length > 1e-10) {
        const double slide =
            ((second.x - first.x) * across.x + (second.y - first.y) * across.y) / squared_length;
        second.x -= slide * across.x;
        second.y -= slide * across.y;
    }
    return {first.x, first.y, second.x, second.y};
}
