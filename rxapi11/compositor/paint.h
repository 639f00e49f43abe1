// The first steps of a span: what an object paints is written into the canvas's work rows.
//
// A colour function writes three rows and calls the object's opacity function, which writes the
// fourth and calls the attribute function, which multiplies it by the coverage or a mask and calls
// the kernel. Opaque objects need only their colour, and objects whose colour nobody sees begin
// with their opacity.
#pragma once

#include "rxapi11/lr/active.h"

bool swdil_colour_flat(lr_object& object);
bool swdil_colour_ramp(lr_object& object);
bool swdil_colour_tile(lr_object& object);
bool swdil_colour_image(lr_object& object);

bool swdil_opacity_flat(lr_object& object);
bool swdil_opacity_ramp(lr_object& object);
bool swdil_opacity_tile(lr_object& object);
bool swdil_opacity_image(lr_object& object);

bool swdil_att_none(lr_object& object);
bool swdil_att_constant(lr_object& object);
bool swdil_att_bitmask(lr_object& object); // a mask's first pixel is the highest bit of a byte
bool swdil_att_bytemask(lr_object& object);

// Flat colours that replace what is there go straight to the planes.
bool swdil_copy_flat(lr_object& object);
bool swdil_copy_flat_scaled(lr_object& object); // opacity times coverage
bool swdil_copy_opaque_flat(lr_object& object);

// Flat colours through a mask of bytes, composited with `over`.
bool swdil_over_letters(lr_object& object);

// Layers and empty stretches.
bool swdil_layer_begin(lr_object& object);
bool swdil_layer_end(lr_object& object); // in place of a colour or opacity function
bool swdil_clear_span(lr_object& object);
bool swdil_clear_opacity_span(lr_object& object);
