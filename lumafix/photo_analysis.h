// From the statistics of a photo to the two points that say what is wrong with it: how dark and how
// coloured its shadows are, and how bright and how coloured its highlights.
#pragma once

#include "lumafix/hue.h"
#include "lumafix/photo_statistics.h"

namespace lumafix {

struct ReferencePoint {
    int level = 0;
    Chroma chroma;
    int hue = no_hue;
};

struct PhotoAnalysis {
    bool corrects = false; // false leaves colours and levels alone
    ReferencePoint dark;
    ReferencePoint bright;
    int hueSpan = no_hue; // of the line from dark to bright
    int target_dark = 10;
    int target_bright = 0;
    int mean_chroma = 0;
    int gain = 1024; // of saturation, in units of 1/1024
};

// The flags and the strength are those of a TonixParam.
PhotoAnalysis analyse_photo(const PhotoStatistics& statistics, uint16_t flags, int strength);

} // namespace lumafix
