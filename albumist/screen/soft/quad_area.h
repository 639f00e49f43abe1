// The pixels that a parallelogram covers or touches, in cells that keep the areas simple.
#pragma once

#include <array>

#include "albumist/screen/area.h"

// Corners as a matrix maps those of a rectangle: first the left side from the top down, then the
// right one. Cells are squares of `grain` pixels.
using vwd_quad = std::array<vwd_point, 4>;

vwd_quad vwd_map_rect(const vwd_real_rect& rect, const vwd_matrix& matrix);

// Both give only what lies within a box.
//
// Cells that lie inside; whole pixels when the sides run along the rows and columns.
vwd_area vwd_area_of_quad_inner(vwd_context& context, const vwd_quad& quad, int grain,
                                const vwd_rect& within);
// Cells that are touched, cut to the box around the corners.
vwd_area vwd_area_of_quad_outer(vwd_context& context, const vwd_quad& quad, int grain,
                                const vwd_rect& within);

// Cells that lie inside a convex polygon, whose corners go around it.
vwd_area vwd_area_of_convex_inner(vwd_context& context, std::span<const vwd_point> corners,
                                  int grain, const vwd_rect& within);

// The whole pixels around the corners.
vwd_rect vwd_quad_box(const vwd_quad& quad);
