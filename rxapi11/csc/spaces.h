// How the standard colour spaces relate to XYZ.
#pragma once

#include "rxapi11/csc/step.h"

struct csc_space_steps {
    bool built = false;
    csc_step_list from_xyz;
    csc_step_list to_xyz;
};

// The steps of a space, made on first use; none with an error for a space that only has a name.
const csc_space_steps* csc_build_standard_space(Core& core, int space);
// The steps from one standard space to another; false with the same error.
bool csc_steps_between(Core& core, int from, int to, csc_step_list& steps);

// Forgets the cached maps and steps. Maps that were handed out stay.
void csc_clear_standard_maps(Core& core);
