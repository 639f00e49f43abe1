// Rendering a drawing as the next page of the open device.
#pragma once

#include "rxapi11/rip/node.h"

// Skips pages that are not wanted, which count as rendered. The page keeps its number: whoever
// renders several sets the next one.
bool rx_render_page_gob(Core& core, const rip_node_ref& page);
