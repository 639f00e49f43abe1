#include "albumist/artwork/dialogs/font_effect_combo_helper.h"

#include "albumist/foundation/files.h"
#include "albumist/toolkit/controls/combo_box.h"

void L4A_FontEffectComboHelper::Create(VQK_Root& root, platform::WindowHandle parent,
                                       unsigned control_id) {
    provider_.Refresh();
    AB_FontComboHelper::Create(root, parent, control_id);
}

void L4A_FontEffectComboHelper::SetMode(Mode mode) {
    if (mode == mode_)
        return;
    mode_ = mode;
    if (mode == Mode::fonts) {
        EnumerateFonts();
        FillList();
    } else if (mode == Mode::effects) {
        FillComboBox();
    }
    combo().SetCurSel(0);
}

void L4A_FontEffectComboHelper::FillComboBox() {
    combo().ResetContent();
    for (const auto& [name, file] : provider_.files())
        combo().AddString(name);
}

void L4A_FontEffectComboHelper::SelectByName(const std::string& name) {
    if (mode_ == Mode::fonts)
        SelectFontDefaultCharset(name);
    else
        SelectTextOrFirst(name);
}

platform::CharFormat L4A_FontEffectComboHelper::GetSelectedFont() const {
    return mode_ == Mode::fonts ? GetFontFormat() : platform::CharFormat();
}

std::string L4A_FontEffectComboHelper::GetEffectPath() const {
    const std::string path = provider_.FindEffectFile(GetText());
    return path.empty() ? missing_file_ : path;
}

void L4A_FontEffectComboHelper::SelectEffectFile(std::string_view path) {
    const std::string name(UT_FileTraverser::GetBaseName(path));
    const bool is_missing = provider_.FindEffectFile(name).empty();
    missing_file_ = is_missing ? path : "";
    if (is_missing)
        SelectText(name, true);
    else
        SelectByName(name);
}
