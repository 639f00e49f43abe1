#include "albumist/screen/bounds.h"
#include "albumist/screen/node_life.h"
#include "albumist/screen/vwd_int.h"

namespace {

// Calls the action for the node if it has levels, else for the nearest nodes below that have some.
template <typename Action>
void ForLevelsIn(vwd_node& node, Action&& action) {
    vwd_walk(node, [&](vwd_node& each) {
        if (each.levels.empty())
            return true;
        action(each);
        return false;
    });
}

void StoreLevel(vwd_node& node, size_t level, const vwd_matrix& value) {
    if (node.levels[level] == value)
        return;
    node.levels[level] = value;
    node.context->backend.transform_changed(*node.context, node);
}

// `combine` makes the new value of a level from the old one.
template <typename Combine>
bool ChangeLevel(vwd_context* context, vwd_node* node, int level, Combine combine) {
    if (level < 0)
        return false;
    return vwd_call(context, [&] {
        const auto index = static_cast<size_t>(level);
        ForLevelsIn(*node, [&](vwd_node& each) {
            if (index >= each.levels.size())
                each.levels.resize(index + 1);
            StoreLevel(each, index, combine(each.levels[index]));
        });
        return true;
    });
}

void TransformClip(vwd_node& node, const vwd_matrix& matrix) {
    if (node.clip)
        node.clip->matrix = vwd_mx_multiply(node.clip->matrix, matrix);
}

void TransformLeaf(vwd_node& leaf, const vwd_matrix& matrix) {
    TransformClip(leaf, matrix);
    if (vwd_transform_leaf(leaf, matrix))
        leaf.context->backend.geometry_transformed(*leaf.context, leaf);
}

// Hands a group's innermost level down to what is below it.
void PushDown(vwd_node& node, const vwd_matrix& matrix) {
    for (vwd_node* child : node.group()->children)
        if (child)
            vwd_walk(*child, [&](vwd_node& each) {
                if (!each.levels.empty()) {
                    const size_t last = each.levels.size() - 1;
                    StoreLevel(each, last, vwd_mx_multiply(each.levels[last], matrix));
                    return false;
                }
                if (each.group())
                    TransformClip(each, matrix);
                else
                    TransformLeaf(each, matrix);
                return true;
            });
}

void Flatten(vwd_node& node, size_t level) {
    if (level >= node.levels.size())
        return;
    if (level > 0) {
        // Together the two levels still do the same, but the pen of a stroke may follow only one.
        node.levels[level - 1] = vwd_mx_multiply(node.levels[level - 1], node.levels[level]);
        StoreLevel(node, level, {});
        return;
    }
    const vwd_matrix matrix = node.levels[0];
    if (node.group()) {
        PushDown(node, matrix);
        TransformClip(node, matrix);
    } else {
        TransformLeaf(node, matrix);
    }
    StoreLevel(node, 0, {});
}

} // namespace

bool vwd_set_transform_levels(vwd_context* context, vwd_node* node, int count) {
    return vwd_call(context, [&] {
        std::vector<vwd_matrix> levels(static_cast<size_t>(std::max(count, 0)));
        node->levels.swap(levels);
        if (!levels.empty())
            context->backend.transform_changed(*context, *node);
        return true;
    });
}

bool vwd_clear_transforms(vwd_context* context, vwd_node* node) {
    return vwd_set_transform_levels(context, node, 0);
}

bool vwd_set_transform(vwd_context* context, vwd_node* node, int level, const vwd_matrix* matrix) {
    return ChangeLevel(context, node, level, [&](const vwd_matrix&) { return *matrix; });
}

bool vwd_append_transform(vwd_context* context, vwd_node* node, int level,
                          const vwd_matrix* matrix) {
    return ChangeLevel(context, node, level,
                       [&](const vwd_matrix& old) { return vwd_mx_multiply(old, *matrix); });
}

bool vwd_prepend_transform(vwd_context* context, vwd_node* node, int level,
                           const vwd_matrix* matrix) {
    return ChangeLevel(context, node, level,
                       [&](const vwd_matrix& old) { return vwd_mx_multiply(*matrix, old); });
}

bool vwd_flatten_transform(vwd_context* context, vwd_node* node, int level) {
    if (level < 0)
        return false;
    return vwd_call(context, [&] {
        ForLevelsIn(*node, [&](vwd_node& each) { Flatten(each, static_cast<size_t>(level)); });
        return true;
    });
}

bool vwd_transform_node(vwd_context* context, vwd_node* node, const vwd_matrix* matrix) {
    return vwd_call(context, [&] {
        vwd_walk(*node, [&](vwd_node& each) {
            if (!each.group())
                TransformLeaf(each, *matrix);
            return true;
        });
        return true;
    });
}

// ---- Hit tests

bool vwd_set_clip(vwd_context* context, vwd_node* node, const vwd_region* region,
                  const vwd_matrix* matrix) {
    return vwd_call(context, [&] {
        std::unique_ptr<vwd_clip> clip;
        if (region)
            clip = std::make_unique<vwd_clip>(vwd_clip{*region, matrix ? *matrix : vwd_matrix()});
        node->clip = std::move(clip);
        return true;
    });
}

namespace {

bool ClipContains(const vwd_node& node, double x, double y) {
    vwd_inverse_transform_point(x, y, &node.world, &x, &y);
    vwd_inverse_transform_point(x, y, &node.clip->matrix, &x, &y);
    return vwd_region_contains_point(node.clip->region, static_cast<float>(x),
                                     static_cast<float>(y));
}

void CollectHits(vwd_node& node, const vwd_matrix& parent_world, double x, double y,
                 std::vector<vwd_node*>& hits) {
    node.world = vwd_world_of(node, parent_world);
    if (node.clip) {
        if (ClipContains(node, x, y))
            hits.push_back(&node);
        return;
    }
    if (const vwd_group* group = node.group())
        for (size_t slot = 0; slot < group->children.size(); ++slot)
            if (group->visible[slot] && group->children[slot])
                CollectHits(*group->children[slot], node.world, x, y, hits);
}

} // namespace

bool vwd_hit_test(vwd_context* context, vwd_node* root, double x, double y, int* count,
                  vwd_node*** nodes) {
    *count = 0;
    *nodes = nullptr;
    return vwd_call(context, [&] {
        std::vector<vwd_node*> hits;
        CollectHits(*root, {}, x, y, hits);
        *nodes = vwd_copy_list(hits);
        *count = static_cast<int>(hits.size());
        return true;
    });
}
