// The software back end as the core sees it: most operations only note that something changed. The
// next frame finds out what that means for the picture.
#include "albumist/screen/soft/soft.h"
#include "albumist/screen/soft/operations.h"
#include "albumist/screen/soft/soft_node.h"

namespace {

void Close(vwd_context& context) {
    vwd_output_close(context);
    vwd_soft_teardown(context);
}

bool CreateNode(vwd_context&, vwd_node& node, std::unique_ptr<vwd_backend_data>& data) {
    auto record = std::make_unique<vwd_soft_node>();
    if (node.group())
        record->content = vwd_soft_group();
    data = std::move(record);
    return true;
}

void MarkDirty(vwd_context&, vwd_node& node) {
    vwd_mark_dirty(node);
}

void ContentChanged(vwd_context&, vwd_node& leaf) {
    std::get<vwd_soft_leaf>(vwd_soft(leaf).content).changed = true;
    vwd_mark_dirty(leaf);
}

void ImageChanged(vwd_context& context, vwd_node& leaf) {
    std::get<vwd_soft_leaf>(vwd_soft(leaf).content).source = {};
    ContentChanged(context, leaf);
}

// A fill has no geometry, but its paint has.
void GeometryTransformed(vwd_context& context, vwd_node& leaf) {
    if (leaf.type() == VWD_NODE_FILL)
        ContentChanged(context, leaf);
    else
        vwd_mark_dirty(leaf);
}

// The core hears of shapes of groups before they change; the next update sees them.
bool SlotsChange(vwd_context&, vwd_node& group, int, int) {
    vwd_mark_dirty(group);
    return true;
}

bool SlotChanges(vwd_context&, vwd_node& group, int) {
    vwd_mark_dirty(group);
    return true;
}

void Forget(vwd_context&, vwd_node& node) {
    vwd_forget(node);
}

void ForgetInParent(vwd_context&, vwd_node& node) {
    if (node.shown_in_parent())
        vwd_mark_dirty(*node.parent);
}

bool Resize(vwd_context& context, std::span<const vwd_rect> rects) {
    vwd_soft(context).shown = {};
    return vwd_output_resize(context, rects);
}

} // namespace

bool vwd_soft_install(vwd_context& context, vwd_backend_table& table) {
    context.backend_data = std::make_unique<vwd_soft_context>();
    table.close = Close;
    table.release_node = [](vwd_context&, vwd_node&) {}; // The record frees itself.
    table.remove_child_slots = SlotsChange;
    table.invalidate_node = Forget;
    table.get_memory_usage = [](vwd_context& of, vwd_memory_usage& usage, bool with_record) {
        usage = {};
        usage.backend += with_record ? sizeof(vwd_soft_context) : 0;
        vwd_output_get_memory_usage(of, usage, with_record);
    };
    table.get_max_image_size = [](vwd_context&, int& width, int& height) {
        width = height = INT_MAX;
    };
    table.get_node_memory_usage = vwd_soft_get_node_memory_usage;
    table.group_cached = MarkDirty;
    table.insert_child_slots = SlotsChange;
    table.set_child = [](vwd_context&, vwd_node& group, vwd_node&, int) { vwd_mark_dirty(group); };
    table.transform_changed = MarkDirty;
    table.create_node = CreateNode;
    table.render_flags_raised = MarkDirty;
    table.expose = vwd_output_expose;
    table.read_pixels = vwd_soft_read_pixels;
    table.invalidate_in_parent = ForgetInParent;
    table.paint_changed = ContentChanged;
    table.resize = Resize;
    table.style_changed = ContentChanged;
    table.image_changed = ImageChanged;
    table.image_placement_changed = MarkDirty;
    table.set_child_visible = [](vwd_context&, vwd_node& group, int, bool, bool) {
        vwd_mark_dirty(group);
        return true;
    };
    table.path_changed = ContentChanged;
    table.group_mode_changed = [](vwd_context&, vwd_node& group, int) { vwd_mark_dirty(group); };
    table.text_changed = ContentChanged;
    table.mesh_changed = ContentChanged;
    table.mesh_mode_changed = ContentChanged;
    table.geometry_transformed = GeometryTransformed;
    table.group_uncached = MarkDirty;
    table.remove_child = SlotChanges;
    table.update_scene = vwd_soft_update_scene;
    table.render_scene = vwd_soft_render_scene;
    return true;
}

void vwd_soft_teardown(vwd_context& context) {
    context.backend_data.reset();
}

void vwd_soft_get_node_memory_usage(vwd_context&, vwd_node& node, vwd_memory_usage& usage,
                                    bool with_record) {
    const vwd_soft_node& record = vwd_soft(node);
    usage.backend += with_record ? sizeof record : 0;
    if (const auto* leaf = std::get_if<vwd_soft_leaf>(&record.content)) {
        if (leaf->source.pyramid)
            vwd_pyramid_get_memory_usage(*leaf->source.pyramid, usage, true);
        if (!record.layer)
            return;
        vwd_layer_get_memory_usage(*record.layer, usage);
        if (!record.layer->items.empty()) // All show the same surface.
            vwd_surface_get_memory_usage(*record.layer->items[0].shown.surface, usage, true);
        return;
    }
    const auto& group = std::get<vwd_soft_group>(record.content);
    for (const vwd_compose_tree::Node& each : group.tree.nodes) {
        usage.backend_tables += sizeof each;
        each.combination.GetMemoryUsage(usage);
    }
    if (group.cache) {
        if (group.cache->picture)
            vwd_surface_get_memory_usage(*group.cache->picture, usage, true);
        vwd_layer_get_memory_usage(*group.cache->layer, usage);
    }
}
