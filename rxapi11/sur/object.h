// Render objects: a page as a flat list of things to paint, in order.
//
// The render-list builder makes one for each shape, text, picture, layer, clip and filter of the
// page; the scanline renderer activates them row by row and the compositor paints them. The
// structure is a program over a stack of layers: a layer is pushed, cleared where its first object
// does not cover it, painted, and composited onto the layer below. Filters read a capture: the rows
// of a layer that were kept while it was painted some rows ahead.
#pragma once

#include "rxapi11/csc/map.h"
#include "rxapi11/general/path.h"
#include "rxapi11/general/stroke.h"

#include <array>
#include <cstdint>

struct rip_paint;
struct rip_text;
class rot_transformer;

// Codes 0 to 26 are the compositing operators; the first eleven are over, in, out, atop, xor,
// plusc, plusw, rover, rin, rout, ratop, the rest the sixteen raster operations of two operands.
enum sur_operation : int32_t {
    sur_over = 0,
    sur_in = 1,
    sur_out = 2,
    sur_atop = 3,
    sur_xor = 4,
    sur_plusc = 5,
    sur_plusw = 6,
    sur_rover = 7,
    sur_rin = 8,
    sur_rout = 9,
    sur_ratop = 10,
    sur_r2_black = 11,
    sur_r2_white = 26,
    sur_copy = 27,       // the first object of a layer replaces what the layer held
    sur_layer_push = 28, // a new layer over the object's box
    sur_clip = 29,
    sur_clip_push = 30,
    sur_clip_pop = 31,
    sur_capture_begin = 32,
    sur_capture_end = 33,
    sur_colour_matrix = 34, // 34 to 38 change the current layer inside the object's box
    sur_colour_map = 35,
    sur_gradient = 36,
    sur_convolution = 37,
    sur_unsharp_mask = 38,
    sur_clear = 39,
};

// The operator that gives the same result with its operands exchanged.
inline constexpr int32_t sur_reversed(int32_t operation) {
    constexpr std::array<int8_t, sur_copy + 1> reversed =
        std::to_array<int8_t>({7,  8,  9,  10, 4,  5,  6,  0,  1,  2,  3,  11, 12, 15,
                               16, 13, 14, 17, 18, 19, 20, 23, 24, 21, 22, 25, 26, 27});
    return operation >= 0 && operation <= sur_copy ? reversed[size_t(operation)] : operation;
}

enum class sur_leaf : int32_t {
    page_fill = 0,
    path = 1,
    text = 2,
    image = 3,
    edge_blend_path = 4,
    rectangle = 5,
    layer_composite = 6, // paints the top layer onto the one below and ends it; its operation is
                         // the reversed operator
};

// Four output channels, each the weighted sum of the four input channels and an offset.
using sur_matrix = std::array<float, 20>;

// What a filter does with the captured rows around a pixel.
struct sur_filter {
    pool_vector<double> coefficients; // row by row; for gradients one kernel after the other
    int32_t kernels = 1;
    int32_t rows = 1;
    int32_t columns = 1;
    uint8_t channels = 15; // 8, 4, 2 the colour channels, 1 the opacity
    bool premultiplied = false;
    std::array<uint8_t, 3> bias{}; // stands in for what the kernel's sum lacks to 1
    sur_matrix threshold{};        // unsharp mask: how a difference becomes its weight
};

struct sur_object : PoolObject {
    int32_t operation = sur_copy;
    sur_leaf leaf = sur_leaf::page_fill; // for operations up to sur_copy

    // Properties of what is painted.
    bool opaque = false; // opacity is 255 wherever it paints
    bool antialiased = false;
    bool opacity_only = false;   // nothing above reads its colour
    bool colour_ignored = false; // its own colour never shows, though the layer's may
    bool clears_outside = false; // what it does not cover inside its box becomes transparent
    bool clipped = false;        // painted through the clips that are pushed
    bool inverted_clip = false;  // for clips: keeps the outside

    // Where it paints, in pixels; ends are exclusive.
    int32_t sequence = 0; // place in paint order
    int32_t first_row = 0;
    int32_t end_row = 0;
    int32_t first_column = 0;
    int32_t end_column = 0;
    int32_t lead_rows = 0; // rows by which it is painted ahead, for a filter above it
    int32_t width() const { return end_column - first_column; }

    int32_t number = 0;                    // of a clip or a capture
    int32_t capture_rows = 0;              // capture begin: rows that the filter's kernel spans
    uint8_t capture_users = 0;             // 1 a premultiplied filter reads it, 2 a straight one
    std::array<uint8_t, 4> channel_zero{}; // plusc and plusw: the bytes that stand for zero

    // What is painted; which of them are set depends on the leaf.
    const rip_paint* paint = nullptr;
    const rip_stroke_style* stroke = nullptr;
    const rip_path* path = nullptr;
    const rip_text* text = nullptr;
    rot_transformer* image = nullptr;
    rip_box rectangle{};

    // How colours change, for operations 34 to 38.
    const sur_matrix* matrix = nullptr;
    bool matrix_wraps = false; // results wrap into their range instead of being limited
    csc_map* map = nullptr;
    bool map_keeps_opacity = false; // the map's opacity is multiplied by the one that was there
    bool converts_data = false;     // what goes in is no colour yet, and its opacity hides nothing
    const sur_filter* filter = nullptr;
};

// Whether a conversion may make something visible of pixels without opacity. It has to find them
// black then, whatever colour they hide.
inline bool sur_reveals(const sur_object& conversion) {
    if (conversion.converts_data)
        return false;
    if (conversion.operation == sur_colour_matrix) {
        const sur_matrix& matrix = *conversion.matrix;
        return matrix[15] != 0 || matrix[16] != 0 || matrix[17] != 0 || matrix[19] != 0;
    }
    return conversion.operation == sur_colour_map && !conversion.map_keeps_opacity &&
           csc_used_outputs_mask(*conversion.map) & 8;
}
