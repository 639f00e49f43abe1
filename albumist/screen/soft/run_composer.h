// Puts two surfaces together row by row without turning them into pixels: plain colours and ramps
// stay what they are wherever the result can be written so.
#pragma once

#include "albumist/screen/soft/pixel_blend.h"
#include "albumist/screen/vwd_int.h"

// Writes a row of `out` anew, from left to right where the intervals say. Operands that runs of
// `out` may point into have to be kept by it.
void vwd_compose_row(vwd_composite_op op, const vwd_surface& a, const vwd_surface& b, int y,
                     std::span<const vwd_row_interval> intervals, vwd_command_surface& out);

// A part of any surface's row. Only what has no pixels of its own is written to the scratch list.
vwd_pixel_row vwd_row_pixels(const vwd_surface& surface, int x, int y, int count,
                             std::vector<uint32_t>& scratch);
