// Decides whether a photo has a colour cast worth removing, or whether its colours are its own.
#pragma once

namespace lumafix {

enum class CastOutcome {
    leave_alone, // neither the colours nor the levels are corrected
    levels_only, // the range from dark to bright is corrected, the colours are not
    remove_cast,
};

// The figures the rules look at. Lengths and distances of chroma are whole numbers in eight-bit
// units, hues are angles with -100 for none, spreads are mean squared deviations in degrees.
struct CastFigures {
    int colourfulness; // mean chroma length of the photo
    int dark;          // chroma length of the dark reference point
    int bright;        // chroma length of the bright reference point
    int distance;      // from the dark chroma to the bright one
    int dark_hue;
    int bright_hue;
    int hue_gap;          // angle between the two, 0 to 180
    int hue_spread;       // of the hues of single pixels
    int level_hue_spread; // of the average hues of the luminances
    int dark_share;       // dark / bright in units of 1/1024, 0 without a bright chroma
    double neutral_level; // luminance at which the line from dark to bright is nearest to grey
};

CastOutcome judge_cast(const CastFigures& figures);

} // namespace lumafix
