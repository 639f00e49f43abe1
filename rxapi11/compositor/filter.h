// Filters: each pixel becomes a function of the captured pixels around it.
//
// A convolution sums the pixels under its kernel, a gradient adds up how strongly each of several
// kernels answers, and an unsharp mask mixes a convolution with the captured picture by how much
// they differ.
#pragma once

#include "rxapi11/lr/active.h"

void swdil_gradient_prepare(lr_object& object);
void swdil_convolve_prepare(lr_object& object);
void swdil_threshold_prepare(lr_object& object);
