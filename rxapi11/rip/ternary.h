// Raster operations of three operands: any Boolean function of a source, a pattern and a
// destination, applied to each bit of their colours.
//
// An operation has the number that comes out when the source is 0xCC, the pattern 0xF0 and the
// destination 0xAA. It also has a name that tells how to calculate it: in "DPSona" the pattern and
// the source are combined by "or" and negated, and then by "and" with the destination. Fifteen
// operations have words as second names, such as "SRCCOPY".
#pragma once

#include "rxapi11/rip/draw.h"

// 0 to 255, or -1 when no operation has the name.
int32_t rip_ternary_code(std::string_view name);
// The number inside a code that clients use, whose bits 16 to 23 it takes up.
inline uint8_t rip_ternary_in_code(int32_t code) {
    return uint8_t(uint32_t(code) >> 16);
}

// The three composed into a new node, or none with an error pending. Only the operands that matter
// are drawn. What does not depend on the destination lies on top of it; the destination itself,
// 0xAA, lies on black.
rip_node_ref rip_composite_ternary(Core& core, uint8_t operation, const rip_material& source,
                                   const rip_material& pattern, const rip_material& destination,
                                   int32_t colour_space);
