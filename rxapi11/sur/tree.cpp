#include "rxapi11/sur/tree.h"

void* sur_tree::Upstream::do_allocate(size_t size, size_t) {
    return pool_allocator<std::byte>().allocate(size);
}
void sur_tree::Upstream::do_deallocate(void* block, size_t, size_t) {
    sqm_free(sqm_thread_pool(), block);
}
bool sur_tree::Upstream::do_is_equal(const memory_resource& other) const noexcept {
    return this == &other;
}

sur_tree::sur_tree(const rip_node& page) : arena(16 * 1024, &upstream) {
    keep(rip_node_ref(&page));
    root = copy(page);
    // Each entry is a node whose inputs are still those of the page.
    struct Pending {
        sur_node* node;
        const rip_node* original;
    };
    pool_vector<Pending> pending = {{root, &page}};
    while (!pending.empty()) {
        sur_node* const node = pending.back().node;
        const rip_node* const original = pending.back().original;
        pending.pop_back();
        const auto copy_input = [&](const rip_node_ref& input, sur_node*& place) {
            if (!input)
                return;
            place = copy(*input);
            place->parent = node;
            if (place->kind != rip_node_kind::leaf)
                pending.push_back({place, input.get()});
        };
        copy_input(original->source, node->source);
        copy_input(original->destination, node->destination);
    }
}

sur_node* sur_tree::copy(const rip_node& from) {
    sur_node* node = make<sur_node>();
    node->kind = from.kind;
    node->unbounded = from.unbounded;
    node->plain_coverage = from.plain_coverage;
    node->not_colour_data = from.not_colour_data;
    node->opaque_paint = from.opaque;
    node->image = from.image.get();

    sur_object& object = node->object;
    object.operation = from.operation;
    object.leaf = from.leaf;
    object.antialiased = from.antialiased;
    object.paint = from.paint.get();
    object.stroke = from.stroke.get();
    object.path = from.path.get();
    object.text = from.text.get();
    object.rectangle = from.box;
    object.channel_zero = from.channel_zero;
    object.map = from.map.get();
    object.map_keeps_opacity = from.map_keeps_opacity;
    object.converts_data = from.source && from.source->not_colour_data;
    if (from.matrix) {
        object.matrix = &from.matrix->values;
        object.matrix_wraps = from.matrix->wraps;
    }
    if (from.filter)
        object.filter = &from.filter->kernel;
    return node;
}

void sur_tree::replace(sur_node* old, sur_node* by) {
    by->parent = old->parent;
    if (!old->parent)
        root = by;
    else if (old->parent->source == old)
        old->parent->source = by;
    else
        old->parent->destination = by;
}
