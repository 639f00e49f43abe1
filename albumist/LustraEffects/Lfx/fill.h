// The Fill effect paints the outline as one path, filled or stroked. A filled one may blend its
// colour and its opacity from the edge inwards.
#pragma once

#include "albumist/LustraEffects/Lfx/module.h"

struct LFX_Element;

struct LFX_FillStyle {
    enum Style { odd_even, nonzero_winding, winding_counting, stroked, style_count };
    int style = stroked;
    double stroke_width = 20; // 100 is three quarters of the outline's length, 20 a fiftieth.

    LFX_Element Element();
};

struct LFX_Colour {
    enum Space { xyz, lab, rgb, undefined, space_count };
    std::array<double, 3> components = {}; // From 0 to 255.
    int space = rgb;
};

struct LFX_ColourPair {
    int style = 0; // Any other blends from the first colour to the second.
    LFX_Colour first;
    LFX_Colour second;

    LFX_Element Element();
};

struct LFX_Opacity {
    int style = 0;      // Any other blends.
    double first = 100; // Percent.
    double second = 0;

    LFX_Element Element();
};

class LFX_FillParams : public LFX_CopyableParams<LFX_FillParams> {
public:
    bool Read(LFX_XmlReader& reader, std::string_view folder) override;
    void Write(LFX_XmlWriter& writer, int index) const override;

    LFX_FillStyle fill_style;
    LFX_ColourPair colour;
    LFX_Opacity opacity;
};
