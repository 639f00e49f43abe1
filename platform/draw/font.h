// The fonts that windows and device contexts use, by description.
//
// A description that was turned into a handle once stays for good and equal ones share one handle,
// so a font can travel in a message and never has to be deleted.
#pragma once

#include <string>
#include <vector>

#include "platform/fonts/font_list.h"

namespace platform {

struct LogFont {
    std::string face;
    int height = 0; // Negative: the height of an em. Positive: of a whole line. In pixels.
    int weight = 400;
    bool italic = false;
    bool underline = false;
    bool strike_out = false;
    int character_set = default_charset;
    bool operator==(const LogFont&) const = default;
};

using FontHandle = const LogFont*;

FontHandle CreateFontIndirect(const LogFont& font);

// The font of controls and dialogs that ask for no other.
FontHandle GetDefaultGuiFont();

struct FontFamily {
    std::string face;
    int character_set = 0;
    bool fixed_pitch = false;
};

// Each installed face once for each of its character sets, or only those with `character_set`.
std::vector<FontFamily> EnumFontFamilies(int character_set = default_charset);

} // namespace platform
