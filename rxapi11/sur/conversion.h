// What colour conversions and filters do, asked of the render object that stands for them.
#pragma once

#include "rxapi11/rip/paint.h"
#include "rxapi11/sur/object.h"

// Three colour channels and the opacity, 0 to 1.
using sur_pixel = std::array<float, 4>;

// Whether the opacity may come out different from what it was.
bool sur_conversion_touches_alpha(const sur_object& conversion);
// Whether the opacity that comes out depends on the colour that goes in.
bool sur_conversion_needs_color(const sur_object& conversion);
// Whether nothing that comes out depends on the colour that goes in.
bool sur_conversion_drops_color(const sur_object& conversion);

// Whether only the opacity of the input matters, when `above` tells it of the result.
inline bool sur_needs_only_opacity(const sur_object& conversion, bool above) {
    return above ? !sur_conversion_needs_color(conversion) : sur_conversion_drops_color(conversion);
}

// One colour through a matrix or a colour map. Results of a matrix may lie outside of 0 to 1. A map
// that fails throws `sur_failure` with its error pending.
sur_pixel sur_convert(Core& core, const sur_object& conversion, const sur_pixel& pixel);
// What a matrix does with results outside of 0 to 1.
float sur_into_range(const sur_object& conversion, float value);
