// Sets a label, a caption or a menu text into a rectangle, character by character.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "albumist/screen/vwd.h"
#include "albumist/toolkit/look/states.h"
#include "platform/draw/font.h"
#include "platform/draw/geometry.h"

enum class VQK_Mnemonics {
    plain,     // "&" is a character like any other.
    underlined // The last single "&" underlines the next character; "&&" is one "&".
};
enum class VQK_Tabs { removed, kept, spaces };
enum class VQK_Lines {
    one,
    wrapped, // At spaces and line breaks.
    unplaced // Only the advances are wanted.
};

struct VQK_TextFormat {
    VQK_Mnemonics mnemonics = VQK_Mnemonics::plain;
    VQK_Tabs tabs = VQK_Tabs::spaces;
    VQK_Align horizontal = VQK_Align::start;
    VQK_Align vertical = VQK_Align::centre;
    VQK_Lines lines = VQK_Lines::one;
    bool operator==(const VQK_TextFormat&) const = default;
};

// Characters for a text leaf, together with the fonts that they point to. Those that belong to no
// line stand at (0, 0).
struct VQK_TextRun {
    std::vector<vwd_char> characters;
    double ascent = 0;
    double descent = 0;
    double Width() const; // Of all characters in one row.

    struct Fonts {
        std::string face;
        vwd_font normal;
        vwd_font underlined;
    };
    std::unique_ptr<Fonts> fonts;
};

// An empty rectangle gives no characters.
VQK_TextRun VQK_LayoutText(vwd_context* display, std::string_view text,
                           const platform::LogFont& font, platform::Colour colour,
                           const VQK_TextFormat& format, const platform::Rect& rect);

// Where the character stands that a text's last single "&" marks; npos without one.
size_t VQK_FindMnemonic(std::string_view text);
