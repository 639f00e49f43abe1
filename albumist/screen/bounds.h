// Where a leaf can show anything, found without drawing it. A back end leaves out what lies beyond
// its output, so that a scene may be any number of windows long.
#pragma once

#include "albumist/screen/node.h"
#include "albumist/screen/rects.h"

// Of fills, and of pictures that miss nothing.
constexpr vwd_rect vwd_everywhere = {-(1 << 30), -(1 << 30), 1 << 30, 1 << 30};

// The way from a node to the output, when its parent's is known.
vwd_matrix vwd_world_of(const vwd_node& node, const vwd_matrix& parent_world);

// The two parts of a leaf's way: what bends a stroked path before the pen draws it, and the rest.
struct vwd_leaf_way {
    vwd_matrix inner;
    vwd_matrix outer;
};
vwd_leaf_way vwd_way_of(const vwd_node& leaf, const vwd_matrix& parent_world);

// A leaf's own matrix, which comes before its levels.
const vwd_matrix& vwd_geometry_of(const vwd_node& leaf);

// How far a pen may paint from its line.
double vwd_reach_of_pen(const vwd_pen& pen);

// Pixels of the output, rather too many than too few. Coordinates that are not finite or lie beyond
// 2^29 are an error, which is reported and thrown.
vwd_rect vwd_leaf_bounds(const vwd_node& leaf, const vwd_matrix& parent_world);
[[noreturn]] void vwd_fail_out_of_range(vwd_context& context, bool mesh);

// The same for a group, from what `of_child` answers for each child that is shown.
template <typename OfChild>
vwd_rect vwd_group_bounds(const vwd_group& group, OfChild of_child) {
    const bool cuts = group.kind == VWD_GROUP_IN || group.kind == VWD_GROUP_IN_SWAPPED ||
                      group.kind == VWD_GROUP_PLUS_IN;
    std::optional<vwd_rect> bounds;
    for (size_t i = 0; i < group.children.size(); ++i)
        if (group.children[i] && group.visible[i]) {
            const vwd_rect own = of_child(*group.children[i]);
            bounds = !bounds ? own : cuts ? vwd_common(*bounds, own) : vwd_around(*bounds, own);
        }
    return bounds.value_or(vwd_rect());
}
