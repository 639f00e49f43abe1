// The list of the page "Text" that shows either the fonts or the text effects.
#pragma once

#include "albumist/artwork/effects/effect_file_provider.h"
#include "albumist/toolkit/controls/font_combo_helper.h"

class L4A_FontEffectComboHelper : public AB_FontComboHelper {
public:
    enum class Mode { none, fonts, effects };

    void Create(VQK_Root& root, platform::WindowHandle parent, unsigned control_id) override;
    void SetMode(Mode mode); // Another mode fills the list and chooses its first entry.
    Mode mode() const { return mode_; }
    // A font or an effect, by the mode. The first entry stands in for one that is not listed.
    void SelectByName(const std::string& name);
    platform::CharFormat GetSelectedFont() const; // Among effects its mask is 0.

    bool HasEffects() const { return !provider_.files().empty(); }
    std::string GetEffectPath() const; // Of the chosen effect, as albums store it.
    // An effect that is not on this computer shows by its name, and the text keeps it.
    void SelectEffectFile(std::string_view path);

private:
    void FillComboBox(); // With the effects.

    Mode mode_ = Mode::none;
    L4A_EffectFileProvider provider_;
    std::string missing_file_;
};
