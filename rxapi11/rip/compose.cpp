#include "rxapi11/rip/compose.h"

#include "rxapi11/general/matrix.h"

#include <algorithm>
#include <cmath>

rip_node_ref rip_page_fill(Core& core, Ref<const rip_paint> paint, bool antialiased) {
    if (paint->edge_blended()) {
        error_issue(core, 1301037);
        return nullptr;
    }
    return rip_node_new_page_fill(std::move(paint), antialiased);
}

rip_node_ref rip_draw_path(Ref<const rip_path> path, Ref<const rip_paint> paint,
                           Ref<const rip_stroke_style> stroke, bool antialiased) {
    if (paint->edge_blended())
        return rip_node_new_edge_blend_path(std::move(path), std::move(paint), antialiased);
    if (stroke->draw_style != rip_draw_style::stroked && path->edges.size() == 1)
        if (const auto box = rip_path_as_rect(*path))
            return rip_node_new_rect(*box, std::move(paint), antialiased);
    return rip_node_new_path(std::move(path), std::move(paint), std::move(stroke), antialiased);
}

rip_node_ref rip_draw_image(Core&, Ref<img_source> source, const rip_matrix& matrix,
                            const rip_image_style& style, bool antialiased) {
    img_info info;
    if (!source->get_info(info))
        return nullptr;
    double width = info.width / info.x_resolution;
    double height = info.height / info.y_resolution;
    if (info.placement.a == 0)
        std::swap(width, height);

    rip_box box = {unbounded, unbounded, -unbounded, -unbounded};
    for (const auto& [x, y] : {std::pair(0., 0.), {width, 0.}, {0., height}, {width, height}}) {
        const rip_double_point corner = rip_map(matrix, x, y);
        box = {std::min(box.x0, float(corner.x)), std::min(box.y0, float(corner.y)),
               std::max(box.x1, float(corner.x)), std::max(box.y1, float(corner.y))};
    }
    Ref<rip_image> image = make_counted<rip_image>();
    image->source = std::move(source);
    image->matrix = matrix;
    image->style = style;
    return rip_node_new_image(std::move(image), box, !info.has_opacity, antialiased);
}

static bool calculates_with_colours(int32_t operation) {
    return operation == sur_plusc || operation == sur_plusw || operation >= sur_r2_black;
}

std::array<uint8_t, 4> rip_channel_zeros(int32_t colour_space) {
    std::array<uint8_t, 4> zeros{};
    if (colour_space != csc_none) {
        const auto ranges = csc_standard_space_ranges(colour_space);
        for (size_t i = 0; i < 3; i++) {
            const double zero = -ranges[i].min / (double(ranges[i].max) - ranges[i].min) * 255;
            zeros[i] = uint8_t(std::clamp(std::nearbyint(zero), 0.0, 255.0));
        }
    }
    return zeros;
}

rip_node_ref rip_to_render_space(Core& core, rip_node_ref node, int32_t space) {
    if (space == csc_none || space == csc_render_space_index(core))
        return node;
    Ref<csc_map> map = csc_map_to_render_space(core, space, nullptr);
    return map ? rip_node_new_cmap(core, std::move(node), std::move(map), false) : nullptr;
}

rip_node_ref rip_from_render_space(Core& core, rip_node_ref node, int32_t space) {
    if (space == csc_none || space == csc_render_space_index(core))
        return node;
    Ref<csc_map> map = csc_map_from_render_space(core, space, nullptr);
    return map ? rip_node_new_cmap(core, std::move(node), std::move(map), false) : nullptr;
}

rip_node_ref rip_composite(Core& core, rip_node_ref a, int32_t operation, rip_node_ref b,
                           int32_t colour_space) {
    // Four operators are others with their operands exchanged.
    if (operation == sur_atop || operation == sur_rover || operation == sur_rin ||
        operation == sur_rout) {
        operation = sur_reversed(operation);
        std::swap(a, b);
    }
    if (a->not_colour_data || b->not_colour_data) {
        error_issue(core, 1301038);
        return nullptr;
    }

    const int32_t render_space = csc_render_space_index(core);
    const bool converted = calculates_with_colours(operation) && colour_space != render_space;
    if (converted) {
        if (colour_space == csc_cmyk_image_setter) {
            error_issue(core, 1301212, rip_op_name(operation));
            return nullptr;
        }
        a = rip_from_render_space(core, std::move(a), colour_space);
        b = a ? rip_from_render_space(core, std::move(b), colour_space) : nullptr;
        if (!b)
            return nullptr;
    }
    std::array<uint8_t, 4> zeros{};
    if (operation == sur_plusc || operation == sur_plusw)
        zeros = rip_channel_zeros(converted ? colour_space : render_space);
    rip_node_ref composite =
        rip_node_new_composite(std::move(a), sur_operation(operation), std::move(b), zeros);
    return converted ? rip_to_render_space(core, std::move(composite), colour_space) : composite;
}

rip_node_ref rip_node_apply_cmap(Core& core, rip_node_ref node, Ref<csc_map> map,
                                 bool keeps_opacity) {
    const int32_t from = csc_map_input_space(*map);
    const int32_t to = csc_map_output_space(*map);
    if (from == csc_none && !node->not_colour_data) {
        error_issue(core, 1301038);
        return nullptr;
    }
    if (from == csc_cmyk_image_setter) {
        error_issue(core, 1301214);
        return nullptr;
    }
    if (!node->not_colour_data && csc_map_is_identity(*map))
        return node;

    if (!node->not_colour_data)
        node = rip_from_render_space(core, std::move(node), from);
    if (!node)
        return nullptr;
    node = rip_node_new_cmap(core, std::move(node), std::move(map), keeps_opacity);
    return rip_to_render_space(core, std::move(node), to);
}

namespace {

bool is_identity(const sur_matrix& matrix) {
    for (size_t row = 0; row < 4; row++) {
        double difference = 0;
        for (size_t column = 0; column < 5; column++)
            difference += std::fabs(matrix[row * 5 + column] - (row == column ? 1.0f : 0.0f));
        if (difference >= 1.0 / 512)
            return false;
    }
    return true;
}

// The matrix for channels from 0 to 1 instead of the ranges of the colour space. `inputs` tells
// whether what goes in is measured like that too.
sur_matrix normalize(const sur_matrix& matrix, int32_t colour_space, bool inputs) {
    std::array<csc_range, 4> ranges = {{{0, 1}, {0, 1}, {0, 1}, {0, 1}}};
    if (colour_space != csc_none) {
        const auto given = csc_standard_space_ranges(colour_space);
        std::copy(given.begin(), given.end(), ranges.begin());
    }
    const auto extent = [&](size_t i) { return double(ranges[i].max) - ranges[i].min; };
    sur_matrix result;
    for (size_t row = 0; row < 4; row++) {
        double offset = double(matrix[row * 5 + 4]) - ranges[row].min;
        for (size_t column = 0; column < 4; column++) {
            const double coefficient = matrix[row * 5 + column];
            if (inputs)
                offset += coefficient * ranges[column].min;
            result[row * 5 + column] =
                float(coefficient * (inputs ? extent(column) : 1) / extent(row));
        }
        result[row * 5 + 4] = float(offset / extent(row));
    }
    return result;
}

} // namespace

rip_node_ref rip_matrix_cmap(Core& core, rip_node_ref node, const sur_matrix& matrix, bool wraps,
                             int32_t colour_space) {
    if (colour_space == csc_cmyk_image_setter) {
        error_issue(core, 1301213);
        return nullptr;
    }
    const bool colours = !node->not_colour_data;
    if (colours && is_identity(matrix))
        return node;

    if (colours)
        node = rip_from_render_space(core, std::move(node), colour_space);
    if (!node)
        return nullptr;
    node = rip_node_new_matrix_cmap(std::move(node), normalize(matrix, colour_space, colours),
                                    wraps, colour_space);
    return rip_to_render_space(core, std::move(node), colour_space);
}
