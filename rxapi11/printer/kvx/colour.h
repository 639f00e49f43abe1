// The first stage: a row of RGB becomes a row of inks. The main table corrects the colours for the
// paper, the second one shares them out among the inks, and between the two a person's wishes
// count.
#pragma once

#include "rxapi11/printer/kvx/files.h"
#include "rxapi11/printer/kvx/tables.h"

struct kvx_adjustments {
    bool bright = false;
    bool other_main_table = false;
    int gamma = 0;                  // 1, 0, 3 and 4 stand for 1.0, 1.4, 1.8 and 2.2
    int brightness = 0;             // -50 to 50, as the next
    std::array<int, 4> curves = {}; // for the three colours, and for what they have in common
};

// Inks have the places of their letters.
inline constexpr std::string_view kvx_ink_letters = "CMYKcmyk";

struct kvx_inks {
    explicit kvx_inks(const kvx_mode& mode);
    size_t first;
    size_t count;
    // Bytes of a pixel in a row of inks, 4 or 8. Each ink has the place of its letter.
    size_t places;
};

class kvx_colour_stage {
public:
    kvx_colour_stage(const kvx_files& files, const kvx_mode& mode,
                     const kvx_adjustments& adjustments);

    // `pixels` is worked in. Only the places of the mode's inks count.
    void convert(std::span<uint8_t> pixels, uint8_t* ink_row) const;

private:
    void make_curves(const kvx_adjustments& adjustments);
    void apply_curves(std::span<uint8_t> pixels) const;

    kvx_inks inks;
    kvx_colour_table main_table;
    kvx_colour_table ink_table;
    std::optional<kvx_curve> gamma;
    std::optional<kvx_curve> amounts; // of colour for each value; only with the curves
    std::array<kvx_curve, 4> curves = {};
};
