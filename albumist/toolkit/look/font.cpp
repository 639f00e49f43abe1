#include "albumist/toolkit/look/font.h"

#include "albumist/language/application.h"
#include "platform/base/text.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

FontHandle VQK_CreateFont(FontHandle base, const VQK_FontDesc& description) {
    constexpr size_t longest_face = 32;
    LogFont font = *base;
    if (description.face)
        font.face = CutText(*description.face, longest_face);
    if (description.height_delta)
        font.height += font.height < 0 ? -*description.height_delta : *description.height_delta;
    font.weight = description.weight.value_or(font.weight);
    font.character_set = description.character_set.value_or(font.character_set);
    return CreateFontIndirect(font);
}

VQK_FontDesc GetUIFontDesc() {
    constexpr int western = 0;
    VQK_FontDesc description = {.face = LoadString(IDS_WINDOW_FONT)};
    if (description.face == "Arial")
        description.character_set = western;
    return description;
}

VQK_FontDesc GetUIBoldFontDesc() {
    VQK_FontDesc description = GetUIFontDesc();
    description.height_delta = 1;
    description.weight = 700;
    return description;
}
