#include "albumist/screen/d3d/render_list.h"

#include "albumist/screen/bounds.h"

namespace {

vwd_d3d_areas AreasOf(vwd_context& context, int mode, const vwd_d3d_areas& a,
                      const vwd_d3d_areas& b) {
    const auto only = [&](const vwd_d3d_areas& one, const vwd_d3d_areas& other) {
        return vwd_area_subtract(context, one.covered, other.drawn);
    };
    switch (mode) {
    case VWD_GROUP_OVER:
    case VWD_GROUP_PLUS:
        return {vwd_area_unite(context, a.drawn, b.drawn),
                vwd_area_unite(context, a.covered, b.covered)};
    case VWD_GROUP_IN:
    case VWD_GROUP_PLUS_IN:
        return {vwd_area_intersect(context, a.drawn, b.drawn),
                vwd_area_intersect(context, a.covered, b.covered)};
    case VWD_GROUP_OUT:
        return {a.drawn, only(a, b)};
    case VWD_GROUP_XOR:
        return {vwd_area_unite(context, a.drawn, b.drawn),
                vwd_area_unite(context, only(a, b), only(b, a))};
    default:
        return b;
    }
}

vwd_d3d_list Combined(vwd_context& context, int kind, vwd_d3d_list a, vwd_d3d_list b) {
    if (kind >= VWD_GROUP_OVER_SWAPPED)
        return Combined(context, vwd_d3d_exchanged_mode(kind), std::move(b), std::move(a));
    auto item = std::make_unique<vwd_d3d_item>();
    static_cast<vwd_d3d_areas&>(*item) = AreasOf(context, kind, *a, *b);
    item->mode = kind;
    item->destination = std::move(a);
    item->source = std::move(b);
    return item;
}

void RecordAsUndrawn(const vwd_d3d_item* item) {
    for (; item; item = item->destination.get()) {
        for (vwd_node* node : item->nodes)
            vwd_d3d_set_drawn_area(*node, {});
        RecordAsUndrawn(item->source.get());
    }
}

// P with (Q with R) becomes (P with Q) with R, which needs no pass for Q and R.
void Rotate(vwd_context& context, vwd_d3d_item& item) {
    const bool associative =
        item.mode == VWD_GROUP_OVER || item.mode == VWD_GROUP_IN || item.mode == VWD_GROUP_PLUS;
    while (associative && item.source->source && item.source->mode == item.mode) {
        const vwd_d3d_list inner = std::move(item.source);
        item.source = std::move(inner->source);
        item.destination = Combined(context, item.mode, std::move(item.destination),
                                    std::move(inner->destination));
    }
}

// Of drawing the item with a mode.
size_t CostOf(const vwd_d3d_context& d3d, const vwd_d3d_item& item, int mode) {
    const auto texture = static_cast<size_t>(4 * vwd_pixel_count(item.drawn.box));
    if (item.shape)
        return texture * static_cast<size_t>(item.shape->TexturesNeeded(mode));
    return texture * (d3d.device.draws_into_textures() ? 1 : 2) + item.cost;
}

} // namespace

vwd_d3d_list vwd_d3d_build_list(vwd_d3d_context& d3d, vwd_node& node,
                                const vwd_matrix& parent_world, const vwd_rect& view) {
    vwd_d3d_list list;
    if (const vwd_group* group = node.group()) {
        const vwd_matrix world = vwd_world_of(node, parent_world);
        const bool skips_empty =
            group->kind == VWD_GROUP_OVER || group->kind == VWD_GROUP_OVER_SWAPPED;
        vwd_d3d_for_shown_children(node, [&](vwd_node& child) {
            vwd_d3d_list next = vwd_d3d_build_list(d3d, child, world, view);
            // A long album is mostly out of view, and would make the tree as deep as it is long.
            if (list && skips_empty && next->drawn.empty())
                return RecordAsUndrawn(next.get());
            list = list ? Combined(d3d.core, group->kind, std::move(list), std::move(next))
                        : std::move(next);
        });
    }
    if (!list)
        list = std::make_unique<vwd_d3d_item>();
    if (!node.group()) {
        vwd_d3d_shape_ref& shape = vwd_d3d(node).shape;
        vwd_d3d_update_shape(d3d, shape, node, parent_world, view);
        if ((list->shape = shape.get()))
            static_cast<vwd_d3d_areas&>(*list) = shape->AreasIn(view);
    }
    list->nodes.push_back(&node);
    return list;
}

vwd_d3d_list vwd_d3d_copy_list(const vwd_d3d_list& list) {
    if (!list)
        return nullptr;
    return std::make_unique<vwd_d3d_item>(vwd_d3d_item{{list->drawn, list->covered},
                                                       {},
                                                       list->shape,
                                                       list->mode,
                                                       vwd_d3d_copy_list(list->destination),
                                                       vwd_d3d_copy_list(list->source)});
}

void vwd_d3d_restrict_list(vwd_context& context, vwd_d3d_list& list, const vwd_area& area,
                           bool record) {
    if (!list)
        return;
    vwd_area_intersect_in_place(context, list->drawn, area);
    if (list->drawn.empty()) {
        if (record)
            RecordAsUndrawn(list.get());
        return list.reset();
    }
    if (record)
        for (vwd_node* node : list->nodes)
            vwd_d3d_set_drawn_area(*node, list->drawn);
    if (!list->source)
        return;
    const vwd_area hidden = list->mode == VWD_GROUP_OVER ? list->destination->covered : vwd_area();
    vwd_d3d_restrict_list(context, list->source, vwd_area_subtract(context, list->drawn, hidden),
                          record);
    vwd_d3d_restrict_list(context, list->destination, list->drawn, record);
    if (!list->source || !list->destination)
        list = std::move(list->source ? list->source : list->destination);
}

void vwd_d3d_reorder_list(vwd_d3d_context& d3d, vwd_d3d_list& list) {
    vwd_d3d_item& item = *list;
    if (item.shape) {
        item.cost = CostOf(d3d, item, vwd_d3d_copy);
        return;
    }
    Rotate(d3d.core, item);
    vwd_d3d_reorder_list(d3d, item.destination);
    vwd_d3d_reorder_list(d3d, item.source);
    const int other_mode = vwd_d3d_exchanged_mode(item.mode);
    const size_t as_it_is = std::max(CostOf(d3d, *item.source, item.mode), item.destination->cost);
    const size_t exchanged =
        std::max(CostOf(d3d, *item.destination, other_mode), item.source->cost);
    item.cost = std::min(as_it_is, exchanged);
    if (exchanged < as_it_is) {
        std::swap(item.destination, item.source);
        item.mode = other_mode;
    }
}

void vwd_d3d_draw_list(vwd_d3d_context& d3d, const vwd_d3d_item& item) {
    if (item.shape)
        return item.shape->Draw({d3d, item.drawn.box, vwd_d3d_copy});
    vwd_d3d_draw_list(d3d, *item.destination);
    const vwd_d3d_item& source = *item.source;
    if (source.shape)
        return source.shape->Draw({d3d, source.drawn.box, item.mode});
    vwd_d3d_begin_offscreen_pass(d3d, source.drawn.box);
    vwd_d3d_draw_list(d3d, source);
    vwd_d3d_end_offscreen_pass(d3d, item.mode);
}
