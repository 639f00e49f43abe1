// What a matrix does to shapes, taken apart.
#pragma once

#include "rxapi11/general/geometry.h"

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
