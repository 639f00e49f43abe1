// Drawing a tile while a page is drawn: everything between the two calls lands on the tile.
#pragma once

#include "rxapi11/rip/node.h"

// Puts a device for the rectangle from (0, 0) to (width, height) above the current one, with a
// graphics state and a matrix of its own. False with an error pending.
bool rx_begin_tile(Core& core, double width, double height);
// Whether a tile was begun.
bool rx_draws_tile(Core& core);
// Renders the drawing as the tile that was begun last and goes on with what lies below. The tile
// ends also when that fails: then the answer is empty, with an error pending.
Ref<tile_image> rx_end_tile(Core& core, const rip_node_ref& drawing);
