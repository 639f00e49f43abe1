// The colours of artwork, which are Lab, and the difference by which an artwork is recoloured: all
// its colours move by the same amounts of hue, saturation and value.
#pragma once

#include "ici/ici.h"

struct O_LabColour {
    static O_LabColour FromScript(const ici::Value& array); // Three floats.
    ici::Value ToScript() const;

    double L = 0;
    double a = 0;
    double b = 0;
};

struct O_LaboColour : O_LabColour {
    // Kits list colours as four floats each, with the opacity in percent.
    static O_LaboColour FromKit(const ici::Value& array, size_t number = 0);
    static size_t CountInKit(const ici::Value& array) { return array.size() / 4; }

    double opacity = 1;
};

// The hue is in degrees, and −1 for a grey.
struct O_HSVColour {
    static O_HSVColour FromLab(const O_LabColour& colour);
    O_LabColour ToLab() const;

    O_HSVColour operator+(const O_HSVColour& o) const { return {h + o.h, s + o.s, v + o.v}; }
    O_HSVColour operator-(const O_HSVColour& o) const { return {h - o.h, s - o.s, v - o.v}; }

    double h = 0;
    double s = 0;
    double v = 0;
};

class O_ColourDiff {
public:
    O_ColourDiff() = default;
    O_ColourDiff(const O_LabColour& from, const O_LabColour& to) { Set(from, to); }

    void Set(const O_LabColour& from, const O_LabColour& to);
    bool IsZero() const;
    // Greys, blacks and whites stay as they are.
    O_LabColour Apply(const O_LabColour& colour) const;
    O_LaboColour Apply(const O_LaboColour& colour) const;

private:
    O_HSVColour difference_;
};
