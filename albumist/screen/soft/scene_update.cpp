// The walk that brings a scene up to date. It goes only where something changed.
#include <bit>

#include "albumist/screen/soft/group_rules.h"
#include "albumist/screen/soft/soft_node.h"

void vwd_mark_dirty(vwd_node& node) {
    for (vwd_node* each = &node; each; each = each->shown_in_parent() ? each->parent : nullptr)
        if (std::exchange(vwd_soft(*each).dirty, true))
            return;
}

void vwd_forget(vwd_node& node) {
    vwd_soft_node& record = vwd_soft(node);
    record.dirty = true;
    record.layer = nullptr;
    record.measured.reset();
    record.left_out = false;
    if (node.group())
        record.content = vwd_soft_group();
    else
        record.content = vwd_soft_leaf();
}

namespace {

void ForgetAll(vwd_node& top) {
    vwd_walk(top, [](vwd_node& node) {
        vwd_forget(node);
        return true;
    });
}

// ---- Groups

bool IsAssociative(int kind) {
    return kind == VWD_GROUP_OVER || kind == VWD_GROUP_IN || kind == VWD_GROUP_PLUS ||
           kind == VWD_GROUP_OVER_SWAPPED || kind == VWD_GROUP_IN_SWAPPED;
}

const vwd_layer_ref no_layer;
const vwd_layer_ref empty_layer = std::make_shared<vwd_layer>(); // It is never changed.

const vwd_layer_ref& SlotLayer(const vwd_group& group, size_t slot) {
    vwd_node* child = slot < group.children.size() ? group.children[slot] : nullptr;
    return child && group.visible[slot] ? vwd_soft(*child).layer : no_layer;
}

// Whatever the kind, a missing picture leaves the other one alone. Kinds to which an empty picture
// is the same go on with one: then nothing else changes when a child comes or goes.
void Combine(vwd_context& context, vwd_compose_tree::Node& node, int kind, const vwd_layer_ref& a,
             const vwd_layer_ref& b) {
    const vwd_group_kind_rule& rule =
        vwd_group_kind_rules[static_cast<size_t>(kind % vwd_unswapped_kinds)];
    if ((a && b) || ((a || b) && rule.keeps_a && rule.keeps_b)) {
        node.layer =
            node.combination.Update(context, kind, a ? a : empty_layer, b ? b : empty_layer);
        return;
    }
    node.layer = a ? a : b;
    node.combination = {};
}

// A new top comes over the tree, and as much again beside it. What is put together stays so.
void Grow(vwd_compose_tree& tree) {
    std::vector<vwd_compose_tree::Node> grown(2 * tree.nodes.size() + 1);
    for (size_t first = 0; first < tree.nodes.size(); first = 2 * first + 1)
        std::move(&tree.nodes[first], &tree.nodes[first] + first + 1, &grown[2 * first + 1]);
    tree.nodes = std::move(grown);
}

// A full tree in the order of a heap, with the slots below its last nodes. There may be room for
// more slots.
const vwd_layer_ref& ComposeBalanced(vwd_context& context, vwd_compose_tree& tree,
                                     const vwd_group& group) {
    const size_t room = std::bit_ceil(group.children.size());
    while (tree.nodes.size() + 1 < room)
        Grow(tree);
    const size_t count = tree.nodes.size();
    const auto layer_at = [&](size_t position) -> const vwd_layer_ref& {
        return position < count ? tree.nodes[position].layer : SlotLayer(group, position - count);
    };
    for (size_t i = count; i-- > 0;)
        Combine(context, tree.nodes[i], group.kind, layer_at(2 * i + 1), layer_at(2 * i + 2));
    return tree.nodes[0].layer;
}

const vwd_layer_ref& ComposeChain(vwd_context& context, vwd_compose_tree& tree,
                                  const vwd_group& group) {
    tree.nodes.resize(group.children.size() - 1);
    for (size_t i = 0; i < tree.nodes.size(); ++i)
        Combine(context, tree.nodes[i], group.kind,
                i == 0 ? SlotLayer(group, 0) : tree.nodes[i - 1].layer, SlotLayer(group, i + 1));
    return tree.nodes.back().layer;
}

const vwd_layer_ref& Compose(vwd_context& context, vwd_compose_tree& tree, const vwd_group& group) {
    if (group.children.size() < 2) {
        tree = {};
        return SlotLayer(group, 0);
    }
    return IsAssociative(group.kind) ? ComposeBalanced(context, tree, group)
                                     : ComposeChain(context, tree, group);
}

// ---- What lies beyond the view

const vwd_rect& Measure(vwd_node& node, const vwd_matrix& parent_world) {
    vwd_soft_node& record = vwd_soft(node);
    const vwd_matrix world = vwd_world_of(node, parent_world);
    if (record.dirty || record.measured != world) {
        const auto measure = [&](vwd_node& child) { return Measure(child, world); };
        record.bounds = node.group() ? vwd_group_bounds(*node.group(), measure)
                                     : vwd_leaf_bounds(node, parent_world);
        record.measured = world;
    }
    return record.bounds;
}

// Drops the pictures of a node and of all below it, or where it has none any more, those of nodes
// that changed. Changes in there count as seen, so that the next one is told to the groups above
// again.
void LetGo(vwd_node& node, bool has_pictures) {
    vwd_soft_node& record = vwd_soft(node);
    if (!has_pictures && !record.dirty)
        return;
    has_pictures &= !record.left_out;
    if (has_pictures || record.dirty) {
        const std::optional<vwd_matrix> measured = record.measured;
        vwd_forget(node);
        record.measured = measured;
    }
    record.dirty = false;
    const vwd_group* group = node.group();
    for (size_t i = 0; group && i < group->children.size(); ++i) {
        vwd_node* child = group->children[i];
        if (child && group->visible[i])
            LetGo(*child, has_pictures);
        else if (child && has_pictures)
            ForgetAll(*child);
    }
}

// ---- The walk

class SceneUpdate {
public:
    SceneUpdate(vwd_context& context, const vwd_rect& view) : context_(context), view_(view) {}

    // In a flattened group only the picture at its top is kept.
    void Visit(vwd_node& node, const vwd_matrix& parent_world, bool flattened) {
        node.world = vwd_world_of(node, parent_world);
        vwd_soft_node& record = vwd_soft(node);
        if (IsBeyondView(record))
            return LeaveOut(node);
        if (std::exchange(record.left_out, false))
            record.layer = nullptr;
        const vwd_mx_difference move = vwd_mx_compare(
            record.world, node.world, vwd_geometry_tolerance, vwd_precise_pixel_tolerance);
        if (record.layer && !record.dirty && move.change <= VWD_MX_CLOSE &&
            vwd_covers(record.reach, view_))
            return;
        if (const vwd_group* group = node.group()) {
            VisitGroup(node, *group, flattened);
        } else {
            const vwd_leaf_way way = vwd_way_of(node, parent_world);
            vwd_update_leaf(context_, node, way.inner, way.outer, view_);
        }
        record.world = node.world;
        record.dirty = false;
    }

private:
    bool IsBeyondView(const vwd_soft_node& record) const {
        const bool drawn = record.layer && !record.left_out;
        return !vwd_meet(record.bounds, drawn ? vwd_kept_for(view_) : vwd_reach_for(view_, false));
    }

    void LeaveOut(vwd_node& node) {
        vwd_soft_node& record = vwd_soft(node);
        LetGo(node, true);
        record.left_out = true;
        record.layer = empty_layer;
        record.reach = record.bounds.empty() ? vwd_everywhere : vwd_reach_for(view_, false);
    }

    // A cached group is drawn as a whole where that is not too much, so that it never has to be
    // drawn again for having moved.
    vwd_rect ViewOfCached(const vwd_rect& bounds) const {
        const bool small = vwd_fits_runs(vwd_around(view_, bounds)) &&
                           vwd_pixel_count(bounds) <= vwd_pixel_count(vwd_kept_for(view_));
        return small ? vwd_around(view_, bounds) : view_;
    }

    void VisitGroup(vwd_node& node, const vwd_group& group, bool flattened) {
        vwd_soft_node& record = vwd_soft(node);
        auto& content = std::get<vwd_soft_group>(record.content);
        const bool flat_top = !flattened && group.mode == VWD_GROUP_MODE_FLAT;
        const bool cached = !flattened && (group.cached || flat_top);
        if (cached && MovePicture(node, record, content.cache.get()))
            return;
        record.reach = vwd_everywhere;
        SceneUpdate below(context_, cached ? ViewOfCached(record.bounds) : view_);
        for (size_t i = 0; i < group.children.size(); ++i)
            if (group.children[i] && group.visible[i]) {
                below.Visit(*group.children[i], node.world, flattened || flat_top);
                record.reach = vwd_common(record.reach, vwd_soft(*group.children[i]).reach);
            }
        vwd_layer_ref shown = Compose(context_, content.tree, group);
        if (!shown)
            shown = empty_layer;
        // A few pieces move as quickly as one picture of them all, which would only take room.
        constexpr size_t few_pieces = 24;
        if (!cached || (!flat_top && !content.cache && shown->items.size() <= few_pieces)) {
            content.cache.reset();
            record.layer = std::move(shown);
            return;
        }
        if (!content.cache)
            content.cache = std::make_unique<vwd_group_cache>();
        content.cache->place = node.world;
        record.layer = vwd_update_cache(context_, *content.cache, shown);
        if (flat_top)
            DropInnerPictures(group, content.tree);
    }

    // A cached group that went as a whole takes its picture along. What is left of a pixel stays in
    // the stored place, so that small rests do not add up.
    bool MovePicture(const vwd_node& node, vwd_soft_node& record, vwd_group_cache* cache) {
        if (!cache || !record.layer || record.dirty)
            return false;
        const vwd_mx_difference move = vwd_mx_compare(
            cache->place, node.world, vwd_geometry_tolerance, vwd_precise_pixel_tolerance);
        const vwd_rect reach = vwd_moved_reach(record.reach, move.shift_x, move.shift_y);
        if (move.change > VWD_MX_SHIFTED || !vwd_covers(reach, view_))
            return false;
        record.reach = reach;
        if (move.shift_x == 0 && move.shift_y == 0)
            return true;
        vwd_surface_offset(*cache->picture, move.shift_x, move.shift_y);
        vwd_move_layer(context_, *cache->layer, move.shift_x, move.shift_y);
        cache->place.tx += move.shift_x;
        cache->place.ty += move.shift_y;
        cache->drawn = {};
        return true;
    }

    static void DropInnerPictures(const vwd_group& group, vwd_compose_tree& tree) {
        tree = {};
        for (vwd_node* child : group.children)
            if (child && child->group())
                vwd_walk(*child, [](vwd_node& each) {
                    if (each.group() && !vwd_soft(each).left_out) {
                        vwd_soft(each).layer = nullptr;
                        vwd_soft(each).content = vwd_soft_group();
                    }
                    return true;
                });
    }

    vwd_context& context_;
    const vwd_rect view_;
};

} // namespace

void vwd_update_scene(vwd_context& context, vwd_node& root, const vwd_rect& view, int density) {
    // Seen from further up, the root may have another place than here.
    if (root.shown_in_parent())
        vwd_mark_dirty(*root.parent);
    vwd_matrix root_scale;
    vwd_set_scale_matrix(&root_scale, density, density);
    try {
        Measure(root, root_scale);
        SceneUpdate(context, view).Visit(root, root_scale, false);
    } catch (...) {
        // Some are up to date by now and some are not. The next update starts from nothing, so that
        // it meets no half-made picture.
        ForgetAll(root);
        throw;
    }
}
