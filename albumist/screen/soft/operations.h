// The operations of the back end that are more than a note in a record.
#pragma once

#include "albumist/screen/backend.h"

bool vwd_soft_render_scene(vwd_context& context, vwd_node& root, int& redraw);
bool vwd_soft_update_scene(vwd_context& context, vwd_node& root);
bool vwd_soft_read_pixels(vwd_context& context, vwd_node& root, void* pixels, const vwd_area& area,
                          int stride, int format, int& status);
void vwd_soft_get_node_memory_usage(vwd_context& context, vwd_node& node, vwd_memory_usage& usage,
                                    bool with_record);
