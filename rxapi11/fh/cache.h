// What the fonts of a thread keep for the next text.
#pragma once

#include "rxapi11/fh/character.h"

Ref<fh_strike> fh_find_strike(Core& core, const Ref<fh_typeface>& typeface,
                              const rip_linear& matrix, bool vertical);

// Fonts that are loaded again share their typeface, and so all that was made for it.
Ref<fh_typeface> fh_typeface_of(Core& core, const std::shared_ptr<const platform::Font>& font);

// A user typeface has changed there.
void fh_forget_char(Core& core, const fh_typeface& typeface, fh_code code);
