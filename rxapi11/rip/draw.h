// Drawing under the current graphics state: what clients and scripts do with a picture, a path or a
// text before they compose or render it.
#pragma once

#include "rxapi11/rip/compose.h"

#include <variant>

// The first three are material; a node is material that was drawn.
using rip_material =
    std::variant<Ref<img_source>, Ref<const rip_path>, Ref<const rip_text>, rip_node_ref>;

// The material drawn with the current paint, stroke style and matrix; a node is itself. Empty with
// an error pending.
rip_node_ref rip_draw(Core& core, const rip_material& material);
// The whole page in the current paint.
rip_node_ref rip_draw_page(Core& core);
