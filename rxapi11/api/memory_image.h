// The device "memory_image": pages become pictures in the client's memory.
#pragma once

#include "rxapi11/general/core.h"

bool register_memory_image_device(Core& core);
