// Puts two surfaces together on a third one.
#pragma once

#include "albumist/screen/soft/pixel_blend.h"
#include "albumist/screen/vwd_int.h"

// A surface that was made by blending two others, and is repaired where they change. The surface
// itself stays the same object for as long as any of its pixels stays, because others point at it.
struct vwd_blend {
    vwd_surface_ref surface;
    size_t fresh_words = 0; // What a command surface took when it was last made anew.
};

// Shows a on b within `area`. Only the part in `changed`, which lies in the area, is computed; the
// rest is there from before. What kind of surface results depends on the operands and the operator.
void vwd_composite_surfaces(vwd_context& context, vwd_composite_op op, vwd_surface& a,
                            vwd_surface& b, const vwd_area& area, const vwd_area& changed,
                            vwd_blend& result);
