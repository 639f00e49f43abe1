// The list of the page "Text" that shows either the fonts or the text effects. Those are the files
// in the folder "text" of the effects root, by their names.
#pragma once

#include <map>

#include "albumist/toolkit/font_combo_helper.h"

class L4A_FontEffectComboHelper : public AB_FontComboHelper {
public:
    enum class Mode { none, fonts, effects };

    void Create(VQK_Root& root, platform::WindowHandle parent, unsigned control_id) override;
    void SetMode(Mode mode); // Another mode fills the list and chooses its first entry.
    Mode mode() const { return mode_; }

    bool HasEffects() const { return !effect_files_.empty(); }
    std::string GetEffectPath() const; // Of the chosen effect, as albums store it.
    // An effect that is not on this computer shows by its name, and the text keeps it.
    void SelectEffectFile(std::string_view path);

private:
    Mode mode_ = Mode::none;
    std::map<std::string, std::string> effect_files_; // By name.
    std::string selected_file_;
};
