// Where each node of the page paints, as far as it can be seen.
//
// Boxes go down the tree as limits and come back as areas. An operator that needs both of its
// inputs to paint limits each by the other, what is empty disappears, and a blend that does not
// change over its shape becomes a flat paint.
#include "rxapi11/sur/box.h"
#include "rxapi11/sur/conversion.h"
#include "rxapi11/sur/extent.h"
#include "rxapi11/sur/images.h"
#include "rxapi11/sur/passes.h"

namespace {

// Where a box lies along a blend.
enum class Side { before, between, beyond };

Side blend_side(const rip_box& box, rip_point from, rip_point to) {
    const double axis_x = double(to.x) - from.x;
    const double axis_y = double(to.y) - from.y;
    const double length = axis_x * axis_x + axis_y * axis_y;
    if (length == 0)
        return Side::between;
    const auto extremes = [](double axis, double low, double high) {
        return std::minmax({axis * low, axis * high});
    };
    const auto [low_x, high_x] = extremes(axis_x, double(box.x0) - from.x, double(box.x1) - from.x);
    const auto [low_y, high_y] = extremes(axis_y, double(box.y0) - from.y, double(box.y1) - from.y);
    if (high_x + high_y <= 0)
        return Side::before;
    return low_x + low_y >= length ? Side::beyond : Side::between;
}

class ExtentsPass {
public:
    ExtentsPass(Core& core, sur_tree& tree, bool simplify_paints)
        : core(core), tree(tree), simplify_paints(simplify_paints) {}

    sur_node* down(sur_node* node) {
        node->empty = false;
        if (node->is_leaf()) {
            measure(*node);
            return nullptr;
        }
        return limited(node->source, node->is_filter()
                                         ? sur_read_by(*node->object.filter, node->limits)
                                         : node->limits);
    }

    sur_node* up(sur_node*& node, sur_node* input) {
        if (node->kind == rip_node_kind::conversion) {
            finish_conversion(node, *input);
            return nullptr;
        }
        switch (node->object.operation) {
        case sur_in:
            return next_of_in(*node, input);
        case sur_out:
        case sur_ratop:
            return next_of_shaped(node, input);
        default:
            return next_of_united(node, input);
        }
    }

private:
    static sur_node* limited(sur_node* node, const rip_box& limits) {
        node->limits = limits;
        return node;
    }

    static void become_empty(sur_node& node) {
        node.empty = true;
        node.area = {};
    }

    // Both inputs may paint everywhere. One that does not leaves the other alone.
    sur_node* next_of_united(sur_node*& node, sur_node* input) {
        if (input == node->source) {
            sur_node* destination = limited(node->destination, node->limits);
            if (input->empty)
                tree.replace(node, destination);
            return destination;
        }
        if (input->empty) {
            tree.replace(node, node->source);
            node = node->source;
        } else {
            node->area = sur_union(node->source->area, input->area);
        }
        return nullptr;
    }

    // Only what lies under the source matters.
    sur_node* next_of_shaped(sur_node*& node, sur_node* input) {
        if (input == node->source) {
            if (!input->empty)
                return limited(node->destination, input->area);
            become_empty(*node);
        } else if (input->empty) {
            tree.replace(node, node->source);
            node = node->source;
        } else {
            node->area = node->source->area;
        }
        return nullptr;
    }

    // Both inputs matter only where they meet, so they are measured again when the destination
    // turned out to be smaller. Once is enough: nested compositions would else measure each other
    // for ever. The area has to hold all that the inputs paint, and the destination lies inside the
    // source.
    static sur_node* next_of_in(sur_node& node, sur_node* input) {
        if (input->empty) {
            become_empty(node);
            return nullptr;
        }
        if (input == node.source)
            return limited(node.destination, input->area);
        node.area = node.source->area;
        if (node.measured_again || node.source->area == input->area)
            return nullptr;
        node.measured_again = true;
        return limited(node.source, input->area);
    }

    void finish_conversion(sur_node*& node, const sur_node& input) {
        if (node->unbounded) {
            // It paints everywhere, what is empty below it with one colour.
            if (input.empty)
                replace_by_fill(node);
            node->area = node->limits;
        } else if (input.empty) {
            become_empty(*node);
        } else if (node->is_filter()) {
            node->area =
                sur_intersection(sur_read_by(*node->object.filter, input.area), node->limits);
            node->empty = node->area.empty();
        } else {
            node->area = input.area;
        }
    }

    void replace_by_fill(sur_node*& node) {
        const sur_pixel pixel = sur_convert(core, node->object, {});
        const auto value = [&](size_t i) { return sur_into_range(node->object, pixel[i]); };
        rip_paint paint;
        paint.colour = {value(0), value(1), value(2)};
        paint.opacity = value(3);
        sur_node* fill = tree.make<sur_node>();
        fill->plain_coverage = true;
        fill->limits = node->limits;
        set_paint(*fill, paint);
        tree.replace(node, fill);
        node = fill;
    }

    void measure(sur_node& node) {
        sur_object& object = node.object;
        const auto area = object.paint && object.paint->invisible()
                              ? std::nullopt
                              : sur_leaf_extent(object, node.limits);
        if (!area)
            return become_empty(node);
        node.area = *area;
        if (object.leaf == sur_leaf::image)
            sur_place_image(core, tree, node);
        object.opaque = node.opaque_paint;
        if (simplify_paints && object.paint)
            simplify(node);
    }

    void set_paint(sur_node& node, const rip_paint& paint) {
        node.object.paint = tree.keep(rip_intern_paint(core, paint));
        node.opaque_paint = node.object.opaque = paint.opaque();
        if (paint.invisible())
            become_empty(node);
    }

    void simplify(sur_node& node) {
        rip_paint paint = *node.object.paint;
        bool changed = false;
        if (paint.colour_kind == rip_paint_kind::blend) {
            const Side side = blend_side(node.area, paint.colour_from, paint.colour_to);
            if (side != Side::between) {
                paint.colour_kind = rip_paint_kind::flat;
                if (side == Side::beyond)
                    paint.colour = paint.end_colour;
                changed = true;
            }
        }
        if (paint.opacity_kind == rip_paint_kind::blend) {
            const Side side = blend_side(node.area, paint.opacity_from, paint.opacity_to);
            if (side != Side::between) {
                paint.opacity_kind = rip_paint_kind::flat;
                if (side == Side::beyond)
                    paint.opacity = paint.end_opacity;
                changed = true;
            }
        }
        if (changed)
            set_paint(node, paint);
    }

    Core& core;
    sur_tree& tree;
    const bool simplify_paints;
};

} // namespace

void sur_compute_extents(Core& core, sur_tree& tree, const rip_box& page, bool simplify_paints) {
    tree.root->limits = page;
    ExtentsPass pass(core, tree, simplify_paints);
    sur_walk(tree, pass);
    if (tree.root->empty) {
        rip_paint nothing;
        nothing.opacity = 0;
        sur_node* fill = tree.make<sur_node>();
        fill->plain_coverage = true;
        fill->area = fill->limits = page;
        fill->object.paint = tree.keep(rip_intern_paint(core, nothing));
        tree.root = fill;
    }
}
