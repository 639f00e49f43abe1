// The Ripple effect replaces each edge of the outline by a chain of ripples: copies of a short
// profile, laid one after the other along the edge and bent with it.
#pragma once

#include <optional>

#include "albumist/LustraEffects/Lfx/module.h"

struct LFX_Element;

struct LFX_RipplePlacement {
    double freq = 10; // The length of a ripple, in percent of the outline's height.
    double amp = 50;  // At 50 the profile keeps its proportions.
    int fit = 0;      // Only kept.
    int alternate = 0;
    int reverse = 0;
    int invert = 0;

    LFX_Element Element();
};

// The profile is the first edge of a shape; one ripple is its stretch from x = 0 to x = 1.
struct LFX_RippleShape {
    int type = 0;  // Any other asks for the file's profile.
    int stock = 0; // See stock_shapes.h.
    std::string file_name = "No file selected.";

    // An effect file only names the other file. Its profile counts once it is given here.
    std::optional<LFX_EdgeShape> file_profile;

    LFX_EdgeShape Profile() const;
    LFX_Element Element();
};

// How ripples differ from each other, in percent.
struct LFX_Modulation {
    double freq = 0;  // In length,
    double amp = 0;   // in height,
    double noise = 0; // and in the places of their vertices.
    uint32_t seed = 0;
    double bias = 0; // Those that face the direction, or away, are higher.
    double dirn = 0; // In hundredths of a radian.

    LFX_Element Element();
};

class LFX_RippleParams : public LFX_CopyableParams<LFX_RippleParams> {
public:
    bool Read(LFX_XmlReader& reader, std::string_view folder) override;
    void Write(LFX_XmlWriter& writer, int index) const override;

    LFX_RipplePlacement placement;
    LFX_RippleShape shape;
    LFX_Modulation modulation;
};
