// Takes colour conversions out of the page. Converting a paint once is far cheaper than converting
// every pixel that it painted; conversions that nothing depends on go away altogether.
#include "rxapi11/sur/conversion.h"
#include "rxapi11/sur/passes.h"

#include <cmath>
#include <optional>

namespace {

bool same_point(rip_point a, rip_point b) {
    return std::fabs(a.x - b.x) < 0.1f && std::fabs(a.y - b.y) < 0.1f;
}

// Makes the opacity run in the direction of the colour when both run along the same line.
void align_opacity(rip_paint& paint) {
    if (paint.colour_kind != rip_paint_kind::blend || paint.opacity_kind != rip_paint_kind::blend)
        return;
    const bool opposite =
        (paint.colour_to.x - paint.colour_from.x) * (paint.opacity_to.x - paint.opacity_from.x) +
            (paint.colour_to.y - paint.colour_from.y) *
                (paint.opacity_to.y - paint.opacity_from.y) <
        0;
    if (opposite && same_point(paint.opacity_from, paint.colour_to) &&
        same_point(paint.opacity_to, paint.colour_from)) {
        std::swap(paint.opacity, paint.end_opacity);
        std::swap(paint.opacity_from, paint.opacity_to);
    }
}

bool change_together(const rip_paint& paint) {
    if (paint.colour_kind != paint.opacity_kind)
        return false;
    return paint.colour_kind != rip_paint_kind::blend ||
           (same_point(paint.colour_from, paint.opacity_from) &&
            same_point(paint.colour_to, paint.opacity_to));
}

bool colour_reads_opacity(const sur_object& conversion) {
    if (conversion.operation != sur_colour_matrix)
        return csc_color_from_input4(*conversion.map);
    const sur_matrix& matrix = *conversion.matrix;
    return matrix[3] != 0 || matrix[8] != 0 || matrix[13] != 0;
}

// The paint with both of its ends converted, unless the result would no longer change evenly.
std::optional<rip_paint> convert_paint(Core& core, const sur_object& conversion, rip_paint paint) {
    constexpr auto flat = rip_paint_kind::flat;
    const bool is_matrix = conversion.operation == sur_colour_matrix;
    const bool flat_colour = paint.colour_kind == flat, flat_opacity = paint.opacity_kind == flat;
    if (paint.colour_kind == rip_paint_kind::tile)
        return std::nullopt;
    const bool reads_opacity = colour_reads_opacity(conversion);
    if (!paint.flat()) {
        // Colour maps are no straight lines, so only flat parts can go through them.
        if (!is_matrix &&
            (!flat_colour || sur_conversion_touches_alpha(conversion) || reads_opacity))
            return std::nullopt;
        align_opacity(paint);
    }

    // What has no opacity has no colour either, and an opacity that begins at 0 has such a part.
    const bool reveals = sur_reveals(conversion);
    if (reveals && !flat_opacity && (paint.opacity == 0 || paint.end_opacity == 0))
        return std::nullopt;
    if (reveals && paint.invisible())
        paint.colour = paint.end_colour = {};

    const bool together = change_together(paint);
    if (!together && ((reads_opacity && !flat_opacity) ||
                      (sur_conversion_needs_color(conversion) && !flat_colour)))
        return std::nullopt;

    const auto convert = [&](const rip_rgb& c, float opacity) {
        return sur_convert(core, conversion, {c[0], c[1], c[2], opacity});
    };
    sur_pixel first = convert(paint.colour, paint.opacity);
    sur_pixel last = convert(flat_colour ? paint.colour : paint.end_colour,
                             flat_opacity ? paint.opacity : paint.end_opacity);
    for (size_t i = 0; i < 4; i++) {
        const bool changes = i < 3 ? !flat_colour : !flat_opacity;
        const auto inside = [](float value) { return value >= 0 && value <= 1; };
        if (changes && !(inside(first[i]) && inside(last[i])))
            return std::nullopt;
        first[i] = sur_into_range(conversion, first[i]);
        last[i] = sur_into_range(conversion, last[i]);
    }
    paint.colour = {first[0], first[1], first[2]};
    paint.end_colour = {last[0], last[1], last[2]};
    paint.opacity = first[3];
    paint.end_opacity = last[3];
    if (!is_matrix)
        paint.colour_space = csc_map_output_space(*conversion.map);
    return paint;
}

// Whether results of the matrix never have to be brought back into range.
bool stays_in_range(const sur_matrix& matrix) {
    for (size_t row = 0; row < 4; row++) {
        float sum = 0;
        for (size_t column = 0; column < 5; column++) {
            if (matrix[row * 5 + column] < 0)
                return false;
            sum += matrix[row * 5 + column];
        }
        if (sum > 1)
            return false;
    }
    return true;
}

// The matrix that applies `inner`, then `outer`.
sur_matrix product(const sur_matrix& outer, const sur_matrix& inner) {
    sur_matrix result;
    for (size_t row = 0; row < 4; row++)
        for (size_t column = 0; column < 5; column++) {
            double sum = column == 4 ? outer[row * 5 + 4] : 0;
            for (size_t i = 0; i < 4; i++)
                sum += double(outer[row * 5 + i]) * inner[i * 5 + column];
            result[row * 5 + column] = float(sum);
        }
    return result;
}

class FoldPass {
public:
    FoldPass(Core& core, sur_tree& tree) : core(core), tree(tree) {}

    sur_node* down(sur_node* node) {
        switch (node->kind) {
        case rip_node_kind::leaf:
            if (node->opacity_only && node->object.paint &&
                node->object.paint->colour_kind == rip_paint_kind::blend) {
                rip_paint paint = *node->object.paint;
                paint.colour_kind = rip_paint_kind::flat;
                paint.colour = {};
                set_paint(*node, paint);
            }
            return nullptr;

        case rip_node_kind::conversion:
            if (node->opacity_only && !sur_conversion_touches_alpha(node->object) &&
                !node->source->not_colour_data)
                return skip_to_source(node);
            node->source->opacity_only = sur_needs_only_opacity(node->object, node->opacity_only);
            return node->source;

        case rip_node_kind::composite:
            break;
        }
        // What lies over something in its shape has the same opacity as the shape.
        if (node->opacity_only && node->object.operation == sur_ratop)
            return skip_to_source(node);
        node->source->opacity_only = node->opacity_only;
        return node->source;
    }

    sur_node* up(sur_node*& node, sur_node* input) {
        if (node->kind == rip_node_kind::composite) {
            if (input != node->source)
                return nullptr;
            const int32_t operation = node->object.operation;
            node->destination->opacity_only =
                node->opacity_only || operation == sur_in || operation == sur_out;
            return node->destination;
        }
        if (node->is_filter())
            return nullptr;
        if (input->kind == rip_node_kind::conversion && !input->is_filter())
            merge(node, *input);
        else if (input->is_leaf() && input->object.leaf != sur_leaf::image)
            fold(node, *input);
        return nullptr;
    }

private:
    sur_node* skip_to_source(sur_node* node) {
        node->source->opacity_only = node->opacity_only;
        tree.replace(node, node->source);
        return node->source;
    }

    void set_paint(sur_node& leaf, const rip_paint& paint) {
        leaf.object.paint = tree.keep(rip_intern_paint(core, paint));
        leaf.opaque_paint = paint.opaque();
    }

    // A conversion that also paints where the leaf does not can only go into a filled page, and one
    // that changes opacities not into a leaf that paints pixels twice.
    void fold(sur_node*& node, sur_node& leaf) {
        if (node->unbounded && leaf.object.leaf != sur_leaf::page_fill)
            return;
        if (!leaf.plain_coverage && sur_conversion_touches_alpha(node->object))
            return;
        if (const auto paint = convert_paint(core, node->object, *leaf.object.paint)) {
            set_paint(leaf, *paint);
            leaf.not_colour_data = false;
            leaf.opacity_only = node->opacity_only;
            tree.replace(node, &leaf);
            node = &leaf;
        }
    }

    void merge(sur_node*& node, sur_node& inner) {
        if (inner.source->not_colour_data || node->object.operation != inner.object.operation)
            return;
        if (node->object.operation == sur_colour_matrix) {
            if (!stays_in_range(*inner.object.matrix))
                return;
            auto* matrix = tree.make<sur_matrix>();
            *matrix = product(*node->object.matrix, *inner.object.matrix);
            node->object.matrix = matrix;
            node->unbounded = matrix->back() != 0;
        } else if (!merge_maps(*node, inner)) {
            return;
        }
        node->source = inner.source;
        node->source->parent = node;
        if (node->object.operation == sur_colour_map && csc_map_is_identity(*node->object.map)) {
            tree.replace(node, node->source);
            node = node->source;
        }
    }

    bool merge_maps(sur_node& node, const sur_node& inner) {
        sur_object& outer = node.object;
        const csc_map& first = *inner.object.map;
        const csc_map& second = *outer.map;
        const bool inner_keeps = inner.object.map_keeps_opacity;
        if (csc_map_output_count(first) < csc_map_input_count(second) ||
            csc_map_output_space(first) != csc_map_input_space(second) ||
            (inner_keeps && csc_color_from_input4(second)) ||
            (outer.map_keeps_opacity &&
             (inner_keeps || sur_conversion_touches_alpha(inner.object))))
            return false;
        Ref<csc_map> both = csc_concat_maps(core, *inner.object.map, *outer.map);
        if (!both)
            throw sur_failure();
        outer.map = tree.keep(std::move(both));
        outer.map_keeps_opacity |= inner_keeps;
        node.unbounded |= inner.unbounded;
        return true;
    }

    Core& core;
    sur_tree& tree;
};

} // namespace

void sur_fold_colors(Core& core, sur_tree& tree) {
    FoldPass pass(core, tree);
    sur_walk(tree, pass);
}
