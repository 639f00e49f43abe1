// A frame's plan: a tree whose leaves are the scene's, and whose other items each combine two
// operands. The destination is drawn first, and the source is blended with it.
#pragma once

#include "albumist/screen/d3d/node_record.h"

struct vwd_d3d_item;
using vwd_d3d_list = std::unique_ptr<vwd_d3d_item>; // Null: nothing to draw.

struct vwd_d3d_item : vwd_d3d_areas {
    std::vector<vwd_node*> nodes;   // Those that this item is all of.
    vwd_d3d_shape* shape = nullptr; // Of a leaf.
    int mode = VWD_GROUP_OVER;
    vwd_d3d_list destination, source;
    size_t cost = 0; // Bytes of textures that drawing it takes; known after reordering.
};

// Only what lies in the view.
vwd_d3d_list vwd_d3d_build_list(vwd_d3d_context& d3d, vwd_node& node,
                                const vwd_matrix& parent_world, const vwd_rect& view);
vwd_d3d_list vwd_d3d_copy_list(const vwd_d3d_list& list);

// Leaves out what lies outside the area or under something opaque. With `record` the nodes learn
// where they are drawn.
void vwd_d3d_restrict_list(vwd_context& context, vwd_d3d_list& list, const vwd_area& area,
                           bool record);

// Finds the order that needs the fewest passes. The list can no longer be restricted afterwards.
void vwd_d3d_reorder_list(vwd_d3d_context& d3d, vwd_d3d_list& list);

// Into a target that is clear there.
void vwd_d3d_draw_list(vwd_d3d_context& d3d, const vwd_d3d_item& item);
