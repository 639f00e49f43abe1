// How batches reach a target. What has to be finished before it is blended is drawn in a pass: into
// a texture of its own, which then lands on the target below as one piece.
#pragma once

#include "albumist/screen/d3d/d3d_context.h"

// A mode is a vwd_group_kind, with the target as A and what is drawn as B, or this one for the
// first thing in a clear target.
constexpr int vwd_d3d_copy = 13;

// Whether the target becomes transparent wherever B is.
bool vwd_d3d_mode_clears(int mode);
int vwd_d3d_exchanged_mode(int mode); // The same result with A and B changing places.

void vwd_d3d_set_composition_mode(vwd_d3d_context& d3d, int mode);
void vwd_d3d_draw_primitive(vwd_d3d_context& d3d, vwd_d3d_batch batch);

// Makes the top of the stack the device's target.
void vwd_d3d_use_top_target(vwd_d3d_context& d3d);
void vwd_d3d_begin_offscreen_pass(vwd_d3d_context& d3d, const vwd_rect& rect);
void vwd_d3d_end_offscreen_pass(vwd_d3d_context& d3d, int mode);

// Nothing is drawn outside the rectangle for as long as this lives and the target stays.
class vwd_d3d_clip_viewport {
public:
    vwd_d3d_clip_viewport(vwd_d3d_context& d3d, const vwd_rect& clip);
    vwd_d3d_clip_viewport(const vwd_d3d_clip_viewport&) = delete;
    ~vwd_d3d_clip_viewport() { device_->SetViewport(before_); }

private:
    const vwd_d3d_device& device_;
    platform::Rect before_;
};
