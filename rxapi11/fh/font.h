// Fonts: chains of typefaces. The first typeface that has a character serves it.
//
// A font is loaded by the name of a file, or by the name of an installed face after "[font]":
// "[font]Arial Bold", or "[font]family=Arial; weight=700; italic=1". A face whose name begins with
// @ is a font for vertical lines. Functions answer nothing or false with an error pending.
#pragma once

#include "rxapi11/fh/typeface.h"
#include "rxapi11/general/core.h"

#include <string>
#include <string_view>

struct fh_font final : Counted {
    fh_font(Ref<fh_typeface> given, Ref<const fh_font> next, bool vertical)
        : typeface(std::move(given)), next(std::move(next)), vertical(vertical) {
        typeface->fonts++;
    }
    ~fh_font() override { typeface->fonts--; }

    const Ref<fh_typeface> typeface;
    const Ref<const fh_font> next; // serves what the typeface lacks
    const bool vertical;           // named with an @
};

Ref<fh_font> fh_load_font(Core& core, std::string_view name, Ref<const fh_font> fallback = nullptr);
// An empty font, to which characters are added, in front of another.
Ref<fh_font> fh_make_font(rip_draw_style fill_rule, Ref<const fh_font> base);

// Adds or replaces a character. Texts that were made before keep the old one. Both refuse fonts
// that were loaded; deleting what is not there answers false without an error.
bool fh_add_char(Core& core, fh_font& font, fh_code code, Ref<const rip_path> outline,
                 const fh_setting& horizontal, const fh_setting& vertical);
bool fh_delete_char(Core& core, fh_font& font, fh_code code);

// The next character after a code from -1 to 0xFFFF; -1 after the last.
std::optional<int32_t> fh_next_char(Core& core, const fh_font& font, int32_t code);
// The character that the first typeface shows with a glyph; nothing when there is none.
std::optional<int32_t> fh_char_glyph_id(const fh_font& font, int32_t glyph);

// Releases what is only kept for speed.
void fh_compact(Core& core);
