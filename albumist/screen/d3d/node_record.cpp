#include "albumist/screen/d3d/node_record.h"

namespace {

// In the other kinds a child decides what shows of the rest, also where it is not.
bool ChildrenStandAlone(const vwd_group& group) {
    return group.kind == VWD_GROUP_OVER || group.kind == VWD_GROUP_PLUS ||
           group.kind == VWD_GROUP_OVER_SWAPPED;
}

void StampUp(vwd_context& context, vwd_node& from) {
    const uint64_t now = vwd_d3d(context).frame_counter;
    for (vwd_node* node = &from; node && std::exchange(vwd_d3d(*node).stamp, now) != now;)
        node = node->shown_in_parent() ? node->parent : nullptr;
}

void AddDamage(vwd_context& context, vwd_node& node, vwd_area& damage) {
    const vwd_d3d_node& record = vwd_d3d(node);
    vwd_area_unite_in_place(context, damage, record.damage);
    if (!record.valid)
        return vwd_area_unite_in_place(context, damage, record.drawn);
    vwd_d3d_for_shown_children(node, [&](vwd_node& child) {
        if (!vwd_d3d(child).drawn_in_slot)
            vwd_area_unite_in_place(context, damage, vwd_d3d(child).drawn);
        else if (vwd_d3d(child).stamp == vwd_d3d(context).frame_counter)
            AddDamage(context, child, damage);
    });
}

} // namespace

void vwd_d3d_node_changed(vwd_context& context, vwd_node& node) {
    if (std::exchange(vwd_d3d(node).valid, false))
        StampUp(context, node);
}

void vwd_d3d_slot_changed(vwd_context& context, vwd_node& group, int slot) {
    vwd_node* child = group.group()->children[static_cast<size_t>(slot)];
    if (child && std::exchange(vwd_d3d(*child).drawn_in_slot, false))
        vwd_area_unite_in_place(context, vwd_d3d(group).damage, vwd_d3d(*child).drawn);
    if (ChildrenStandAlone(*group.group()))
        StampUp(context, group);
    else
        vwd_d3d_node_changed(context, group);
}

void vwd_d3d_set_drawn_area(vwd_node& node, const vwd_area& area) {
    vwd_d3d_node& record = vwd_d3d(node);
    if (!record.valid)
        record.damage = std::move(record.drawn);
    record.drawn = area;
}

vwd_area vwd_d3d_collect_damage(vwd_context& context, vwd_node& root) {
    vwd_area damage;
    AddDamage(context, root, damage);
    return damage;
}

void vwd_d3d_mark_drawn(vwd_node& root) {
    vwd_d3d(root).valid = true;
    vwd_d3d(root).damage = {};
    vwd_d3d_for_shown_children(root, [](vwd_node& child) {
        vwd_d3d(child).drawn_in_slot = true;
        vwd_d3d_mark_drawn(child);
    });
}

void vwd_d3d_target_get_memory_usage(vwd_context&, vwd_node& node, vwd_memory_usage& usage,
                                     bool with_record) {
    const vwd_d3d_node& record = vwd_d3d(node);
    usage.backend += with_record ? sizeof record : 0;
    vwd_area_get_memory_usage(record.drawn, usage, false);
    vwd_area_get_memory_usage(record.damage, usage, false);
    if (record.shape)
        record.shape->AddMemoryUsage(usage);
}
