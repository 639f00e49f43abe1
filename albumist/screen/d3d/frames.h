// The operations that concern the output, as backend.h describes them. A lost device is no error:
// the frame is skipped, the caller is told to come again, and then everything is drawn.
#pragma once

#include "albumist/screen/vwd_int.h"

bool vwd_d3d_render_scene(vwd_context& context, vwd_node& root, int& lost);
bool vwd_d3d_read_pixels(vwd_context& context, vwd_node& root, void* pixels, const vwd_area& area,
                         int stride, int format, int& lost);
bool vwd_d3d_expose(vwd_context& context, std::span<const vwd_rect> rects, int& needs_render);
bool vwd_d3d_resize(vwd_context& context, std::span<const vwd_rect> rects);
