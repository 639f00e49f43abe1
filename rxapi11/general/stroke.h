// How an outline becomes covered area: filled by a rule, or drawn with a pen.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/general/geometry.h"

struct Core;

enum class rip_draw_style : int32_t {
    odd_even = 0,
    nonzero_winding = 1,
    winding_counting = 2, // each depth of winding is painted once more
    stroked = 3,
    count
};
enum class rip_join : int32_t { round = 0, miter = 1, bevel = 2, count };
enum class rip_cap : int32_t { round = 0, butt = 1, projected = 2, count };

struct rip_stroke_style final : Counted {
    rip_draw_style draw_style = rip_draw_style::nonzero_winding;
    float width = 0.2f;
    float miter_limit = 10;
    rip_join join = rip_join::miter;
    rip_cap cap = rip_cap::butt;
    float dash_offset = 0;
    pool_vector<float> dashes; // alternately drawn and left out; empty for a solid line
    rip_linear matrix;         // the pen's space to device space
};

// The style that equals `style`, which is only a description on the caller's stack. Styles that
// fill are equal when they fill by the same rule.
Ref<const rip_stroke_style> rip_intern_stroke_style(Core& core, const rip_stroke_style& style);
