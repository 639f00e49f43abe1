// Text under the current graphics state: what clients and scripts do with fonts and characters.
// Functions answer nothing with an error pending.
#pragma once

#include "rxapi11/rip/text_layout.h"
#include "rxapi11/ros/encodings.h"

// One of the twelve standard fonts, from Serif, SerifBold, SerifItalic and SerifBoldItalic over the
// same four of SansSerif to those of FixedWidth. Nothing without an error for other numbers.
Ref<const fh_font> rip_get_std_font(Core& core, int32_t number);
void rip_free_std_fonts(Core& core);

// The font of the current state, which is Serif until another one is set. Nullptr with an error
// pending when there is none.
const fh_font* rip_current_font(Core& core);
// How text with the number of an encoding is read: fonts whose characters are pictures have an
// encoding of their own, whatever is asked for.
ros_encoding rip_text_encoding(Core& core, int32_t number);
bool rip_uses_symbol_font(Core& core);
// Sets the graphics states the way the current font asks for. Only effects fonts do; a font without
// defaults is error 1302008.
bool rip_gc_load_font_defaults(Core& core);

// A text that begins at the current point and moves it to its end.
Ref<const rip_text> rip_make_text(Core& core, std::span<const fh_code> codes,
                                  const rip_text_options& options = {});

// Measures of characters in the current font, for codes from -1 to 0x10FFFF. The advance and the
// kerning are distances on the page, the others are in the font's units.
std::optional<rip_point> rip_char_metrics(Core& core, fh_code code);
std::optional<platform::GlyphMetrics> rip_raw_char_metrics(Core& core, fh_code code);
std::optional<rip_point> rip_kerning_adjustment(Core& core, fh_code first, fh_code second);
