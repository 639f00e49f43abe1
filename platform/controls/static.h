// Texts, icons and lines that only show something: the class "Static".
#pragma once

#include <cstdint>

namespace platform {

// The low five bits of the style are the kind.
using StaticStyle = uint32_t;
constexpr StaticStyle SS_LEFT = 0;
constexpr StaticStyle SS_CENTER = 1;
constexpr StaticStyle SS_RIGHT = 2;
constexpr StaticStyle SS_ICON = 3;
constexpr StaticStyle SS_LEFTNOWORDWRAP = 12;
constexpr StaticStyle SS_TYPEMASK = 31;
constexpr StaticStyle SS_NOPREFIX = 0x0080;    // & is a letter.
constexpr StaticStyle SS_NOTIFY = 0x0100;      // Takes the mouse; without it the parent gets it.
constexpr StaticStyle SS_CENTERIMAGE = 0x0200; // Centres a line of text or an icon.

constexpr uint32_t STM_SETICON = 0x0170; // w: const IconHandle*. The size follows the icon.

constexpr int STN_CLICKED = 0;
constexpr int STN_DBLCLK = 1;

void RegisterStatic();

} // namespace platform
