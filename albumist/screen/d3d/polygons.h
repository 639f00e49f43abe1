// What the device needs to know of a path's polygons, which the software back end makes.
#pragma once

#include "albumist/screen/soft/outline.h"

// Only a path of one contour can be. The handles of its curves count as corners.
bool vwd_soft_path_is_convex(const vwd_path& path);

// What the polygons enclose, as three points for each triangle. No two triangles overlap.
std::vector<vwd_float_point> vwd_soft_triangulate(std::span<const vwd_polygon> polygons,
                                                  bool even_odd);

// How much of each pixel a shape covers, in all four bytes.
struct vwd_coverage_mask {
    vwd_image_ref image;
    vwd_rect box;
};
// Makes the mask hold `needed` and a margin within `bounds`, keeping what it has. True when it is
// new.
bool vwd_soft_path_coverage_cached(vwd_context& context, vwd_coverage_mask& mask,
                                   std::span<const vwd_polygon> polygons, bool even_odd,
                                   bool antialias, const vwd_rect& bounds, const vwd_rect& needed);
