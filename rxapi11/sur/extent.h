// Where things paint.
#pragma once

#include "rxapi11/rip/node.h"

#include <optional>

// The smallest box that holds everything that the node paints inside `limits`, or nothing. It
// counts transparent paths and the whole of what a filter or a clip may leave out.
std::optional<rip_box> rip_node_extent(const rip_node& node, const rip_box& limits);

// The same for one leaf.
std::optional<rip_box> sur_leaf_extent(const sur_object& leaf, const rip_box& limits);
