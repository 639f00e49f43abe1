// Decides whether a photo has a colour cast worth removing, or whether its colours are its own.
#pragma once

namespace lumafix {

enum class CastOutcome {
    leaveAlone, // neither the colours nor the levels are corrected
    levelsOnly, // the range from dark to bright is corrected, the colours are not
    removeCast,
};

// The figures the rules look at. Lengths and distances of chroma are whole numbers in eight-bit
// units, hues are angles with -100 for none, spreads are mean squared deviations in degrees.
struct CastFigures {
    int colourfulness; // mean chroma length of the photo
    int dark;          // chroma length of the dark reference point
    int bright;        // chroma length of the bright reference point
    int distance;      // from the dark chroma to the bright one
    int darkHue;
    int brightHue;
    int hueGap;          // angle between the two, 0 to 180
    int hueSpread;       // of the hues of single pixels
    int levelHueSpread;  // of the average hues of the luminances
    int darkShare;       // dark / bright in units of 1/1024, 0 without a bright chroma
    double neutralLevel; // luminance at which the line from dark to bright is nearest to grey
};

CastOutcome judgeCast(const CastFigures& figures);

} // namespace lumafix
