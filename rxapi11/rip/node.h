// Render nodes: a page as a tree of things to paint.
//
// Leaves paint one shape, text or picture; conversions and filters change the colours of their
// input; composites paint one tree onto another with an operator. A node never changes after it was
// made, so trees share their parts freely: using a drawing twice costs nothing. The render-list
// builder (rxapi11/sur) copies a page before it rearranges it.
#pragma once

#include "rxapi11/ira/image_style.h"
#include "rxapi11/ira/source.h"
#include "rxapi11/rip/paint.h"
#include "rxapi11/rip/text.h"
#include "rxapi11/sur/object.h"

// A picture with its place on the page.
struct rip_image final : Counted {
    Ref<img_source> source;
    rip_matrix matrix; // of the page when it was drawn: millimetres to pixels
    rip_image_style style;
};

struct rip_colour_matrix final : Counted {
    sur_matrix values{};
    bool wraps = false; // results wrap into 0 to 1 instead of being limited
    int32_t colour_space = 0;
};

struct rip_filter final : Counted {
    sur_filter kernel;
};

enum class rip_node_kind : uint8_t { leaf, conversion, composite };

struct rip_node final : Counted {
    rip_node() = default;
    rip_node(const rip_node&) = delete;
    ~rip_node();

    rip_node_kind kind = rip_node_kind::leaf;
    bool opaque = false;         // leaves whose opacity is 1 everywhere
    bool unbounded = false;      // a conversion that paints where its input is empty
    bool plain_coverage = false; // leaves that paint each pixel once at most
    bool antialiased = false;
    bool not_colour_data = false; // needs a colour map before it can be composed or rendered

    // Composites: an operator. Conversions: sur_colour_matrix to sur_unsharp_mask.
    sur_operation operation = sur_over;
    sur_leaf leaf = sur_leaf::page_fill;

    Ref<const rip_paint> paint;
    Ref<const rip_stroke_style> stroke;
    Ref<const rip_path> path;
    Ref<const rip_text> text;
    Ref<const rip_image> image;
    rip_box box{}; // of rectangles and pictures, in pixels

    // A conversion's input is its source. Composites paint the destination first.
    Ref<const rip_node> source;
    Ref<const rip_node> destination;
    std::array<uint8_t, 4> channel_zero{}; // plusc and plusw: the bytes that stand for zero

    Ref<const rip_colour_matrix> matrix;
    Ref<csc_map> map;
    bool map_keeps_opacity = false; // the map's opacity is multiplied by the input's
    Ref<const rip_filter> filter;

private:
    rip_node* next_released = nullptr;
};

using rip_node_ref = Ref<const rip_node>;

// Leaves.
rip_node_ref rip_node_new_page_fill(Ref<const rip_paint> paint, bool antialiased);
rip_node_ref rip_node_new_rect(const rip_box& box, Ref<const rip_paint> paint, bool antialiased);
rip_node_ref rip_node_new_path(Ref<const rip_path> path, Ref<const rip_paint> paint,
                               Ref<const rip_stroke_style> stroke, bool antialiased);
rip_node_ref rip_node_new_edge_blend_path(Ref<const rip_path> path, Ref<const rip_paint> paint,
                                          bool antialiased);
rip_node_ref rip_node_new_image(Ref<const rip_image> image, const rip_box& box, bool opaque,
                                bool antialiased);

// Conversions and composites, as they are: `rip_composite` and the functions beside it in
// compose.h check their inputs and convert colours.
rip_node_ref rip_node_new_cmap(Core& core, rip_node_ref input, Ref<csc_map> map,
                               bool keeps_opacity);
rip_node_ref rip_node_new_matrix_cmap(rip_node_ref input, const sur_matrix& values, bool wraps,
                                      int32_t colour_space);
rip_node_ref rip_node_new_filter(rip_node_ref input, sur_operation operation,
                                 Ref<const rip_filter> filter);
rip_node_ref rip_node_new_composite(rip_node_ref source, sur_operation operation,
                                    rip_node_ref destination,
                                    std::array<uint8_t, 4> channel_zero = {});

// "over" to "r2_white"; "unknown" for any other code.
std::string_view rip_op_name(int32_t operation);
// The operator's code, or -1.
int32_t rip_op_code(std::string_view name);
