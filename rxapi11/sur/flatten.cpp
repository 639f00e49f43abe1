// Puts the page into paint order, with the layers, clears and clips that it needs.
//
// A composition paints its destination first and its source onto it: directly when the source is
// one leaf, else through a layer of its own. The walk meets sources before destinations, so each
// list of objects is built from its end and turned round when it is complete.
#include "rxapi11/sur/box.h"
#include "rxapi11/sur/passes.h"

#include <memory>

namespace {

// What is painted into one place: the page, or the capture that a filter reads.
struct Group {
    pixel_box box{};
    int32_t lead_rows = 0;
    Group* parent = nullptr;
    Group* next = nullptr;             // the groups in the order of painting, turned round
    sur_object* capture_end = nullptr; // of a filter's group
    pool_vector<sur_object*> objects;  // last first
    pool_vector<int32_t> clips;        // the clips that later objects need, innermost last
};

class Flattener {
public:
    Flattener(sur_tree& tree, std::span<sur_object* const> clips, pixel_box page)
        : tree(tree), clips(clips) {
        add_group(nullptr)->box = page;
        group = groups.back().get();
    }

    sur_node* down(sur_node* node) {
        switch (node->kind) {
        case rip_node_kind::leaf:
            add_leaf(*node);
            return nullptr;
        case rip_node_kind::conversion:
            add_conversion(*node);
            return node->source;
        case rip_node_kind::composite:
            break;
        }
        sur_node& source = *node->source;
        if (source.is_leaf()) {
            source.object.operation = node->object.operation;
            source.object.channel_zero = node->object.channel_zero;
        } else {
            node->area = source.area;
            add_layer_end(sur_pixels(node->area), node->object);
        }
        return node->source;
    }

    sur_node* up(sur_node* node, sur_node* input) {
        if (node->is_filter())
            finish_capture(*node);
        if (node->kind == rip_node_kind::conversion || input != node->source)
            return nullptr;
        if (!input->is_leaf()) {
            const pixel_box box = sur_pixels(node->area);
            add_clears(box);
            add_marker(sur_layer_push, box);
        }
        return becomes_first(node->destination);
    }

    // The first object of a layer replaces what the layer held.
    static sur_node* becomes_first(sur_node* node) {
        if (node->is_leaf())
            node->object.operation = sur_copy;
        return node;
    }

    pool_vector<sur_object*> finish() {
        add_clears(group->box);
        push_clips_above(0);

        pool_vector<sur_object*> all(clips.begin(), clips.end());
        pool_vector<const Group*> order;
        for (const Group* g = group; g; g = g->next)
            order.push_back(g);
        for (auto g = order.rbegin(); g != order.rend(); ++g)
            all.insert(all.end(), (*g)->objects.rbegin(), (*g)->objects.rend());
        return all;
    }

private:
    Group* add_group(Group* parent) {
        Group* added = groups.emplace_back(std::make_unique<Group>()).get();
        added->parent = parent;
        if (parent) {
            added->next = parent->next;
            parent->next = added;
        }
        return added;
    }

    void add(sur_object& object) {
        object.lead_rows = group->lead_rows;
        group->objects.push_back(&object);
    }

    sur_object& add_marker(sur_operation operation, const pixel_box& box) {
        sur_object& object = *tree.make<sur_object>();
        object.operation = operation;
        sur_set_pixels(object, box);
        add(object);
        return object;
    }

    // Ends a layer over the box by painting it with the composite's operator.
    sur_object& add_layer_end(const pixel_box& box, const sur_object& composite) {
        sur_object& end = add_marker(sur_operation(sur_reversed(composite.operation)), box);
        end.leaf = sur_leaf::layer_composite;
        end.opacity_only = composite.opacity_only;
        end.channel_zero = composite.channel_zero;
        return end;
    }

    void add_leaf(sur_node& node) {
        sur_object& leaf = node.object;
        const pixel_box box = sur_pixels(node.area);
        sur_set_pixels(leaf, box);
        need_clips(node);
        leaf.colour_ignored = leaf.opacity_only;
        const bool first = leaf.operation == sur_copy;
        const bool into_opacity = node.parent && node.parent->kind == rip_node_kind::composite &&
                                  node.parent->object.opacity_only;

        if (node.plain_coverage || leaf.operation == sur_over || leaf.operation == sur_rover) {
            leaf.opacity_only &= first || into_opacity;
            add(leaf);
            return;
        }
        // It may paint a pixel twice, which only `over` allows: it gets a layer of its own.
        if (!first) {
            add_layer_end(box, leaf).opacity_only = leaf.opacity_only && into_opacity;
            leaf.opacity_only = false;
        }
        leaf.operation = sur_over;
        add(leaf);
        add_marker(sur_clear, box);
        if (!first)
            add_marker(sur_layer_push, box);
    }

    void add_conversion(sur_node& node) {
        sur_set_pixels(node.object, sur_pixels(node.area));
        need_clips(node);
        add(node.object);
        if (node.is_filter())
            begin_capture(node);
        becomes_first(node.source);
    }

    // The filter reads the rows around its own, so its input is painted some rows ahead.
    void begin_capture(sur_node& node) {
        const sur_filter& filter = *node.object.filter;
        const pixel_box read = sur_pixels_of(node.object);
        Group* capture = add_group(group);
        capture->lead_rows = group->lead_rows + filter.rows / 2;
        capture->box = {read.x - (filter.columns - 1) / 2, read.y - (filter.rows - 1) / 2,
                        read.width + filter.columns - 1, read.height + filter.rows - 1};
        node.object.number = int32_t(groups.size()) - 1;

        group = capture;
        capture->capture_end = &add_marker(sur_capture_end, capture->box);
        capture->capture_end->number = node.object.number;
        capture->capture_end->opacity_only = node.source->object.opacity_only;
    }

    void finish_capture(const sur_node& node) {
        add_clears(group->box);
        push_clips_above(0);
        sur_object& begin = add_marker(sur_capture_begin, group->box);
        begin.number = node.object.number;
        begin.capture_rows = node.object.filter->rows;
        begin.opacity_only = group->capture_end->opacity_only;
        group = group->parent;
    }

    // Later objects need the clips of the group's stack. Those that the next object does not need
    // are pushed after it, together with all that lie above them on the stack; those that it needs
    // besides are popped after it.
    void need_clips(const sur_node& node) {
        const sur_clip_set needed = node.clips;
        if (needed.empty())
            return;
        const auto is_needed = [&](int32_t clip) {
            return std::binary_search(needed.begin(), needed.end(), clip);
        };
        pool_vector<int32_t>& stack = group->clips;
        const auto kept = std::find_if_not(stack.begin(), stack.end(), is_needed);
        push_clips_above(size_t(kept - stack.begin()));
        for (int32_t clip : needed) {
            if (!clips[size_t(clip)]->inverted_clip)
                reach_over(*clips[size_t(clip)], node.object);
            if (std::find(stack.begin(), stack.end(), clip) == stack.end()) {
                add_marker(sur_clip_pop, {});
                stack.push_back(clip);
            }
        }
    }

    // A clip has to be at work wherever it takes something away.
    static void reach_over(sur_object& clip, const sur_object& object) {
        clip.first_row = std::min(clip.first_row, object.first_row);
        clip.end_row = std::max(clip.end_row, object.end_row);
        clip.first_column = std::min(clip.first_column, object.first_column);
        clip.end_column = std::max(clip.end_column, object.end_column);
    }

    void push_clips_above(size_t height) {
        while (group->clips.size() > height) {
            add_marker(sur_clip_push, {}).number = group->clips.back();
            group->clips.pop_back();
        }
    }

    void add_clears(const pixel_box& box);
    void add_clear(int x, int y, int end_x, int end_y) {
        if (x < end_x && y < end_y)
            add_marker(sur_clear, {x, y, end_x - x, end_y - y});
    }

    sur_tree& tree;
    const std::span<sur_object* const> clips;
    std::vector<std::unique_ptr<Group>> groups;
    Group* group = nullptr;
};

// The part of its box that the first object of a layer surely paints.
pixel_box painted_part(const sur_object& object, const pixel_box& layer) {
    const pixel_box box = sur_pixels_of(object);
    if (object.clipped)
        return {};
    if (object.operation >= sur_gradient && object.operation <= sur_unsharp_mask)
        return box;
    if (object.operation != sur_copy)
        return {};

    switch (object.leaf) {
    case sur_leaf::page_fill:
        return box;
    case sur_leaf::path:
        return object.path->edges.size() == 1 && object.path->edges[0]->points().size() <= 6
                   ? box
                   : pixel_box{};
    case sur_leaf::edge_blend_path: {
        const auto& edges = object.path->edges;
        const bool simple =
            edges.size() == 2 && edges[0]->points().size() + edges[1]->points().size() <= 8;
        return simple ? box : pixel_box{};
    }
    case sur_leaf::image: {
        const int cut_sides = (box.x + box.width < layer.x + layer.width) + (box.x > layer.x);
        return 3 * box.width > 128 * (1 + cut_sides) ? box : pixel_box{};
    }
    case sur_leaf::rectangle: {
        const int x = std::max(box.x, int(std::ceil(std::max(object.rectangle.x0, float(box.x)))));
        const int y = std::max(box.y, int(std::ceil(std::max(object.rectangle.y0, float(box.y)))));
        const int end_x = int(std::floor(std::min(object.rectangle.x1, float(box.x + box.width))));
        const int end_y = int(std::floor(std::min(object.rectangle.y1, float(box.y + box.height))));
        return {x, y, end_x - x, end_y - y};
    }
    default:
        return {};
    }
}

// Clears what the first object of the layer leaves as it was. One clear of everything is cheaper
// than margins around something small.
void Flattener::add_clears(const pixel_box& box) {
    auto first = group->objects.rbegin();
    while (first != group->objects.rend() && (*first)->operation == sur_clip_push)
        ++first;
    const int end_x = box.x + box.width, end_y = box.y + box.height;
    if (first != group->objects.rend()) {
        sur_object& object = **first;
        const pixel_box painted = painted_part(object, box);
        const int painted_end = painted.x + painted.width;
        if (painted.width > 0 && painted.height > 0 &&
            (painted.x <= box.x || painted_end >= end_x || painted.width > 32)) {
            // These do not fill their box, and clear the rest of it themselves.
            object.clears_outside = object.leaf == sur_leaf::path ||
                                    object.leaf == sur_leaf::image ||
                                    object.leaf == sur_leaf::edge_blend_path;
            const int bottom = painted.y + painted.height;
            add_clear(box.x, box.y, end_x, painted.y);
            add_clear(box.x, bottom, end_x, end_y);
            add_clear(box.x, painted.y, painted.x, bottom);
            add_clear(painted_end, painted.y, end_x, bottom);
            return;
        }
        if (object.operation == sur_clear && first == group->objects.rbegin()) {
            sur_set_pixels(object, box);
            return;
        }
    }
    add_clear(box.x, box.y, end_x, end_y);
}

} // namespace

pool_vector<sur_object*> sur_flatten(sur_tree& tree, std::span<sur_object* const> clips,
                                     int32_t width, int32_t height) {
    Flattener flattener(tree, clips, {0, 0, width, height});
    Flattener::becomes_first(tree.root);
    sur_walk(tree, flattener);
    return flattener.finish();
}
