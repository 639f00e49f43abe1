// What the back end keeps with a context.
#pragma once

#include "albumist/screen/d3d/batch.h"

// One level of the stack of targets.
struct vwd_d3d_render_target {
    platform::D3DSurface surface;
    platform::D3DSurface depth_stencil;
    int offset_x = 0; // From the output's coordinates to the surface's.
    int offset_y = 0;
    vwd_d3d_batch composite; // Of a pass: it brings the surface onto the level below.
};

struct vwd_d3d_shared_buffer {
    platform::D3DBuffer buffer;
    size_t bytes = 0;
};

struct vwd_d3d_context final : vwd_backend_data {
    vwd_d3d_context(vwd_context& of, vwd_d3d_device started)
        : core(of), device(std::move(started)), textures(of, device) {}

    vwd_context& core;
    vwd_d3d_device device;
    vwd_d3d_texture_set textures;
    vwd_d3d_shared_buffer mesh_vertices, mesh_indices;
    std::vector<vwd_d3d_render_target> targets; // Empty outside a frame.

    bool lost = false;      // The device has to be restored before the next frame.
    bool has_frame = false; // The back buffer holds a whole picture.
    // Goes up with each frame, and with whatever else spoils the picture.
    uint64_t frame_counter = 1;
};

inline vwd_d3d_context& vwd_d3d(vwd_context& context) {
    return static_cast<vwd_d3d_context&>(*context.backend_data);
}
