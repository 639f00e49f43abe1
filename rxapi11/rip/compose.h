// Drawing things and putting drawings together.
//
// Each function answers a new node, or none with an error pending. Its arguments stay as they are:
// nodes are shared, not used up.
#pragma once

#include "rxapi11/rip/node.h"

// A filled page; an edge blend needs an outline and is refused.
rip_node_ref rip_page_fill(Core& core, Ref<const rip_paint> paint, bool antialiased);
// A path, which becomes a plain rectangle when it is one.
rip_node_ref rip_draw_path(Ref<const rip_path> path, Ref<const rip_paint> paint,
                           Ref<const rip_stroke_style> stroke, bool antialiased);
// A picture, placed by a matrix that takes its millimetres to pixels.
rip_node_ref rip_draw_image(Core& core, Ref<img_source> source, const rip_matrix& matrix,
                            const rip_image_style& style, bool antialiased);

// `a` composed with `b` by an operator's code. The operators that calculate with colours work in
// the colour space with this number.
rip_node_ref rip_composite(Core& core, rip_node_ref a, int32_t operation, rip_node_ref b,
                           int32_t colour_space);

// The node with its colours converted. `keeps_opacity` multiplies the map's opacity by the node's.
rip_node_ref rip_node_apply_cmap(Core& core, rip_node_ref node, Ref<csc_map> map,
                                 bool keeps_opacity);
// The node with its colours calculated by four rows of four coefficients and an offset.
rip_node_ref rip_matrix_cmap(Core& core, rip_node_ref node, const sur_matrix& matrix, bool wraps,
                             int32_t colour_space);

// The node with its colours taken from the space of rendering to a standard space, or back.
rip_node_ref rip_from_render_space(Core& core, rip_node_ref node, int32_t space);
rip_node_ref rip_to_render_space(Core& core, rip_node_ref node, int32_t space);
// The bytes that stand for 0 in the first three channels of a colour space.
std::array<uint8_t, 4> rip_channel_zeros(int32_t colour_space);
