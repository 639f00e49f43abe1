// The seam between the scene and what draws it. The core calls these functions after the changes it
// makes, or before them where it says so, and for everything that concerns the output. The
// context's lock is held around each call.
//
// A function that answers bool can refuse by answering false, after it reported why: the core then
// leaves the scene as it was and fails the public call. Any function may instead throw what
// vwd_int.h allows.
#pragma once

#include <functional>
#include <memory>

#include "albumist/screen/area.h"
#include "albumist/screen/node.h"
#include "albumist/screen/pixel_formats.h"

struct vwd_backend_table {
    // Shuts down the output, then the back end.
    void (*close)(vwd_context&);
    // The node ends. Its backend_data goes right after this call.
    void (*release_node)(vwd_context&, vwd_node& node);
    // Before empty slots go.
    bool (*remove_child_slots)(vwd_context&, vwd_node& group, int first, int count);
    void (*invalidate_node)(vwd_context&, vwd_node& node);
    void (*get_memory_usage)(vwd_context&, vwd_memory_usage& usage, bool with_record);
    void (*get_max_image_size)(vwd_context&, int& width, int& height);
    void (*get_node_memory_usage)(vwd_context&, vwd_node& node, vwd_memory_usage& usage,
                                  bool with_record);
    void (*group_cached)(vwd_context&, vwd_node& group);
    // Before empty slots come.
    bool (*insert_child_slots)(vwd_context&, vwd_node& group, int at, int count);
    // The slot has its visibility, but not yet the child.
    void (*set_child)(vwd_context&, vwd_node& group, vwd_node& child, int slot);
    void (*transform_changed)(vwd_context&, vwd_node& node);
    bool (*create_node)(vwd_context&, vwd_node& node, std::unique_ptr<vwd_backend_data>& data);
    // A flag was switched on or the image filter raised.
    void (*render_flags_raised)(vwd_context&, vwd_node& leaf);
    // No rectangles stand for the whole output.
    bool (*expose)(vwd_context&, std::span<const vwd_rect> rects, int& needs_render);
    // `pixels`, `stride` and `format` are those of vwd_read_pixels.
    bool (*read_pixels)(vwd_context&, vwd_node& root, void* pixels, const vwd_area& area,
                        int stride, int format, int& status);
    // The node's place in its parent must be drawn again.
    void (*invalidate_in_parent)(vwd_context&, vwd_node& node);
    void (*paint_changed)(vwd_context&, vwd_node& leaf);
    bool (*resize)(vwd_context&, std::span<const vwd_rect> rects);
    void (*style_changed)(vwd_context&, vwd_node& leaf);
    void (*image_changed)(vwd_context&, vwd_node& leaf);
    void (*image_placement_changed)(vwd_context&, vwd_node& leaf);
    // Before the slot's visibility changes. `in_place` is false when the slot is about to get a
    // child.
    bool (*set_child_visible)(vwd_context&, vwd_node& group, int slot, bool visible, bool in_place);
    void (*path_changed)(vwd_context&, vwd_node& leaf);
    void (*group_mode_changed)(vwd_context&, vwd_node& group, int mode);
    void (*text_changed)(vwd_context&, vwd_node& leaf);
    void (*mesh_changed)(vwd_context&, vwd_node& leaf);
    void (*mesh_mode_changed)(vwd_context&, vwd_node& leaf);
    void (*geometry_transformed)(vwd_context&, vwd_node& leaf);
    // Before the group stops being cached.
    void (*group_uncached)(vwd_context&, vwd_node& group);
    // Before the child leaves its slot.
    bool (*remove_child)(vwd_context&, vwd_node& group, int slot);
    bool (*update_scene)(vwd_context&, vwd_node& root);
    bool (*render_scene)(vwd_context&, vwd_node& root, int& redraw);
};

// A back end that draws into the core's output. `install` fills context.backend_data and the table,
// and answers false with nothing left behind when it cannot. The core then opens the output; when
// that fails it calls `teardown`, which `close` does too after shutting down the output.
struct vwd_installer {
    bool (*install)(vwd_context& context, vwd_backend_table& table);
    void (*teardown)(vwd_context& context);
};

// What vwd_create_context and vwd_create_callback_context do once the back end is chosen.
vwd_context* vwd_create_window_context(const vwd_installer& back_end, vwd_window window,
                                       int rect_count, const vwd_rect* rects, int flags,
                                       char* error_text);
vwd_context* vwd_create_caller_context(const vwd_installer& back_end, int rect_count,
                                       const vwd_rect* rects, const vwd_pixel_functions& functions,
                                       void* user_value, char* error_text);
// For a back end with an output of its own. `start` fills the context, or answers false.
vwd_context* vwd_create_started_context(char* error_text,
                                        const std::function<bool(vwd_context&)>& start);
