// A combo box that lists the installed fonts, each family once and in the order of the alphabet.
#pragma once

#include <set>
#include <vector>

#include "albumist/toolkit/controls/combo_helper.h"
#include "platform/controls/rich_edit.h"

struct AB_FontEntry {
    std::string face;
    int charset = 0;
    int pitch_and_family = 0;
    std::set<int> charsets; // Those that it was listed or asked for with.
};

class AB_FontComboHelper : public AB_ComboHelper {
public:
    // Knows the fonts afterwards; FillList shows them.
    void Create(VQK_Root& root, platform::WindowHandle parent, unsigned control_id) override;
    void EnumerateFonts();
    void FillList();

    // The first entry stands in for a font that is not installed.
    void SelectFont(const std::string& face, int charset);
    void SelectFontDefaultCharset(const std::string& face);
    // The face and the character set of the chosen font; its mask is 0 while there is none.
    platform::CharFormat GetFontFormat() const;

private:
    void AddFont(const platform::FontFamily& family);

    std::vector<AB_FontEntry> fonts_;
};
