// Finds compositions that only cut something out along a plain opaque shape, and makes them clips.
//
// A clip costs a comparison of runs on each row, a composition a layer. So `a in b` with a simple b
// becomes a, painted through the clip b. Clips have numbers; everything below the composition gets
// them as its clip set.
#include "rxapi11/sur/box.h"
#include "rxapi11/sur/passes.h"

namespace {

// Scanning a path with many points in a small area costs more than a layer would.
bool is_simple_path(const sur_node& leaf) {
    const rip_box& area = leaf.area;
    const double most =
        std::max(10.0, (double(area.x1) - area.x0) * (double(area.y1) - area.y0) / 4);
    double inside = 0;
    for (const auto& edge : leaf.object.path->edges)
        for (rip_point p : edge->points())
            inside += p.x >= area.x0 && p.x <= area.x1 && p.y >= area.y0 && p.y <= area.y1;
    return inside < most;
}

bool can_clip(const sur_node& node) {
    if (!node.is_leaf() || !node.opaque_paint)
        return false;
    switch (node.object.leaf) {
    case sur_leaf::path:
        return is_simple_path(node);
    case sur_leaf::text:
        return node.object.text->characters.size() == 1;
    default:
        return node.object.leaf == sur_leaf::rectangle;
    }
}

bool is_page_fill(const sur_node& node) {
    return node.is_leaf() && node.opaque_paint && node.object.leaf == sur_leaf::page_fill;
}

struct ClipsPass {
    Core& core;
    sur_tree& tree;
    const bool smooth;
    pool_vector<sur_object*> clips;

    sur_node* down(sur_node* node) {
        switch (node->kind) {
        case rip_node_kind::leaf:
            node->object.clipped = !node->clips.empty();
            return nullptr;
        case rip_node_kind::conversion:
            return down_conversion(*node);
        case rip_node_kind::composite:
            break;
        }

        const int32_t operation = node->object.operation;
        sur_node* source = node->source;
        if (operation == sur_in && is_page_fill(*node->destination)) {
            tree.replace(node, source);
            return under(source, node->clips, node->object.lead_rows);
        }
        if ((operation == sur_in || operation == sur_out) && can_clip(*node->destination)) {
            const sur_clip_set set = add_clip(*node);
            tree.replace(node, source);
            return under(source, set, node->object.lead_rows);
        }
        return under(source, node->clips, node->object.lead_rows);
    }

    sur_node* up(sur_node* node, sur_node* input) {
        if (node->kind == rip_node_kind::composite && input == node->source)
            return under(node->destination, node->clips, node->object.lead_rows);
        return nullptr;
    }

private:
    static sur_node* under(sur_node* node, sur_clip_set clips, int32_t lead_rows) {
        node->clips = clips;
        node->object.lead_rows = lead_rows;
        return node;
    }

    // What a filter or an unbounded conversion paints is clipped as a whole; its input is not.
    // Other conversions leave the clips to what they convert.
    sur_node* down_conversion(sur_node& node) {
        const sur_clip_set clips = node.clips;
        const bool whole = node.is_filter() || node.unbounded;
        if (!whole)
            node.clips = {};
        else if (smooth && has_soft_edges(clips))
            cut_by_fill(node);
        else
            node.object.clipped = !clips.empty();
        const int32_t lead = node.is_filter() ? node.object.filter->rows / 2 : 0;
        return under(node.source, whole ? sur_clip_set() : clips, node.object.lead_rows + lead);
    }

    bool has_soft_edges(sur_clip_set set) const {
        return std::ranges::any_of(set,
                                   [&](int32_t clip) { return clips[size_t(clip)]->antialiased; });
    }

    // A conversion changes whole pixels. To be cut by parts of them its result gets a layer, and is
    // composed with a fill that is painted through the clips.
    void cut_by_fill(sur_node& conversion) {
        sur_node& cut = *tree.make<sur_node>();
        cut.kind = rip_node_kind::composite;
        cut.object.operation = sur_in;
        cut.object.lead_rows = conversion.object.lead_rows;
        cut.area = conversion.area;
        cut.clips = std::exchange(conversion.clips, {});

        sur_node& fill = *tree.make<sur_node>();
        fill.plain_coverage = fill.opaque_paint = true;
        fill.object.opaque = fill.object.antialiased = true;
        fill.object.paint = tree.keep(rip_intern_paint(core, rip_paint()));
        fill.area = conversion.area;

        tree.replace(&conversion, &cut);
        cut.source = &conversion;
        cut.destination = &fill;
        conversion.parent = fill.parent = &cut;
    }

    sur_clip_set add_clip(const sur_node& composite) {
        const sur_node& shape = *composite.destination;
        sur_object& clip = composite.destination->object;
        clip.operation = sur_clip;
        clip.number = int32_t(clips.size());
        clip.inverted_clip = composite.object.operation == sur_out;
        clip.lead_rows = composite.object.lead_rows;
        sur_set_pixels(clip, sur_pixels(shape.area));

        const std::span<int32_t> numbers = tree.make_array<int32_t>(composite.clips.size() + 1);
        std::copy(composite.clips.begin(), composite.clips.end(), numbers.begin());
        numbers.back() = clip.number;
        clips.push_back(&clip);
        return numbers;
    }
};

} // namespace

pool_vector<sur_object*> sur_find_clips(Core& core, sur_tree& tree, bool smooth) {
    ClipsPass pass{core, tree, smooth, {}};
    sur_walk(tree, pass);
    return std::move(pass.clips);
}
