// What a caller needs to find his way through a scene.
#include "albumist/screen/vwd_int.h"

int vwd_get_slot_count(vwd_context* context, vwd_node* node) {
    const std::lock_guard guard(context->lock);
    return node->group() ? node->group()->slot_count() : 0;
}

vwd_node* vwd_get_child(vwd_context* context, vwd_node* group, int slot) {
    const std::lock_guard guard(context->lock);
    if (slot < 0 || slot >= vwd_get_slot_count(context, group))
        return nullptr;
    return group->group()->children[static_cast<size_t>(slot)];
}

bool vwd_is_child_visible(vwd_context* context, vwd_node* group, int slot) {
    const std::lock_guard guard(context->lock);
    const vwd_node* child = vwd_get_child(context, group, slot);
    return child && child->shown_in_parent();
}

int vwd_get_slot(vwd_context* context, vwd_node* node) {
    const std::lock_guard guard(context->lock);
    return node->parent ? node->index : -1;
}

int vwd_get_transform_levels(vwd_context* context, vwd_node* node) {
    const std::lock_guard guard(context->lock);
    return static_cast<int>(node->levels.size());
}

vwd_matrix vwd_get_transform(vwd_context* context, vwd_node* node, int level) {
    const std::lock_guard guard(context->lock);
    const auto index = static_cast<size_t>(level);
    return index < node->levels.size() ? node->levels[index] : vwd_matrix();
}
