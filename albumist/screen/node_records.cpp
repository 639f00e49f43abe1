// What callers ask nodes about, and the settings of leaves.
#include "albumist/screen/node_life.h"
#include "albumist/screen/vwd_int.h"

vwd_node* vwd_get_parent(vwd_context* context, vwd_node* node) {
    const std::lock_guard guard(context->lock);
    return node->parent;
}

void* vwd_get_user_data(vwd_context* context, vwd_node* node) {
    const std::lock_guard guard(context->lock);
    return node->user_data;
}

bool vwd_set_user_data(vwd_context* context, vwd_node* node, void* data,
                       vwd_release_function release, bool release_old) {
    const std::lock_guard guard(context->lock);
    void* old_data = std::exchange(node->user_data, data);
    const vwd_release_function old_release = std::exchange(node->release_user_data, release);
    if (release_old && old_data && old_release)
        old_release(old_data);
    return true;
}

int vwd_count_nodes(vwd_context* context, vwd_node* node, int* leaves, int* groups) {
    const std::lock_guard guard(context->lock);
    int leaf_count = 0;
    int group_count = 0;
    vwd_walk(*node, [&](vwd_node& each) {
        ++(each.group() ? group_count : leaf_count);
        return true;
    });
    if (leaves)
        *leaves = leaf_count;
    if (groups)
        *groups = group_count;
    return leaf_count + group_count;
}

// ---- Render flags

namespace {

constexpr unsigned every_leaf = ~0u;

constexpr unsigned Type(vwd_node_type type) {
    return 1u << type;
}

bool SetRenderFlag(vwd_context* context, vwd_node* node, unsigned types, int flag, int value) {
    value &= flag;
    return vwd_call(context, [&] {
        vwd_walk(*node, [&](vwd_node& each) {
            const int old = each.render_flags & flag;
            if (each.group() || (types >> each.type() & 1) == 0 || old == value)
                return true;
            each.render_flags = (each.render_flags & ~flag) | value;
            if (value > old) // What is drawn too well stays as it is.
                context->backend.render_flags_raised(*context, each);
            return true;
        });
        return true;
    });
}

} // namespace

bool vwd_set_antialias(vwd_context* context, vwd_node* node, int value) {
    return SetRenderFlag(context, node, Type(VWD_NODE_PATH) | Type(VWD_NODE_TEXT),
                         VWD_RENDER_ANTIALIAS, value);
}

bool vwd_set_image_smoothing(vwd_context* context, vwd_node* node, int value) {
    return SetRenderFlag(context, node, Type(VWD_NODE_IMAGE), VWD_RENDER_SMOOTH, value);
}

bool vwd_set_image_hint(vwd_context* context, vwd_node* node, int value) {
    return SetRenderFlag(context, node, Type(VWD_NODE_IMAGE), VWD_RENDER_HINT, value);
}

bool vwd_set_precise_placement(vwd_context* context, vwd_node* node, int value) {
    return SetRenderFlag(context, node, every_leaf, VWD_RENDER_PRECISE, value);
}

bool vwd_set_image_filter(vwd_context* context, vwd_node* node, int value) {
    return SetRenderFlag(context, node, Type(VWD_NODE_IMAGE), VWD_RENDER_FILTER, value);
}
