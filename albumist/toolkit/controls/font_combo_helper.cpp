#include "albumist/toolkit/controls/font_combo_helper.h"

#include "albumist/toolkit/controls/combo_box.h"
#include "platform/base/text.h"

using namespace platform;

namespace {

constexpr int mac_font_charset = 77;
constexpr int fixed_pitch_modern = 0x31;
constexpr int variable_pitch_any = 0x02;

} // namespace

void AB_FontComboHelper::Create(VQK_Root& root, WindowHandle parent, unsigned control_id) {
    EnumerateFonts();
    AB_ComboHelper::Create(root, parent, control_id);
}

void AB_FontComboHelper::EnumerateFonts() {
    std::vector<FontFamily> families = EnumFontFamilies();
    std::ranges::stable_sort(families, LessNoCase(), &FontFamily::face);
    fonts_.clear();
    for (const FontFamily& family : families)
        AddFont(family);
}

// A family comes once for each of its character sets, and is listed with the lowest.
void AB_FontComboHelper::AddFont(const FontFamily& family) {
    const bool is_vertical = family.face.starts_with('@');
    if (family.character_set == mac_font_charset || is_vertical)
        return;
    if (fonts_.empty() || !EqualNoCase(fonts_.back().face, family.face))
        fonts_.push_back({family.face,
                          family.character_set,
                          family.fixed_pitch ? fixed_pitch_modern : variable_pitch_any,
                          {}});
    AB_FontEntry& font = fonts_.back();
    font.charset = std::min(font.charset, family.character_set);
    font.charsets = {font.charset};
}

void AB_FontComboHelper::FillList() {
    const VQK_RedrawLock lock(combo());
    combo().ResetContent();
    for (const AB_FontEntry& font : fonts_)
        combo().AddString(font.face);
}

void AB_FontComboHelper::SelectFont(const std::string& face, int charset) {
    const auto font = std::ranges::find(fonts_, face, &AB_FontEntry::face);
    if (font != fonts_.end() && font->charsets.insert(charset).second)
        font->charset = charset;
    SelectTextOrFirst(face);
}

void AB_FontComboHelper::SelectFontDefaultCharset(const std::string& face) {
    SelectFont(face, default_charset);
}

CharFormat AB_FontComboHelper::GetFontFormat() const {
    CharFormat format = {.character_set = default_charset, .face = GetText()};
    if (!format.face.empty())
        format.mask = CFM_FACE | CFM_CHARSET;
    const auto font = std::ranges::find(fonts_, format.face, &AB_FontEntry::face);
    if (font != fonts_.end()) {
        format.character_set = font->charset;
        format.pitch_and_family = font->pitch_and_family;
    }
    return format;
}
