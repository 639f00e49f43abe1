#include "albumist/screen/node.h"

#include <utility>

#include "albumist/screen/node_life.h"
#include "albumist/screen/vwd_int.h"

vwd_node* vwd_make_node(vwd_context& context, vwd_node_content content) {
    auto node = std::make_unique<vwd_node>();
    node->context = &context;
    node->content = std::move(content);
    if (!node->group())
        node->render_flags = context.default_render_flags;
    context.nodes.insert(node.get());
    try {
        if (context.backend.create_node(context, *node, node->backend_data))
            return node.release();
    } catch (...) {
        context.nodes.erase(node.get());
        throw;
    }
    context.nodes.erase(node.get());
    throw vwd_failure();
}

namespace {

void FreeNode(vwd_node* node) {
    const std::unique_ptr<vwd_node> owned(node);
    vwd_context& context = *node->context;
    if (node->user_data && node->release_user_data)
        node->release_user_data(node->user_data);
    if (!node->levels.empty()) {
        node->levels.clear();
        context.backend.transform_changed(context, *node);
    }
    node->clip.reset();
    context.backend.release_node(context, *node);
}

// Drops one reference, and frees the node with the last one. Children that somebody else holds live
// on without a parent.
void Release(vwd_node* node) {
    if (--node->references > 0)
        return;
    node->context->nodes.erase(node);
    if (vwd_group* group = node->group())
        for (vwd_node*& slot : group->children)
            if (vwd_node* child = std::exchange(slot, nullptr)) {
                child->parent = nullptr;
                Release(child);
            }
    FreeNode(node);
}

} // namespace

void vwd_free_subtree(vwd_node* node) {
    if (vwd_group* group = node->group())
        for (vwd_node*& slot : group->children)
            if (vwd_node* child = std::exchange(slot, nullptr)) {
                child->parent = nullptr;
                vwd_free_subtree(child);
            }
    node->context->nodes.erase(node);
    FreeNode(node);
}

void vwd_destroy_node(vwd_context* context, vwd_node* node) {
    const std::lock_guard guard(context->lock);
    if (node)
        vwd_free_subtree(node);
}

void vwd_add_node_ref(vwd_context* context, vwd_node* node) {
    const std::lock_guard guard(context->lock);
    ++node->references;
}

void vwd_release_node(vwd_context* context, vwd_node* node) {
    const std::lock_guard guard(context->lock);
    if (node)
        Release(node);
}

bool vwd_detach_node(vwd_context* context, vwd_node* node, int* slot) {
    return vwd_call(context, [&] {
        vwd_node* parent = node->parent;
        if (!parent || !context->backend.remove_child(*context, *parent, node->index))
            return false;
        if (slot)
            *slot = node->index;
        parent->group()->children[static_cast<size_t>(node->index)] = nullptr;
        node->parent = nullptr;
        Release(node);
        return true;
    });
}

// ---- Copies

namespace {

struct TreeCopier {
    vwd_context& to;
    vwd_copy_function copy_user_data;
    void* user_value;

    vwd_node* CopyNode(const vwd_node& source) {
        vwd_subtree copy(vwd_make_node(to, vwd_copy_content(source.content)));
        copy->render_flags = source.render_flags;
        if (source.clip)
            copy->clip = std::make_unique<vwd_clip>(*source.clip);
        CopyLevels(source, *copy);
        CopyUserData(source, *copy);
        if (const vwd_group* group = source.group())
            CopyChildren(*group, *copy);
        return copy.release();
    }

    void CopyLevels(const vwd_node& source, vwd_node& copy) {
        copy.levels = source.levels;
        for (const vwd_matrix& level : copy.levels)
            if (level != vwd_matrix())
                to.backend.transform_changed(to, copy);
    }

    void CopyUserData(const vwd_node& source, vwd_node& copy) {
        if (source.user_data && copy_user_data &&
            !copy_user_data(user_value, source.user_data, source.release_user_data, &copy.user_data,
                            &copy.release_user_data))
            throw vwd_failure();
    }

    // The copies hold one reference only, their parent's.
    void CopyChildren(const vwd_group& source, vwd_node& copy) {
        vwd_grow_group(copy, source.slot_count());
        vwd_group& group = *copy.group();
        for (int i = 0; i < source.slot_count(); ++i) {
            const auto slot = static_cast<size_t>(i);
            if (source.children[slot]) {
                vwd_node* child = CopyNode(*source.children[slot]);
                to.backend.set_child(to, copy, *child, i);
                group.children[slot] = child;
                child->parent = &copy;
                child->index = i;
            }
            if (source.visible[slot]) {
                if (!to.backend.set_child_visible(to, copy, i, true, true))
                    throw vwd_failure();
                group.visible[slot] = true;
            }
        }
        if (source.cached) {
            group.cached = true;
            to.backend.group_cached(to, copy);
        }
    }
};

} // namespace

vwd_node* vwd_copy_node(vwd_context* to, vwd_context* from, vwd_node* node, vwd_copy_function copy,
                        void* user_value) {
    const std::scoped_lock both(to->lock, from->lock);
    return vwd_call(to, [&] { return TreeCopier{*to, copy, user_value}.CopyNode(*node); });
}
