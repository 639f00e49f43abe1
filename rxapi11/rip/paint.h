// Paints: the colour and the opacity that land on the pixels of a shape.
//
// A paint is made once and never changed, and equal paints are one object: comparing two pointers
// compares two paints. Colours are those of the space in which pages are rendered, from 0 to 1;
// points are pixels of the device.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/general/counted.h"
#include "rxapi11/general/geometry.h"
#include "rxapi11/tile/image.h"

#include <array>

enum class rip_paint_kind : int32_t {
    flat = 0,
    blend = 1,      // changes evenly from one point to another
    tile = 2,       // repeats a picture, which gives colour and opacity together
    edge_blend = 3, // changes from the edge of the shape to its inside
};

using rip_rgb = std::array<float, 3>;

struct rip_paint final : Counted {
    rip_paint_kind colour_kind = rip_paint_kind::flat;
    rip_paint_kind opacity_kind = rip_paint_kind::flat;
    int32_t colour_space = 0; // number of the standard space that the colours belong to

    rip_rgb colour{};     // flat, or where a blend starts: at `colour_from` or at the edge
    rip_rgb end_colour{}; // where a blend ends
    rip_point colour_from{};
    rip_point colour_to{};

    float opacity = 1;
    float end_opacity = 1;
    rip_point opacity_from{};
    rip_point opacity_to{};

    Ref<tile_image> tile;
    rip_point tile_origin{};

    bool flat() const {
        return colour_kind == rip_paint_kind::flat && opacity_kind == rip_paint_kind::flat;
    }
    bool edge_blended() const {
        return colour_kind == rip_paint_kind::edge_blend ||
               opacity_kind == rip_paint_kind::edge_blend;
    }
    bool opaque() const { return opacity_kind == rip_paint_kind::flat && opacity == 1; }
    bool invisible() const { return opacity_kind == rip_paint_kind::flat && opacity == 0; }
};

// The paint that equals `paint`, which is only a description on the caller's stack.
Ref<const rip_paint> rip_intern_paint(Core& core, const rip_paint& paint);

// Forgets the paints that nobody uses any more, and the tiles they kept.
void rip_purge_paints(Core& core);
