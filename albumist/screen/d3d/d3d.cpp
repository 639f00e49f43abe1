#include "albumist/screen/d3d/d3d.h"

#include "albumist/screen/d3d/frames.h"
#include "albumist/screen/d3d/node_record.h"

namespace {

void ShapeChanged(vwd_context& context, vwd_node& leaf) {
    vwd_d3d(leaf).shape = {};
    vwd_d3d_node_changed(context, leaf);
}

// Only a text's picture has its paint in it.
void LeafPaintChanged(vwd_context& context, vwd_node& leaf) {
    (leaf.type() == VWD_NODE_TEXT ? ShapeChanged : vwd_d3d_node_changed)(context, leaf);
}

void LeafImageChanged(vwd_context& context, vwd_node& leaf) {
    vwd_d3d(context).textures.Outdate(*std::get<vwd_image_leaf>(leaf.content).image);
    ShapeChanged(context, leaf);
}

void FillNodeOperations(vwd_backend_table& table) {
    const auto nothing = [](vwd_context&, vwd_node&, auto...) {};
    const auto agree = [](vwd_context&, vwd_node&, auto...) { return true; };
    table.create_node = [](vwd_context&, vwd_node&, std::unique_ptr<vwd_backend_data>& data) {
        data = std::make_unique<vwd_d3d_node>();
        return true;
    };
    table.release_node = table.group_cached = table.group_uncached = table.invalidate_in_parent =
        nothing;
    table.group_mode_changed = [](vwd_context&, vwd_node&, int) {};
    table.insert_child_slots =
        table.remove_child_slots = [](vwd_context&, vwd_node&, int, int) { return true; };
    table.update_scene = agree;
    table.transform_changed = table.image_placement_changed = table.mesh_mode_changed =
        table.geometry_transformed = vwd_d3d_node_changed;
    table.invalidate_node = table.render_flags_raised = table.style_changed = table.path_changed =
        table.text_changed = table.mesh_changed = ShapeChanged;
    table.paint_changed = LeafPaintChanged;
    table.image_changed = LeafImageChanged;
    table.set_child = [](vwd_context& context, vwd_node& group, vwd_node&, int slot) {
        if (group.group()->visible[static_cast<size_t>(slot)])
            vwd_d3d_slot_changed(context, group, slot);
    };
    table.set_child_visible = [](vwd_context& context, vwd_node& group, int slot, bool, bool) {
        if (group.group()->children[static_cast<size_t>(slot)])
            vwd_d3d_slot_changed(context, group, slot);
        return true;
    };
    table.remove_child = [](vwd_context& context, vwd_node& group, int slot) {
        if (group.group()->visible[static_cast<size_t>(slot)])
            vwd_d3d_slot_changed(context, group, slot);
        return true;
    };
    table.get_node_memory_usage = vwd_d3d_target_get_memory_usage;
}

void vwd_d3d_get_memory_usage(vwd_context& context, vwd_memory_usage& usage, bool with_record) {
    usage = {};
    vwd_output_get_memory_usage(context, usage, false);
    usage.fixed += sizeof(vwd_d3d_device) + (with_record ? sizeof(vwd_d3d_context) : 0);
}

void FillOutputOperations(vwd_backend_table& table) {
    table.close = [](vwd_context& context) {
        context.backend_data.reset();
        vwd_output_close(context);
    };
    table.get_memory_usage = vwd_d3d_get_memory_usage;
    table.get_max_image_size = [](vwd_context& context, int& width, int& height) {
        width = vwd_d3d(context).device.caps().MaxTextureWidth;
        height = vwd_d3d(context).device.caps().MaxTextureHeight;
    };
    table.expose = vwd_d3d_expose;
    table.resize = vwd_d3d_resize;
    table.read_pixels = vwd_d3d_read_pixels;
    table.render_scene = vwd_d3d_render_scene;
}

} // namespace

vwd_d3d_runtime vwd_d3d_load_runtime(const char* name) {
    std::error_code error;
    vwd_d3d_runtime runtime = {platform::Module::Load(name, error), {}};
    if (runtime.module)
        runtime.create = reinterpret_cast<decltype(&platform::Direct3DCreate8)>(
            runtime.module->Symbol("Direct3DCreate8"));
    return runtime;
}

vwd_context* vwd_d3d_create_context(vwd_d3d_runtime runtime, vwd_window window,
                                    std::span<const vwd_rect> rects, int flags,
                                    vwd_d3d_fallback& reason, char* error_text) {
    reason = VWD_D3D_IN_USE;
    return vwd_create_started_context(error_text, [&](vwd_context& context) {
        vwd_output_take_window(context, window, flags);
        vwd_output_cover(context, rects);
        vwd_d3d_device device(context, std::move(runtime));
        reason = device.Start();
        if (reason != VWD_D3D_IN_USE)
            return false;
        context.backend_data = std::make_unique<vwd_d3d_context>(context, std::move(device));
        context.backend_kind = VWD_BACKEND_DIRECT3D;
        FillNodeOperations(context.backend);
        FillOutputOperations(context.backend);
        return true;
    });
}
