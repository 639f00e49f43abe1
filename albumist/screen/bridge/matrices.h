// The arithmetic of the views on the renderer's matrices, as values.
#pragma once

#include "albumist/screen/vwd.h"

constexpr vwd_matrix VWDX_MakeTranslation(double tx, double ty) {
    return {1, 0, 0, 1, tx, ty};
}
constexpr vwd_matrix VWDX_MakeScale(double sx, double sy) {
    return {sx, 0, 0, sy, 0, 0};
}
// Turns the other way than vwd_set_rotation_matrix.
vwd_matrix VWDX_MakeRotation(double angle);

vwd_matrix VWDX_MultiplyMatrices(const vwd_matrix& first, const vwd_matrix& second);
// The translation comes first, then what the matrix did before.
void VWDX_PreTranslate(vwd_matrix& matrix, double tx, double ty);
vwd_point VWDX_TransformPoint(const vwd_matrix& matrix, vwd_point point);
vwd_matrix VWDX_InvertMatrix(const vwd_matrix& matrix); // The caller knows that it has an inverse.
bool VWDX_MatricesEqual(const vwd_matrix& a, const vwd_matrix& b); // To within 0.00001.

struct VWDX_MatrixParts {
    double scale_x = 0; // Negative when the matrix mirrors.
    double scale_y = 0;
    double angle = 0; // From 0 up to a full turn.
    double shear = 0;
    double tx = 0;
    double ty = 0;
};
VWDX_MatrixParts VWDX_DecomposeMatrix(const vwd_matrix& matrix); // Leaves tx and ty 0.
VWDX_MatrixParts VWDX_DecomposeMatrixWithOffset(const vwd_matrix& matrix);
