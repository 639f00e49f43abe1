#include "albumist/artwork/dialogs/font_effect_combo_helper.h"

#include "albumist/artwork/effects/effect_file.h"
#include "albumist/foundation/files.h"
#include "albumist/toolkit/combo_box.h"

void L4A_FontEffectComboHelper::Create(VQK_Root& root, platform::WindowHandle parent,
                                       unsigned control_id) {
    const UT_FileTraverser folder(L4A_GetEffectsRoot() + "\\text", true,
                                  std::vector<std::string>{"eff", "xml"});
    for (const std::string& path : folder.files())
        effect_files_[std::string(UT_FileTraverser::GetBaseName(path))] =
            L4A_PathFromEffectsRoot(path);
    AB_FontComboHelper::Create(root, parent, control_id);
}

void L4A_FontEffectComboHelper::SetMode(Mode mode) {
    if (mode == mode_)
        return;
    mode_ = mode;
    if (mode == Mode::fonts) {
        FillList();
    } else if (mode == Mode::effects) {
        combo().SendMessage(platform::CB_RESETCONTENT);
        for (const auto& [name, file] : effect_files_)
            combo().AddString(name);
    }
    combo().SetCurSel(0);
}

std::string L4A_FontEffectComboHelper::GetEffectPath() const {
    const auto entry = effect_files_.find(GetText());
    return entry == effect_files_.end() ? selected_file_ : entry->second;
}

void L4A_FontEffectComboHelper::SelectEffectFile(std::string_view path) {
    selected_file_ = path;
    SelectText(std::string(UT_FileTraverser::GetBaseName(path)), true);
}
