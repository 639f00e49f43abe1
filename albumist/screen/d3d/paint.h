// Paints on batches. The device runs colours straight from corner to corner, so a polygon is cut
// where a gradient begins and ends.
#pragma once

#include "albumist/screen/d3d/batch.h"

constexpr uint32_t vwd_d3d_both_gradients = VWD_PAINT_COLOUR_GRADIENT | VWD_PAINT_ALPHA_GRADIENT;

// A paint whose gradients lie in the coordinates of the output.
using vwd_d3d_paint = vwd_paint;

inline bool vwd_d3d_has_gradient(const vwd_d3d_paint& paint) {
    return (paint.flags & vwd_d3d_both_gradients) != 0;
}
inline bool vwd_d3d_needs_two_passes(const vwd_d3d_paint& paint) {
    return (paint.flags & vwd_d3d_both_gradients) == vwd_d3d_both_gradients;
}

// Colours a fan, which may become a list.
void vwd_d3d_apply_paint(vwd_d3d_batch& fan, const vwd_d3d_paint& paint);
