#include "albumist/screen/bridge/matrices.h"

#include <cmath>

#include "albumist/foundation/geometry.h"

vwd_matrix VWDX_MakeRotation(double angle) {
    return {std::cos(angle), -std::sin(angle), std::sin(angle), std::cos(angle), 0, 0};
}

vwd_matrix VWDX_MultiplyMatrices(const vwd_matrix& first, const vwd_matrix& second) {
    vwd_matrix product;
    vwd_multiply_matrices(&first, &second, &product);
    return product;
}

void VWDX_PreTranslate(vwd_matrix& matrix, double tx, double ty) {
    matrix = VWDX_MultiplyMatrices(VWDX_MakeTranslation(tx, ty), matrix);
}

vwd_point VWDX_TransformPoint(const vwd_matrix& matrix, vwd_point point) {
    vwd_point mapped;
    vwd_transform_point(point.x, point.y, &matrix, &mapped.x, &mapped.y);
    return mapped;
}

vwd_matrix VWDX_InvertMatrix(const vwd_matrix& matrix) {
    vwd_matrix inverse;
    vwd_invert_matrix(&matrix, &inverse);
    return inverse;
}

bool VWDX_MatricesEqual(const vwd_matrix& a, const vwd_matrix& b) {
    const auto near = [](double x, double y) { return std::abs(x - y) < 0.00001; };
    return near(a.a, b.a) && near(a.b, b.b) && near(a.c, b.c) && near(a.d, b.d) &&
           near(a.tx, b.tx) && near(a.ty, b.ty);
}

VWDX_MatrixParts VWDX_DecomposeMatrix(const vwd_matrix& m) {
    const auto is_nothing = [](double value) { return std::abs(value) < 1e-14; };
    const bool loses_an_axis =
        (is_nothing(m.a) && is_nothing(m.b)) || (is_nothing(m.c) && is_nothing(m.d));
    if (is_nothing(vwd_get_matrix_determinant(&m)) && !loses_an_axis)
        return {}; // Both axes fall onto one line, which no scale and turn describe.
    const UT_Matrix::Parts parts = UT_Matrix{m.a, m.b, m.c, m.d}.Decompose();
    return {parts.x_scale, parts.y_scale, parts.rotation, parts.shear};
}

VWDX_MatrixParts VWDX_DecomposeMatrixWithOffset(const vwd_matrix& matrix) {
    VWDX_MatrixParts parts = VWDX_DecomposeMatrix(matrix);
    parts.tx = matrix.tx;
    parts.ty = matrix.ty;
    return parts;
}
