// Characters at their size and angle, ready to be placed on a page.
//
// A font under a matrix is an `fh_size`. It makes each character once; later texts in the same size
// get the same objects, with the pixels that were made for them.
#pragma once

#include "rxapi11/fh/font.h"
#include "rxapi11/fh/strike.h"

// Texts hold their characters as plain counted objects.
inline const fh_char& fh_char_of(const Counted& glyph) {
    return static_cast<const fh_char&>(glyph);
}

class fh_size {
public:
    // `matrix` takes an em to pixels. Vertical characters are set below each other.
    fh_size(Core& core, const fh_font& font, const rip_linear& matrix, bool vertical);
    fh_size(const fh_size&) = delete;

    // The character from the first typeface that has it, or what the font shows for characters that
    // it lacks. Nullptr with an error pending when it has nothing of the kind either, or when the
    // character is damaged. The answer lives as long as this object; who needs it longer takes a
    // reference.
    const fh_char* get(fh_code code) {
        const fh_char* known = fh_strike::is_first(code)
                                   ? strikes[0]->first[size_t(code.value)].character.get()
                                   : nullptr;
        return known ? known : get_slowly(code);
    }

private:
    const fh_char* get_slowly(fh_code code);
    fh_strike& strike(size_t link);
    // Nullptr when no typeface has the character, nothing at all when it is damaged.
    std::optional<const fh_char*> find(fh_code code);

    Core& core;
    Ref<const fh_font> font;
    const rip_linear matrix;
    const bool vertical;
    // One a typeface. The first one is there, the others are found when they are needed.
    std::vector<Ref<fh_strike>> strikes;
};

// One character from fh_size::get.
Ref<const fh_char> fh_get_char(Core& core, const fh_font& font, fh_code code,
                               const rip_linear& matrix, bool vertical);

// What `left` moves on by when `right` follows it; nothing for characters of different fonts or
// sizes and for vertical ones.
rip_point fh_char_kerning(const fh_char& left, const fh_char& right);
