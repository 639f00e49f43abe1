// What the items of a view do with their nodes, beyond what every owner of a node can.
#pragma once

#include <span>

#include "albumist/foundation/geometry.h"
#include "albumist/screen/bridge/node.h"

// The two transform levels of whatever is drawn in page units.
constexpr int AV_drag_level = 0;
constexpr int AV_view_level = 1;
constexpr int AV_level_count = 2;

constexpr vwd_matrix AV_ToRenderer(const UT_Matrix& m) {
    return {m.a, m.b, m.c, m.d, m.tx, m.ty};
}
bool AV_SameMatrix(const UT_Matrix& a, const UT_Matrix& b); // To within 0.00001.

void VWDX_SetTransform(const VWDX_Node& node, int level, const UT_Matrix& matrix);

// A line of a width in pixels, whatever its two transforms are; as yet without a path.
VWDX_Node AV_MakeLine(const VWDX_Display& display, platform::Colour colour, double width,
                      std::span<const double> dashes = {}, double dash_offset = 0);
void AV_SetPath(const VWDX_Node& line, std::span<const UT_Point> corners, vwd_contour_end end);

VWDX_Node AV_MakeFill(const VWDX_Display& display);

// Makes these the children of a group, the first in front, taking them from wherever they are.
// Those that are in their places already are not touched, and so are not drawn again.
void SetLayerNodes(const VWDX_Node& group, std::span<vwd_node* const> nodes);
