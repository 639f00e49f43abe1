// The colours of the program's windows. Photos are the heroes, so everything around them is light,
// flat and quiet: one ground and one blue, which means "you are here" or "this will happen".
#pragma once

#include <array>

#include "platform/draw/colour.h"

namespace skins {

using platform::Colour;

constexpr Colour Hex(uint32_t red_green_blue) {
    return platform::ColourOf(red_green_blue);
}

// ---- Texts and icons

constexpr Colour ink = Hex(0x4B6478);
constexpr Colour off = Hex(0x9EACBA); // Of what is disabled.
constexpr Colour pressed_text = Hex(0x5B6567);
constexpr Colour caption_text = Hex(0x445C74);
constexpr Colour menu_text = Hex(0x495760); // And that of the status bar.
constexpr Colour disabled_menu_text = Hex(0xADBBC4);

// ---- Surfaces and lines

constexpr Colour ground = Hex(0xF8FAFC);
constexpr Colour white = Hex(0xFFFFFF);
constexpr Colour mist = Hex(0xEDF1F6);
constexpr Colour hair = Hex(0xE1E7EE);
constexpr Colour line = Hex(0xC5D0DC);
constexpr Colour tint = Hex(0xDCE8F6);
constexpr Colour press = Hex(0xCADBF0);
constexpr Colour slate = Hex(0x607890);
constexpr Colour accent = Hex(0x2C6CBC);
constexpr Colour red = Hex(0xD9534A);
constexpr Colour canvas = Hex(0xE3EAF2); // Behind the pages.
constexpr Colour tray = Hex(0xC6D3E3);   // Behind the row of small pages.

// ---- Outlines of what lies on a page

constexpr Colour selected_outline = Hex(0xFFC237);
constexpr Colour hover_outline = Hex(0x7EFFFF);
constexpr Colour drop_outline = Hex(0xFF0000);

// ---- A button's text in each of its seven states

using StateColours = std::array<Colour, 7>;

// For buttons that turn blue under the mouse.
constexpr StateColours panel_colours = {ink, white, pressed_text, ink, white, pressed_text, off};
constexpr StateColours plain_colours = {ink, ink, ink, ink, ink, ink, off};
// For buttons that are dark at rest.
constexpr StateColours light_colours = {white,        white,        pressed_text, pressed_text,
                                        pressed_text, pressed_text, off};

} // namespace skins
