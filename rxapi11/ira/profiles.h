// The colour profiles inside pictures.
#pragma once

#include "rxapi11/csc/map.h"

#include <cstdint>
#include <span>

struct Core;

struct img_profile {
    Ref<csc_map> map;  // from the picture's colours; none when the profile cannot be used
    bool usual = true; // the profile says what is assumed for pictures without one
};

// Photos of one camera all have the same profile, so the last ones are remembered.
img_profile img_use_profile(Core& core, std::span<const uint8_t> profile);
