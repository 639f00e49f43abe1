// Effects fonts: typefaces whose characters are drawn in several paints. A character is parts that
// lie over each other, and each part names the numbered graphics state that it is drawn with. The
// font brings defaults for these states.
//
// The file is words and numbers, with 2,048 units an em:
//
//     effects-font 1
//     state 1 color 50 70 50 opacity 1 style 3 width 0.5
//     char 65 1400
//     part 1 0 m 0 0 l 700 1400 c 900 1400 1400 200 1400 0 z
//
// A state may set `color` (Lab), `opacity`, `style`, `width`, `join`, `cap`, `miter`, `choice`,
// `antialias`, and `dash` with an offset, a count and the lengths. A character has a code and an
// advance. A part has a state and a choice: one other than 0 is drawn only while the current state
// has that choice number.
#pragma once

#include "rxapi11/fh/font.h"
#include "rxapi11/fh/strike.h"
#include "rxapi11/fh/user_typeface.h"

struct fh_default_dash {
    float offset = 0;
    std::vector<float> lengths;
};

// What a font sets of one graphics state.
struct fh_state_defaults {
    std::optional<std::array<float, 3>> colour; // Lab
    std::optional<float> opacity;
    std::optional<rip_draw_style> draw_style;
    std::optional<float> stroke_width;
    std::optional<rip_join> join;
    std::optional<rip_cap> cap;
    std::optional<float> miter_limit;
    std::optional<fh_default_dash> dash;
    std::optional<int32_t> choice;
    std::optional<bool> antialiased;
};

struct fh_effects_part {
    int32_t state = 0;
    int32_t choice = 0;
    Ref<const rip_path> outline;
};

class fh_effects_typeface final : public fh_typeface {
public:
    fh_effects_typeface() : fh_typeface(2048, rip_draw_style::nonzero_winding) {
        effects_typeface = this;
    }

    bool has(fh_code code) const override { return whole.has(code); }
    std::optional<fh_shape> shape(fh_code code, bool vertical) const override {
        return whole.shape(code, vertical);
    }
    std::optional<platform::GlyphMetrics> measure(fh_code code) const override {
        return whole.measure(code);
    }
    int32_t next_code(int32_t code) const override { return whole.next_code(code); }
    fh_font_information information() const override { return whole.information(); }

    // Each character as one outline, to measure it or to make a path of it.
    fh_user_typeface whole{rip_draw_style::nonzero_winding};
    std::map<fh_code, std::vector<fh_effects_part>> parts;
    std::vector<fh_state_defaults> defaults; // by the state's number
};

bool fh_is_effects_font_file(std::string_view contents);
// Nothing when the file is damaged.
Ref<fh_effects_typeface> fh_read_effects_font(std::string_view contents);

// Empty unless the first typeface is an effects font that has some.
std::span<const fh_state_defaults> fh_font_load_defaults(const fh_font& font);
inline bool fh_char_is_effects_font(const fh_char& character) {
    return character.typeface->effects_typeface != nullptr;
}
// Of such a character, in pixels, with its origin at the point.
std::vector<fh_effects_part> fh_char_parts(const fh_char& character, double x, double y);
