// Drawing texts.
#pragma once

#include "rxapi11/rip/node.h"

// A text in a paint. Without a stroke style its characters are filled by the rule of their font. An
// edge blend is drawn character by character.
rip_node_ref rip_draw_text(Core& core, Ref<const rip_text> text, Ref<const rip_paint> paint,
                           Ref<const rip_stroke_style> stroke, bool antialiased);

rip_node_ref rip_node_new_text(Ref<const rip_text> text, Ref<const rip_paint> paint,
                               Ref<const rip_stroke_style> stroke, bool antialiased);
