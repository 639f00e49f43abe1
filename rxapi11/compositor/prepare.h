// Chooses the functions that draw an object, once when it becomes active.
#pragma once

#include "rxapi11/compositor/canvas.h"

bool swdil_prepare_object(swdil_canvas& canvas, lr_object& object);
