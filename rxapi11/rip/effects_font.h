// Where effects fonts (see rxapi11/fh/effects_typeface.h) meet the graphics states.
#pragma once

#include "rxapi11/fh/effects_typeface.h"
#include "rxapi11/rip/node.h"

// The character's parts, each drawn with its numbered state, or with the current one while there is
// no such state. Nothing with an error pending.
rip_node_ref fh_char_make_node(Core& core, const fh_char& character, double x, double y);

// Applies each record to the state of its number, which is made when it is not there.
void rip_gc_apply_defaults(Core& core, std::span<const fh_state_defaults> defaults);
