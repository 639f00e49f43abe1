// The groups and leaves that views are built of. Each function throws a VWDX_Exception when the
// renderer fails, and leaves nothing half made behind. A new node belongs to the caller.
#pragma once

#include <array>
#include <initializer_list>
#include <span>
#include <vector>

#include "albumist/screen/bridge/checked.h"
#include "platform/draw/colour.h"

// With `take_children` a failure destroys them.
vwd_node* VWDX_CreateGroup(vwd_context* context, int kind, bool take_children = false,
                           std::initializer_list<vwd_node*> children = {});
// Groups of two slots over all nodes, the first in front, as shallow as can be. Null for no node,
// the node itself for one.
vwd_node* VWDX_BuildGroupTree(vwd_context* context, std::span<vwd_node* const> nodes);

// The visible nodes whose clip holds the point, the frontmost first.
std::vector<vwd_node*> VWDX_HitTest(vwd_context* context, vwd_node* root, double x, double y);
void VWDX_Resize(vwd_context* context, std::span<const vwd_rect> rects);

// One transparent pixel, until there is a picture to show.
vwd_node* VWDX_CreateBlankImageNode(vwd_context* context);

// All of the following leaves have two transform levels.
using VWDX_Quad = std::array<vwd_point, 4>;

struct VWDX_AlphaGradient {
    int alpha1 = 255;
    vwd_point from;
    int alpha2 = 0;
    vwd_point to;
};

vwd_node* VWDX_CreateQuadNode(vwd_context* context, const VWDX_Quad& corners,
                              platform::Colour colour);
vwd_node* VWDX_CreateUnitQuadNode(vwd_context* context); // Black.
void VWDX_SetQuad(vwd_context* context, vwd_node* leaf, const VWDX_Quad& corners);

vwd_node* VWDX_CreateQuadNodeWithAlphaGradient(vwd_context* context, const VWDX_Quad& corners,
                                               const VWDX_AlphaGradient& gradient,
                                               platform::Colour colour);
void VWDX_SetQuadWithAlphaGradient(vwd_context* context, vwd_node* leaf, const VWDX_Quad& corners,
                                   const VWDX_AlphaGradient& gradient);

// Lines keep their width whatever the two transforms do.
vwd_node* VWDX_CreateQuadOutlineNode(vwd_context* context, const VWDX_Quad& corners, double width,
                                     platform::Colour colour);
void VWDX_SetQuadOutline(vwd_context* context, vwd_node* leaf, const VWDX_Quad& corners);
// Black and one pixel wide, from (0, 0) to (1, 1).
vwd_node* VWDX_CreateLineNode(vwd_context* context);
