// What a node shows: pieces of surfaces that lie side by side.
//
// A layer remembers which part of it the newest change touched. Whoever saw the version before
// repairs just that part of what he made from it, up to the window itself: nothing else is put
// together or drawn again.
#pragma once

#include <optional>
#include <unordered_map>

#include "albumist/screen/soft/composite.h"

// What an item shows: one item of the first operand, one of the second, or both of them blended.
// Items go by numbers that are never used again; 0 stands for none.
struct vwd_item_key {
    uint64_t a = 0;
    uint64_t b = 0;
    bool operator==(const vwd_item_key&) const = default;
};

struct vwd_layer_item {
    uint64_t id = 0;
    vwd_item_key key;
    vwd_area area;
    vwd_blend shown; // The surface of one operand, or the item's own blend.
    bool opaque = false;

    bool blended() const { return key.a != 0 && key.b != 0; }
};

struct vwd_layer {
    std::vector<vwd_layer_item> items; // None lies over another one.
    vwd_area area;                     // Of all items.

    uint64_t version = 1;
    vwd_area damage; // Where this version differs from the one before.
    // Whether it is the one before, moved by whole pixels, and where it is not: a scroll moves
    // nearly everything, and at the edges something comes and goes.
    bool moved = false;
    int dx = 0;
    int dy = 0;
    vwd_area unmoved;

    void Change(vwd_area touched) {
        ++version;
        damage = std::move(touched);
        moved = false;
        unmoved = {};
    }
};
using vwd_layer_ref = std::shared_ptr<vwd_layer>;

uint64_t vwd_new_item_id();
// Moves a layer by whole pixels. Only the surfaces that it owns are moved.
void vwd_move_layer(vwd_context& context, vwd_layer& layer, int dx, int dy);
// The same in two steps, for whoever repairs a part of the layer in between.
void vwd_shift_items(vwd_layer& layer, int dx, int dy);
void vwd_note_move(vwd_layer& layer, int dx, int dy, vwd_area damage, vwd_area unmoved);
void vwd_layer_get_memory_usage(const vwd_layer& layer, vwd_memory_usage& usage);

// The version of a layer that somebody has dealt with.
class vwd_seen_layer {
public:
    void See(const vwd_layer_ref& layer) {
        layer_ = layer;
        version_ = layer->version;
        box_ = layer->area.complemented ? std::nullopt : std::optional(layer->area.box);
    }
    bool IsCurrent(const vwd_layer_ref& layer) const {
        return Is(layer) && version_ == layer->version;
    }
    // Where the layer is no longer what it was.
    vwd_area DamageOf(const vwd_layer_ref& layer) const;
    // The same when what was seen is moved first.
    vwd_area DamageAfterMove(vwd_context& context, const vwd_layer_ref& layer, int dx,
                             int dy) const;
    bool Moved(const vwd_layer_ref& layer) const { return IsPrevious(layer) && layer->moved; }

private:
    bool Is(const vwd_layer_ref& layer) const {
        return !layer_.owner_before(layer) && !layer.owner_before(layer_);
    }
    bool IsPrevious(const vwd_layer_ref& layer) const {
        return Is(layer) && version_ + 1 == layer->version;
    }

    std::weak_ptr<vwd_layer> layer_;
    uint64_t version_ = 0;
    std::optional<vwd_rect> box_; // Around what it showed; none when that had no end.
};

// Two layers put together under a group's kind, and kept up to date with them.
class vwd_combination {
public:
    // Takes the first operand for A, which is the lower-numbered side of the group.
    const vwd_layer_ref& Update(vwd_context& context, int kind, const vwd_layer_ref& a,
                                const vwd_layer_ref& b);
    void GetMemoryUsage(vwd_memory_usage& usage) const {
        if (result_)
            vwd_layer_get_memory_usage(*result_, usage);
    }

private:
    friend class vwd_layer_repair;
    bool MoveAlong(vwd_context& context, int kind, const vwd_layer_ref& a, const vwd_layer_ref& b,
                   const vwd_layer& mover);

    struct KeyHash {
        size_t operator()(const vwd_item_key& key) const {
            return static_cast<size_t>(key.a * 0x9E3779B97F4A7C15 + key.b);
        }
    };

    vwd_layer_ref result_;
    std::unordered_map<vwd_item_key, size_t, KeyHash> places_; // Of the result's items.
    vwd_seen_layer a_;
    vwd_seen_layer b_;
};
