// Text layout: characters in, places on the device out.
//
// Text runs to the right, or down in vertical lines. A line feed goes back to where the text began
// and one em on. A tab goes to the next of the tab stops, which are numbers with letters: "20L +30C
// 100R" begins the text after the first tab 20 units from the start of the line, centres what
// follows the second 30 units further on, and lets the third end at 100. "T" is the same as "L" and
// "B" as "R"; further tabs use the last stop again.
#pragma once

#include "rxapi11/fh/font.h"
#include "rxapi11/rip/text.h"

#include <span>
#include <vector>

struct rip_text_options {
    std::span<const float> widths = {}; // of the first characters, in place of those of the font
    std::optional<std::string_view> tabs = {};
    bool kerning = false; // between characters without a given width
};

// The state that a text is set under.
struct rip_text_setting {
    const fh_font& font;
    rip_linear font_matrix;
    bool vertical = false;
    rip_matrix matrix; // the page to the device
};

// Moves `point`, which is on the device, to the end of the text. Nothing with an error pending.
Ref<const rip_text> rip_text_layout(Core& core, std::span<const fh_code> codes,
                                    const rip_text_options& options,
                                    const rip_text_setting& setting, rip_double_point& point);

// The characters of a text; two units that belong together are one.
std::vector<fh_code> rip_text_codes(std::u16string_view text);
