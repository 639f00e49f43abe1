#include "albumist/views/nodes.h"

#include "albumist/screen/bridge/matrices.h"
#include "albumist/views/clickable_item.h"

namespace {

void TakeOutSlot(vwd_context* context, vwd_node* group, int slot) {
    if (vwd_node* child = vwd_get_child(context, group, slot))
        VWDX_Check(context, vwd_detach_node(context, child, nullptr));
    VWDX_Check(context, vwd_remove_child_slots(context, group, slot, 1));
}

} // namespace

AV_ClickableItem* AV_FindClickableItem(vwd_context* context, vwd_node* node) {
    while ((node = vwd_get_parent(context, node))) {
        auto* extra = static_cast<AV_VWDNodeExtra*>(vwd_get_user_data(context, node));
        if (auto* item = dynamic_cast<AV_ClickableItem*>(extra))
            return item;
    }
    return nullptr;
}

bool AV_SameMatrix(const UT_Matrix& a, const UT_Matrix& b) {
    return VWDX_MatricesEqual(AV_ToRenderer(a), AV_ToRenderer(b));
}

void VWDX_SetTransform(const VWDX_Node& node, int level, const UT_Matrix& matrix) {
    const vwd_matrix transform = AV_ToRenderer(matrix);
    VWDX_Check(node.display(), vwd_set_transform(node.display(), node, level, &transform));
}

VWDX_Node AV_MakeLine(const VWDX_Display& display, platform::Colour colour, double width,
                      std::span<const double> dashes, double dash_offset) {
    constexpr double miter_limit = 10;
    VWDX_Node line(display, vwd_create_path_node(display, 0, nullptr));
    VWDX_Check(display, vwd_set_transform_levels(display, line, AV_level_count));
    VWDX_Check(display, vwd_set_stroke(display, line, width, VWD_JOIN_MITER, VWD_CAP_BUTT,
                                       miter_limit, dash_offset, static_cast<int>(dashes.size()),
                                       dashes.data(), AV_level_count));
    line.SetColour(colour);
    return line;
}

void AV_SetPath(const VWDX_Node& line, std::span<const UT_Point> corners, vwd_contour_end end) {
    std::vector<vwd_path_point> points;
    for (const UT_Point corner : corners)
        points.push_back(vwd_corner(corner.x, corner.y));
    const vwd_contour contour = {end, static_cast<int>(points.size()), points.data()};
    VWDX_Check(line.display(), vwd_set_path(line.display(), line, !points.empty(), &contour));
}

VWDX_Node AV_MakeFill(const VWDX_Display& display) {
    return {display, vwd_create_fill_node(display)};
}

void SetLayerNodes(const VWDX_Node& group, std::span<vwd_node* const> nodes) {
    vwd_context* context = group.display();
    for (int slot = vwd_get_slot_count(context, group) - 1; slot >= 0; --slot) {
        vwd_node* child = vwd_get_child(context, group, slot);
        if (std::ranges::find(nodes, child) != nodes.end())
            continue;
        TakeOutSlot(context, group, slot);
        // What is out of sight keeps no pixels of the renderer's.
        if (child)
            VWDX_Check(context, vwd_invalidate_node(context, child));
    }
    for (int slot = 0; slot < std::ssize(nodes); ++slot) {
        vwd_node* node = nodes[static_cast<size_t>(slot)];
        if (vwd_get_child(context, group, slot) == node)
            continue;
        if (vwd_node* parent = vwd_get_parent(context, node))
            TakeOutSlot(context, parent, vwd_get_slot(context, node));
        VWDX_Check(context, vwd_insert_child_slots(context, group, slot, 1));
        VWDX_Check(context, vwd_set_child(context, group, node, slot, true));
    }
}
