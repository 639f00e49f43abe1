// Pictures of a page: their transformers are made with the render list and planned before each
// pass of the renderer.
#pragma once

#include "rxapi11/sur/list.h"
#include "rxapi11/sur/tree.h"

// Gives a picture its transformer, unless it has one. Throws `sur_failure` with an error pending.
void sur_place_image(Core& core, sur_tree& tree, sur_node& picture);

// Tells all pictures where they will be drawn, and shares the memory among them; for a device that
// wants it they begin to be decoded. False with an error pending.
bool sur_prepare_images(Core& core, const sur_render_list& list, const pri_device& device);
