// From the statistics of a photo to the two points that say what is wrong with it: how dark and how
// coloured its shadows are, and how bright and how coloured its highlights.
#pragma once

#include "lumafix/hue.h"
#include "lumafix/photo_statistics.h"

namespace lumafix {

struct ReferencePoint {
    int level = 0;
    Chroma chroma;
    int hue = noHue;
};

struct PhotoAnalysis {
    bool corrects = false; // false leaves colours and levels alone
    ReferencePoint dark;
    ReferencePoint bright;
    int hueSpan = noHue; // of the line from dark to bright
    int targetDark = 10;
    int targetBright = 0;
    int meanChroma = 0;
    int gain = 1024; // of saturation, in units of 1/1024
};

// The flags and the strength are those of a TonixParam.
PhotoAnalysis analysePhoto(const PhotoStatistics& statistics, uint16_t flags, int strength);

} // namespace lumafix
