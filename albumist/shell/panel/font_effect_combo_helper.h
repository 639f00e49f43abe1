#pragma once
#include "albumist/toolkit/font_combo_helper.h"
class L4A_FontEffectComboHelper : public AB_FontComboHelper {
public:
    enum class Mode { none, fonts, effects };
    void SetMode(Mode mode) {
        if (mode != mode_)
            FillList();
        mode_ = mode;
    }
    Mode mode() const { return mode_; }
    bool HasEffects() const { return false; }
    std::string GetEffectPath() const { return {}; }
    void SelectEffectFile(std::string_view) {}

private:
    Mode mode_ = Mode::none;
};
