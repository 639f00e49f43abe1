// What the software back end keeps with each node and each context.
#pragma once

#include <variant>

#include "albumist/screen/soft/layer.h"
#include "albumist/screen/soft/reach.h"

// A leaf's layer shows one surface in up to two parts: the pixels that are known to be opaque, and
// the others.
struct vwd_soft_leaf {
    bool changed = true; // The content is new since the picture was made.
    vwd_matrix device;   // What the picture was made for. It moves along with the picture.
    vwd_matrix2 pen;     // The same for the pen of a stroked path.
    int render_flags = 0;
    vwd_image_source source; // Of an image leaf.
};

// The children of a group are put together two at a time, so that a change takes few steps. Where
// the order of the steps does not matter they hang in a balanced tree, else in a chain.
struct vwd_compose_tree {
    struct Node {
        vwd_combination combination;
        vwd_layer_ref layer; // What the node shows; null when nothing hangs below it.
    };
    std::vector<Node> nodes;
};

// The finished picture of a cached group.
struct vwd_group_cache {
    vwd_seen_layer drawn; // What the picture shows.
    vwd_matrix place;     // Of the group when it was drawn. It moves along with the picture.
    std::shared_ptr<vwd_image_surface> picture;
    vwd_layer_ref layer = std::make_shared<vwd_layer>();
    std::array<uint64_t, 3> ids = {vwd_new_item_id(), vwd_new_item_id(), vwd_new_item_id()};
};

struct vwd_soft_group {
    vwd_compose_tree tree;
    std::unique_ptr<vwd_group_cache> cache;
};

// How a node's marks go together:
// - `dirty`: something in the node or in what it shows changed since the last update. All above it
//   are marked too, as far as they show it. So a change is told upwards only as far as the first
//   node that is marked already, and an update passes by what has no mark, unless that moved with
//   its group or the view left its reach.
// - `layer` may be gone on with only while the node is not dirty. Whoever takes that mark away has
//   made the picture anew or dropped it. Without a layer the next update draws the node.
// - `left_out`: the node lies beyond the view and its layer is empty. So were those below it when
//   it was left out; since then one may have come in with a picture, or been rendered by itself.
// - `measured` tells for which world `bounds` are right while the node is not dirty, whether it has
//   a picture or not.
struct vwd_soft_node final : vwd_backend_data {
    bool dirty = true;
    vwd_matrix world;                // At the last update.
    vwd_layer_ref layer;             // What the node shows; null before the first update.
    vwd_rect reach = vwd_everywhere; // Where the layer is whole. It moves along with it.
    // Where the node can show anything, and the world that this was worked out for.
    vwd_rect bounds;
    std::optional<vwd_matrix> measured;
    bool left_out = false;
    std::variant<vwd_soft_leaf, vwd_soft_group> content;
};

inline vwd_soft_node& vwd_soft(vwd_node& node) {
    return static_cast<vwd_soft_node&>(*node.backend_data);
}

struct vwd_soft_context final : vwd_backend_data {
    vwd_seen_layer shown; // On the output.
};

inline vwd_soft_context& vwd_soft(vwd_context& context) {
    return static_cast<vwd_soft_context&>(*context.backend_data);
}

void vwd_mark_dirty(vwd_node& node);
// Drops everything that was made for the node itself.
void vwd_forget(vwd_node& node);

// ---- The steps of a frame. All of them throw what vwd_int.h allows.

// Brings the pictures of everything that is visible below the root up to date, as far as the view
// reaches. The root is enlarged by the density.
void vwd_update_scene(vwd_context& context, vwd_node& root, const vwd_rect& view, int density);

// Brings one leaf up to date. `inner` is what bends a stroked path before the pen draws it, and
// `outer` the way from there to the output.
void vwd_update_leaf(vwd_context& context, vwd_node& leaf, const vwd_matrix& inner,
                     const vwd_matrix& outer, const vwd_rect& view);

// The picture of a cached group, brought up to date with what the group shows.
const vwd_layer_ref& vwd_update_cache(vwd_context& context, vwd_group_cache& cache,
                                      const vwd_layer_ref& layer);

// Draws a layer within the area. Where the layer has nothing, `clear` makes the pixels transparent.
void vwd_draw_layer(vwd_context& context, const vwd_layer& layer, const vwd_area& area, bool clear,
                    int format, int origin_x, int origin_y, void* target);
