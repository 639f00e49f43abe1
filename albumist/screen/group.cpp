#include "albumist/screen/node_life.h"
#include "albumist/screen/vwd_int.h"

vwd_group& vwd_group_of(vwd_node& node) {
    if (vwd_group* group = node.group())
        return *group;
    throw vwd_failure();
}

namespace {

void Check(bool accepted) {
    if (!accepted)
        throw vwd_failure();
}

void InsertSlots(vwd_node& node, int at, int count) {
    vwd_group& group = vwd_group_of(node);
    if (at < 0 || count <= 0)
        return;
    if (at > group.slot_count()) {
        count += at - group.slot_count();
        at = group.slot_count();
    }
    // The back end is asked only once nothing can fail here any more.
    const size_t size = group.children.size() + static_cast<size_t>(count);
    if (size > group.children.capacity()) {
        group.children.reserve(std::max(size, 2 * group.children.size()));
        group.visible.reserve(group.children.capacity());
    }
    vwd_context& context = *node.context;
    Check(context.backend.insert_child_slots(context, node, at, count));
    group.children.insert(group.children.begin() + at, static_cast<size_t>(count), nullptr);
    group.visible.insert(group.visible.begin() + at, static_cast<size_t>(count), uint8_t{0});
    for (int i = at + count; i < group.slot_count(); ++i)
        if (vwd_node* child = group.children[static_cast<size_t>(i)])
            child->index = i;
}

void ShowSlot(vwd_node& node, int slot, bool visible, bool in_place) {
    uint8_t& shown = vwd_group_of(node).visible[static_cast<size_t>(slot)];
    if ((shown != 0) == visible)
        return;
    Check(node.context->backend.set_child_visible(*node.context, node, slot, visible, in_place));
    shown = visible;
}

void SetChild(vwd_node& node, vwd_node& child, int slot, bool visible) {
    Check(slot >= 0);
    vwd_grow_group(node, slot + 1);
    ShowSlot(node, slot, visible, false);
    node.context->backend.set_child(*node.context, node, child, slot);
    node.group()->children[static_cast<size_t>(slot)] = &child;
    child.parent = &node;
    child.index = slot;
    ++child.references;
}

// For a group that ends before it was finished: its children are as they were before.
void GiveBackChildren(vwd_node& node) {
    for (vwd_node*& slot : node.group()->children)
        if (slot) {
            node.context->backend.remove_child(*node.context, node, slot->index);
            slot->parent = nullptr;
            --slot->references;
            slot = nullptr;
        }
}

} // namespace

void vwd_grow_group(vwd_node& node, int slot_count) {
    const int have = vwd_group_of(node).slot_count();
    InsertSlots(node, have, slot_count - have);
}

vwd_node* vwd_create_group_va(vwd_context* context, int kind, int count, bool take_children,
                              vwd_node* const* children) {
    const std::span<vwd_node* const> list(children, static_cast<size_t>(std::max(count, 0)));
    vwd_node* made = vwd_call(context, [&] {
        vwd_group group;
        group.kind = kind;
        vwd_subtree node(vwd_make_node(*context, std::move(group)));
        try {
            vwd_grow_group(*node, count);
            for (int i = 0; i < count; ++i) {
                Check(children[i] != nullptr);
                SetChild(*node, *children[i], i, true);
            }
        } catch (...) {
            GiveBackChildren(*node);
            throw;
        }
        return node.release();
    });
    if (!made && take_children)
        for (vwd_node* child : list)
            vwd_destroy_node(context, child);
    return made;
}

bool vwd_set_child(vwd_context* context, vwd_node* group, vwd_node* child, int slot, bool visible) {
    return vwd_call(context, [&] {
        SetChild(*group, *child, slot, visible);
        return true;
    });
}

bool vwd_insert_child_slots(vwd_context* context, vwd_node* group, int at, int count) {
    return vwd_call(context, [&] {
        InsertSlots(*group, at, count);
        return true;
    });
}

bool vwd_remove_child_slots(vwd_context* context, vwd_node* node, int first, int count) {
    return vwd_call(context, [&] {
        vwd_group& group = vwd_group_of(*node);
        if (first < 0 || first >= group.slot_count() || count <= 0)
            return true;
        count = std::min(count, group.slot_count() - first);
        Check(context->backend.remove_child_slots(*context, *node, first, count));
        group.children.erase(group.children.begin() + first,
                             group.children.begin() + first + count);
        group.visible.erase(group.visible.begin() + first, group.visible.begin() + first + count);
        for (int i = first; i < group.slot_count(); ++i)
            if (vwd_node* child = group.children[static_cast<size_t>(i)])
                child->index = i;
        return true;
    });
}

bool vwd_show_child(vwd_context* context, vwd_node* group, int slot, bool visible) {
    return vwd_call(context, [&] {
        Check(slot >= 0);
        vwd_grow_group(*group, slot + 1);
        ShowSlot(*group, slot, visible, true);
        return true;
    });
}

bool vwd_select_child(vwd_context* context, vwd_node* node, int slot) {
    return vwd_call(context, [&] {
        Check(slot >= 0);
        vwd_group& group = vwd_group_of(*node);
        const std::vector<uint8_t> before = group.visible;
        try {
            for (int i = 0; i < static_cast<int>(before.size()); ++i)
                ShowSlot(*node, i, i == slot, true);
            vwd_grow_group(*node, slot + 1);
            ShowSlot(*node, slot, true, true);
        } catch (...) {
            for (int i = 0; i < static_cast<int>(before.size()); ++i) {
                const bool shown = before[static_cast<size_t>(i)] != 0;
                if (shown != (group.visible[static_cast<size_t>(i)] != 0) &&
                    context->backend.set_child_visible(*context, *node, i, shown, true))
                    group.visible[static_cast<size_t>(i)] = shown;
            }
            throw;
        }
        return true;
    });
}

// ---- How a group is drawn

bool vwd_invalidate_node(vwd_context* context, vwd_node* node) {
    if (!node)
        return true;
    return vwd_call(context, [&] {
        if (node->parent)
            context->backend.invalidate_in_parent(*context, *node);
        vwd_walk(*node, [&](vwd_node& each) {
            context->backend.invalidate_node(*context, each);
            return true;
        });
        return true;
    });
}

// A leaf keeps its picture anyway.
bool vwd_cache_group(vwd_context* context, vwd_node* node) {
    return vwd_call(context, [&] {
        if (vwd_group* group = node->group()) {
            group->cached = true;
            context->backend.group_cached(*context, *node);
        }
        return true;
    });
}

bool vwd_uncache_group(vwd_context* context, vwd_node* node) {
    return vwd_call(context, [&] {
        if (vwd_group* group = node->group()) {
            context->backend.group_uncached(*context, *node);
            group->cached = false;
        }
        return true;
    });
}

bool vwd_set_group_mode(vwd_context* context, vwd_node* node, int mode) {
    return vwd_call(context, [&] {
        vwd_group* group = node->group();
        mode &= VWD_GROUP_MODE_FLAT;
        if (!group || group->mode == mode)
            return true;
        group->mode = mode;
        if (node->parent)
            context->backend.invalidate_in_parent(*context, *node);
        vwd_walk(*node, [&](vwd_node& each) {
            const vwd_group* inner = each.group();
            if (inner && std::any_of(inner->children.begin(), inner->children.end(),
                                     [](const vwd_node* child) { return child != nullptr; })) {
                context->backend.group_mode_changed(*context, each, mode);
                context->backend.invalidate_node(*context, each);
            }
            return true;
        });
        return true;
    });
}
