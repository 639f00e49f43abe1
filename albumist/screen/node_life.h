// How nodes come and go, for the files that make them.
#pragma once

#include "albumist/screen/node.h"

// A node that is in no group. Throws when it cannot be had.
vwd_node* vwd_make_node(vwd_context& context, vwd_node_content content);
// With everything below it, whoever holds it.
void vwd_free_subtree(vwd_node* node);

// Destroys a half-built tree unless it is finished.
struct vwd_subtree_deleter {
    void operator()(vwd_node* node) const { vwd_free_subtree(node); }
};
using vwd_subtree = std::unique_ptr<vwd_node, vwd_subtree_deleter>;

// The group in a node. Throws vwd_failure when it is a leaf.
vwd_group& vwd_group_of(vwd_node& node);
void vwd_grow_group(vwd_node& node, int slot_count);

// Applies a matrix to what a leaf is made of. Answers whether that changed anything.
bool vwd_transform_leaf(vwd_node& leaf, const vwd_matrix& matrix);
// A leaf's content for another leaf. Of a group only its kind.
vwd_node_content vwd_copy_content(const vwd_node_content& content);
