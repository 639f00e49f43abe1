#include "rxapi11/sur/extent.h"

#include "rxapi11/ssc/scanner.h"
#include "rxapi11/sur/box.h"
#include "rxapi11/sur/tree.h"

namespace {

// Unites the parts of a shape as far as they lie inside the limits.
class Extent {
public:
    explicit Extent(const rip_box& limits) : limits(limits) {}

    void add(const rip_box& part) {
        const rip_box inside = sur_intersection(part, limits);
        if (!inside.empty())
            result = result ? sur_union(*result, inside) : inside;
    }

    std::optional<rip_box> result;

private:
    const rip_box limits;
};

// An edge blend runs between two outlines, so its edges count in pairs.
void add_edge_pairs(const rip_path& path, Extent& extent) {
    for (size_t i = 0; i < path.edges.size(); i += 2) {
        const size_t second = std::min(i + 1, path.edges.size() - 1);
        extent.add(sur_union(path.edges[i]->box, path.edges[second]->box));
    }
}

struct ExtentPass {
    sur_node* down(sur_node* node) {
        node->empty = false;
        node->area = node->limits;
        if (node->is_leaf()) {
            const bool hidden = node->object.paint && node->object.paint->invisible() &&
                                (node->object.leaf == sur_leaf::page_fill ||
                                 node->object.leaf == sur_leaf::rectangle);
            const auto area = sur_leaf_extent(node->object, node->limits);
            node->empty = hidden || !area;
            node->area = area.value_or(rip_box{});
            return nullptr;
        }
        if (node->unbounded)
            return nullptr;
        node->source->limits =
            node->is_filter() ? sur_read_by(*node->object.filter, node->limits) : node->limits;
        return node->source;
    }

    sur_node* up(sur_node* node, sur_node* input) {
        if (node->kind == rip_node_kind::conversion) {
            take_over(*node, *input);
            if (node->is_filter() && !node->empty)
                node->area =
                    sur_intersection(sur_read_by(*node->object.filter, input->area), node->limits);
            return nullptr;
        }
        const int32_t operation = node->object.operation;
        const bool keeps_source_shape = operation == sur_out || operation == sur_ratop;
        if (input == node->source) {
            if (keeps_source_shape || (operation == sur_in && input->empty)) {
                take_over(*node, *input);
                return nullptr;
            }
            node->destination->limits = operation == sur_in ? input->area : node->limits;
            return node->destination;
        }
        if (operation == sur_in || node->source->empty)
            take_over(*node, *input);
        else if (input->empty)
            take_over(*node, *node->source);
        else
            node->area = sur_union(node->source->area, input->area);
        return nullptr;
    }

    static void take_over(sur_node& node, const sur_node& input) {
        node.empty = input.empty;
        node.area = input.area;
    }
};

} // namespace

std::optional<rip_box> sur_leaf_extent(const sur_object& leaf, const rip_box& limits) {
    Extent extent(limits);
    switch (leaf.leaf) {
    case sur_leaf::page_fill:
        extent.add(limits);
        break;
    case sur_leaf::rectangle:
    case sur_leaf::image:
        extent.add(leaf.rectangle);
        break;
    case sur_leaf::path: {
        const bool stroked = leaf.stroke->draw_style == rip_draw_style::stroked;
        const float pen = stroked ? float(ssc_stroke_extent(leaf.stroke)) : 0;
        for (const auto& edge : leaf.path->edges)
            extent.add(sur_grown(edge->box, pen, pen, pen, pen));
        break;
    }
    case sur_leaf::edge_blend_path:
        add_edge_pairs(*leaf.path, extent);
        break;
    case sur_leaf::text:
        for (const rip_character& character : leaf.text->characters)
            extent.add(character.box);
        break;
    case sur_leaf::layer_composite:
        break;
    }
    return extent.result;
}

std::optional<rip_box> rip_node_extent(const rip_node& node, const rip_box& limits) {
    sur_tree tree(node);
    tree.root->limits = limits;
    ExtentPass pass;
    sur_walk(tree, pass);
    return tree.root->empty ? std::nullopt : std::optional(tree.root->area);
}
