#include "rxapi11/rip/node.h"

#include <algorithm>
#include <string_view>

// A page may be a chain of a hundred thousand compositions, so inputs are not freed by recursion:
// nodes that only this one held are put on a list and lose their own inputs first.
rip_node::~rip_node() {
    rip_node* released = nullptr;
    const auto release = [&](rip_node_ref& input) {
        if (input && input->references() == 1) {
            auto* node = const_cast<rip_node*>(input.release());
            node->next_released = released;
            released = node;
        } else {
            input = nullptr;
        }
    };
    release(source);
    release(destination);
    while (rip_node* node = released) {
        released = node->next_released;
        release(node->source);
        release(node->destination);
        rip_node_ref::adopt(node); // has no inputs any more and is freed here
    }
}

namespace {

Ref<rip_node> new_leaf(sur_leaf leaf, bool antialiased) {
    Ref<rip_node> node = make_counted<rip_node>();
    node->leaf = leaf;
    node->antialiased = antialiased;
    node->plain_coverage = true;
    return node;
}

void set_paint(rip_node& node, Ref<const rip_paint> paint) {
    node.opaque = paint->opaque();
    node.paint = std::move(paint);
}

Ref<rip_node> new_conversion(rip_node_ref input, sur_operation operation) {
    Ref<rip_node> node = make_counted<rip_node>();
    node->kind = rip_node_kind::conversion;
    node->operation = operation;
    node->source = std::move(input);
    return node;
}

// Whether a map makes something visible of nothing.
bool paints_nothing_as_something(Core& core, csc_map& map) {
    if (csc_map_output_count(map) < 4)
        return false;
    const float nothing[8] = {};
    float result[8] = {};
    return csc_convert_color(core, map, nothing, result) && result[3] != 0;
}

} // namespace

rip_node_ref rip_node_new_page_fill(Ref<const rip_paint> paint, bool antialiased) {
    Ref<rip_node> node = new_leaf(sur_leaf::page_fill, antialiased);
    set_paint(*node, std::move(paint));
    return node;
}

rip_node_ref rip_node_new_rect(const rip_box& box, Ref<const rip_paint> paint, bool antialiased) {
    Ref<rip_node> node = new_leaf(sur_leaf::rectangle, antialiased);
    set_paint(*node, std::move(paint));
    node->box = box;
    return node;
}

rip_node_ref rip_node_new_path(Ref<const rip_path> path, Ref<const rip_paint> paint,
                               Ref<const rip_stroke_style> stroke, bool antialiased) {
    Ref<rip_node> node = new_leaf(sur_leaf::path, antialiased);
    set_paint(*node, std::move(paint));
    node->path = std::move(path);
    node->plain_coverage = stroke->draw_style != rip_draw_style::winding_counting;
    node->stroke = std::move(stroke);
    return node;
}

rip_node_ref rip_node_new_edge_blend_path(Ref<const rip_path> path, Ref<const rip_paint> paint,
                                          bool antialiased) {
    Ref<rip_node> node = new_leaf(sur_leaf::edge_blend_path, antialiased);
    set_paint(*node, std::move(paint));
    node->path = std::move(path);
    return node;
}

rip_node_ref rip_node_new_image(Ref<const rip_image> image, const rip_box& box, bool opaque,
                                bool antialiased) {
    Ref<rip_node> node = new_leaf(sur_leaf::image, antialiased);
    node->image = std::move(image);
    node->box = box;
    node->opaque = opaque;
    return node;
}

rip_node_ref rip_node_new_cmap(Core& core, rip_node_ref input, Ref<csc_map> map,
                               bool keeps_opacity) {
    Ref<rip_node> node = new_conversion(std::move(input), sur_colour_map);
    node->unbounded = !keeps_opacity && paints_nothing_as_something(core, *map);
    node->map = std::move(map);
    node->map_keeps_opacity = keeps_opacity;
    return node;
}

rip_node_ref rip_node_new_matrix_cmap(rip_node_ref input, const sur_matrix& values, bool wraps,
                                      int32_t colour_space) {
    Ref<rip_colour_matrix> matrix = make_counted<rip_colour_matrix>();
    matrix->values = values;
    matrix->wraps = wraps;
    matrix->colour_space = colour_space;
    Ref<rip_node> node = new_conversion(std::move(input), sur_colour_matrix);
    node->unbounded = values.back() != 0;
    node->matrix = std::move(matrix);
    return node;
}

rip_node_ref rip_node_new_filter(rip_node_ref input, sur_operation operation,
                                 Ref<const rip_filter> filter) {
    Ref<rip_node> node = new_conversion(std::move(input), operation);
    node->filter = std::move(filter);
    node->not_colour_data = operation == sur_gradient;
    return node;
}

rip_node_ref rip_node_new_composite(rip_node_ref source, sur_operation operation,
                                    rip_node_ref destination, std::array<uint8_t, 4> channel_zero) {
    Ref<rip_node> node = make_counted<rip_node>();
    node->kind = rip_node_kind::composite;
    node->operation = operation;
    node->source = std::move(source);
    node->destination = std::move(destination);
    node->channel_zero = channel_zero;
    return node;
}

namespace {

constexpr auto operator_names = std::to_array<std::string_view>({"over",
                                                                 "in",
                                                                 "out",
                                                                 "atop",
                                                                 "xor",
                                                                 "plusc",
                                                                 "plusw",
                                                                 "rover",
                                                                 "rin",
                                                                 "rout",
                                                                 "ratop",
                                                                 "r2_black",
                                                                 "r2_notmergepen",
                                                                 "r2_masknotpen",
                                                                 "r2_notcopypen",
                                                                 "r2_maskpennot",
                                                                 "r2_not",
                                                                 "r2_xorpen",
                                                                 "r2_notmaskpen",
                                                                 "r2_maskpen",
                                                                 "r2_notxorpen",
                                                                 "r2_nop",
                                                                 "r2_mergenotpen",
                                                                 "r2_copypen",
                                                                 "r2_mergepennot",
                                                                 "r2_mergepen",
                                                                 "r2_white"});
static_assert(operator_names.size() == sur_r2_white + 1);

} // namespace

std::string_view rip_op_name(int32_t operation) {
    const bool known = operation >= 0 && size_t(operation) < operator_names.size();
    return known ? operator_names[size_t(operation)] : "unknown";
}

int32_t rip_op_code(std::string_view name) {
    const auto found = std::find(operator_names.begin(), operator_names.end(), name);
    return found == operator_names.end() ? -1 : int32_t(found - operator_names.begin());
}
