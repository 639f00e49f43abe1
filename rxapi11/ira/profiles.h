// The colour profiles inside pictures.
//
// Pictures without a profile hold the colours of usual screens, sRGB, and pages show them as they
// are. A profile takes the colours of its picture there. Little CMS does the work, since cameras
// and phones write profiles of every version and kind.
#pragma once

#include "rxapi11/ira/picture.h"

#include <span>

class img_profile : public Counted {
public:
    // Pixels as the picture's decoder answers them become red, green, blue and the opacity.
    virtual void convert(std::span<uint32_t> pixels) const = 0;
};

// None when the picture has no profile, one that only says sRGB, or one that cannot be used for it;
// that is no reason to refuse the picture. Photos of one camera all have the same profile, so the
// last ones are remembered.
Ref<const img_profile> img_use_profile(Core& core, const img_picture& picture);
