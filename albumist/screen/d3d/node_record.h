// What the back end keeps with each node, and how a frame finds out what has changed: a change
// stamps its way up to the root, and the frame follows the stamps down.
#pragma once

#include "albumist/screen/d3d/leaves.h"

struct vwd_d3d_node final : vwd_backend_data {
    vwd_area drawn;                // In the last frame.
    vwd_area damage;               // To be drawn again on its behalf.
    uint64_t stamp = 0;            // The frame in which it, or something below it, changed.
    uint64_t expected_counter = 0; // Of a root: its next frame, if nothing else comes between.
    bool valid = false;            // Drawn, and the same since.
    bool drawn_in_slot = false;    // It has been drawn where it is now.
    vwd_d3d_shape_ref shape;       // Of a leaf.
};

inline vwd_d3d_node& vwd_d3d(vwd_node& node) {
    return static_cast<vwd_d3d_node&>(*node.backend_data);
}

template <typename Action>
void vwd_d3d_for_shown_children(vwd_node& node, Action action) {
    if (node.group())
        for (vwd_node* child : node.group()->children)
            if (child && child->shown_in_parent())
                action(*child);
}

void vwd_d3d_node_changed(vwd_context& context, vwd_node& node);
// Before a child appears in the slot or vanishes from it.
void vwd_d3d_slot_changed(vwd_context& context, vwd_node& group, int slot);

void vwd_d3d_set_drawn_area(vwd_node& node, const vwd_area& area);
// What has to be drawn again, once all drawn areas are the new ones.
vwd_area vwd_d3d_collect_damage(vwd_context& context, vwd_node& root);
void vwd_d3d_mark_drawn(vwd_node& root);

void vwd_d3d_target_get_memory_usage(vwd_context& context, vwd_node& node, vwd_memory_usage& usage,
                                     bool with_record);
