// From an analysis to the numbers that correct a colour.
#pragma once

#include "lumafix/lumafix.h"
#include "lumafix/photo_analysis.h"

namespace lumafix {

// A correction that changes no colour, but for the saturation gain.
TonixResult neutral_correction(int gain);

// The line from the photo's dark point to its bright point is turned onto the grey axis and
// stretched to the length it should have, as far as the flags of a TonixParam ask for it.
TonixResult make_correction(const PhotoAnalysis& analysis, uint16_t flags);

} // namespace lumafix
