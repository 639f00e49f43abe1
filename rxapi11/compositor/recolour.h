// Objects that change the colours of what was painted: colour matrices and colour maps.
#pragma once

#include "rxapi11/lr/active.h"

void swdil_matrix_prepare(lr_object& object);
bool swdil_cmap_span(lr_object& object);
