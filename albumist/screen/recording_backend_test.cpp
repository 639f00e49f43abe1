#include "albumist/screen/recording_backend_test.h"

RecordingBackend& Recorded() {
    static RecordingBackend backend;
    return backend;
}

namespace {

bool Note(const char* name) {
    Recorded().calls.push_back(name);
    return Recorded().refused != name;
}

bool InstallRecorder(vwd_context&, vwd_backend_table& table) {
    table.close = [](vwd_context& context) { vwd_output_close(context); };
    table.release_node = [](vwd_context&, vwd_node&) { Note("release_node"); };
    table.remove_child_slots = [](vwd_context&, vwd_node&, int, int) {
        return Note("remove_child_slots");
    };
    table.invalidate_node = [](vwd_context&, vwd_node&) { Note("invalidate_node"); };
    table.get_memory_usage = [](vwd_context&, vwd_memory_usage&, bool) {};
    table.get_max_image_size = [](vwd_context&, int& width, int& height) { width = height = 1000; };
    table.get_node_memory_usage = [](vwd_context&, vwd_node&, vwd_memory_usage&, bool) {};
    table.group_cached = [](vwd_context&, vwd_node&) { Note("group_cached"); };
    table.insert_child_slots = [](vwd_context&, vwd_node&, int, int) {
        return Note("insert_child_slots");
    };
    table.set_child = [](vwd_context&, vwd_node&, vwd_node&, int) { Note("set_child"); };
    table.transform_changed = [](vwd_context&, vwd_node&) { Note("transform_changed"); };
    table.create_node = [](vwd_context&, vwd_node&, std::unique_ptr<vwd_backend_data>&) {
        return Note("create_node");
    };
    table.render_flags_raised = [](vwd_context&, vwd_node&) { Note("render_flags_raised"); };
    table.expose = vwd_output_expose;
    table.read_pixels = [](vwd_context&, vwd_node&, void*, const vwd_area&, int, int, int&) {
        return Note("read_pixels");
    };
    table.invalidate_in_parent = [](vwd_context&, vwd_node&) { Note("invalidate_in_parent"); };
    table.paint_changed = [](vwd_context&, vwd_node&) { Note("paint_changed"); };
    table.resize = vwd_output_resize;
    table.style_changed = [](vwd_context&, vwd_node&) { Note("style_changed"); };
    table.image_changed = [](vwd_context&, vwd_node&) { Note("image_changed"); };
    table.image_placement_changed = [](vwd_context&, vwd_node&) {
        Note("image_placement_changed");
    };
    table.set_child_visible = [](vwd_context&, vwd_node&, int, bool, bool in_place) {
        return Note(in_place ? "set_child_visible in place" : "set_child_visible");
    };
    table.path_changed = [](vwd_context&, vwd_node&) { Note("path_changed"); };
    table.group_mode_changed = [](vwd_context&, vwd_node&, int) { Note("group_mode_changed"); };
    table.text_changed = [](vwd_context&, vwd_node&) { Note("text_changed"); };
    table.mesh_changed = [](vwd_context&, vwd_node&) { Note("mesh_changed"); };
    table.mesh_mode_changed = [](vwd_context&, vwd_node&) { Note("mesh_mode_changed"); };
    table.geometry_transformed = [](vwd_context&, vwd_node&) { Note("geometry_transformed"); };
    table.group_uncached = [](vwd_context&, vwd_node&) { Note("group_uncached"); };
    table.remove_child = [](vwd_context&, vwd_node&, int) { return Note("remove_child"); };
    table.update_scene = [](vwd_context&, vwd_node&) { return Note("update_scene"); };
    table.render_scene = [](vwd_context&, vwd_node&, int&) { return Note("render_scene"); };
    return true;
}

constexpr vwd_installer recorder = {InstallRecorder, [](vwd_context&) {}};

} // namespace

vwd_context* vwd_create_context(vwd_window window, int count, const vwd_rect* rects, int flags, int,
                                int*, char* error_text) {
    return vwd_create_window_context(recorder, window, count, rects, flags, error_text);
}

vwd_context* vwd_create_callback_context(int count, const vwd_rect* rects, vwd_span_copy copy,
                                         vwd_span_fill fill, vwd_span_commands commands,
                                         void* user_value, char* error_text) {
    return vwd_create_caller_context(recorder, count, rects, {copy, fill, commands}, user_value,
                                     error_text);
}

TestContext::TestContext() {
    Recorded() = {};
    const vwd_rect rect = {0, 0, 100, 100};
    context = vwd_create_callback_context(1, &rect, nullptr, nullptr, nullptr, nullptr, nullptr);
}

TestContext::~TestContext() {
    vwd_destroy_context(context);
    Recorded() = {};
}
