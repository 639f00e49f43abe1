// The builder's own copy of a page, which its passes rearrange freely.
//
// Nodes live in an arena that the render list keeps, so nothing is freed one by one and nodes may
// simply be dropped from the tree. A node carries the render object that it will become.
//
// Pages can be chains of a hundred thousand compositions, so passes walk the tree along its links
// (`sur_walk`) instead of calling themselves.
#pragma once

#include "rxapi11/rip/node.h"
#include "rxapi11/sur/object.h"

#include <memory_resource>
#include <span>

// Numbers of clips in rising order. Nodes under the same clips share the numbers.
using sur_clip_set = std::span<const int32_t>;

struct sur_node {
    sur_object object; // for composites only its operation, opacity_only and channel_zero count
    rip_node_kind kind = rip_node_kind::leaf;
    bool unbounded = false; // as in rip_node
    bool plain_coverage = false;
    bool not_colour_data = false;
    bool opaque_paint = false;
    const rip_image* image = nullptr;

    sur_node* parent = nullptr;
    sur_node* source = nullptr; // painted last; the only input of a conversion
    sur_node* destination = nullptr;

    // Filled in by the passes.
    bool empty = false; // paints nothing
    bool measured_again = false;
    bool opacity_only = false; // what the current pass knows above this node
    rip_box area{};            // what it may paint, in pixels
    rip_box limits{};          // what could be seen of it
    sur_clip_set clips;
    double highest_cost = 0; // of the sources in a chain of one operator, down to here
    sur_node* costliest = nullptr;
    bool ends_chain = false;

    bool is_leaf() const { return kind == rip_node_kind::leaf; }
    bool is_filter() const {
        return kind == rip_node_kind::conversion && object.operation >= sur_gradient;
    }
};

class sur_tree : public PoolObject {
public:
    explicit sur_tree(const rip_node& page);
    sur_tree(const sur_tree&) = delete;

    sur_node* root = nullptr;

    // Puts a node in the place of another, in its parent or at the root.
    void replace(sur_node* old, sur_node* by);

    template <typename T>
    T* make() {
        static_assert(std::is_trivially_destructible_v<T>);
        return new (arena.allocate(sizeof(T), alignof(T))) T();
    }
    template <typename T>
    std::span<T> make_array(size_t count) {
        auto* items = static_cast<T*>(arena.allocate(count * sizeof(T), alignof(T)));
        std::uninitialized_value_construct_n(items, count);
        return {items, count};
    }

    // Keeps something that the render list points to.
    template <typename T>
    const T* keep(Ref<const T> object) {
        kept.push_back(object);
        return object.get();
    }
    csc_map* keep(Ref<csc_map> map) { return kept_maps.emplace_back(std::move(map)).get(); }

private:
    sur_node* copy(const rip_node& node);

    // Chunks of the arena come from the library's pool.
    struct Upstream final : std::pmr::memory_resource {
        void* do_allocate(size_t size, size_t) override;
        void do_deallocate(void* block, size_t, size_t) override;
        bool do_is_equal(const memory_resource& other) const noexcept override;
    };
    Upstream upstream;
    std::pmr::monotonic_buffer_resource arena;
    pool_vector<Ref<const Counted>> kept;
    pool_vector<Ref<csc_map>> kept_maps;
};

// Takes a pass through a tree. `down(node)` visits a node on the way down and answers the input to
// go to next, or nothing to turn back. `up(node)` comes back to a node from an input that is done
// and answers another input to visit, or nothing when the node is done too. Both may change what
// the tree looks like; a node that `down` took out of the tree answers what stands in its place.
template <typename Pass>
void sur_walk(sur_tree& tree, Pass& pass) {
    sur_node* node = tree.root;
    for (;;) {
        while (sur_node* next = pass.down(node))
            node = next;
        sur_node* next = nullptr;
        while (!next) {
            sur_node* parent = node->parent;
            if (!parent)
                return;
            next = pass.up(parent, node);
            node = next ? next : parent;
        }
    }
}
