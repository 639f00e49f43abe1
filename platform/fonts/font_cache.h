// Fonts by name. Recently used fonts and sizes stay open, up to a bound; what a caller holds lives
// as long as the caller wants.
#pragma once

#include <memory>

#include "platform/fonts/font.h"
#include "platform/fonts/font_list.h"
#include "platform/fonts/sized_font.h"

namespace platform {

// The font for a request, or none when its face is not installed (see font_list.h).
std::shared_ptr<const Font> OpenFont(const FontRequest& request);

// The same for showing text on the screen, where something must appear: a face that is not
// installed gives way to another one that has the character set. None only on a machine without
// fonts.
std::shared_ptr<const Font> OpenFontOrSubstitute(const FontRequest& request);
std::shared_ptr<const SizedFont> OpenSizedFont(const FontRequest& request, int pixels);

// Closes everything that nobody uses.
void CompactFonts();

} // namespace platform
