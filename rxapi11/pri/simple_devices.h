// Two devices of the class "file": "null" renders pages and drops them, "ppm" writes each page as a
// portable pixmap.
#pragma once

#include "rxapi11/general/core.h"

bool register_null_device(Core& core);
bool register_ppm_device(Core& core);
