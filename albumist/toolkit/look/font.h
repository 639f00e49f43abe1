// The fonts of skinned windows, described as what differs from a font of the system.
#pragma once

#include <optional>
#include <string>

#include "platform/draw/font.h"

struct VQK_FontDesc {
    std::optional<std::string> face = {};
    std::optional<int> character_set = {};
    std::optional<int> height_delta = {}; // Positive makes the letters larger.
    std::optional<int> weight = {};
};

platform::FontHandle VQK_CreateFont(platform::FontHandle base, const VQK_FontDesc& description);
inline platform::FontHandle VQK_CreateFont(const VQK_FontDesc& description) {
    return VQK_CreateFont(platform::GetDefaultGuiFont(), description);
}

// What the language of the program asks for.
VQK_FontDesc GetUIFontDesc();
VQK_FontDesc GetUIBoldFontDesc();
