// The page of a device that writes files: as large as the image area, at the resolution asked for.
#pragma once

#include "rxapi11/pri/device.h"

struct Core;

// Sets size, resolutions and matrix from the image area and the parameters "resolution_x" and
// "resolution_y" (72 dots an inch when unset). False with an error pending without an area.
bool pri_set_file_page(Core& core, pri_device& device);
