#include "albumist/toolkit/controls/combo_helper.h"

#include "albumist/toolkit/controls/combo_box.h"

using namespace platform;

void AB_ComboHelper::Create(VQK_Root& root, WindowHandle parent, unsigned control_id) {
    combo_ = VQK_SkinControl<VQK_ComboBox>(root, parent, control_id, GetUIFontDesc());
}

std::string AB_ComboHelper::GetText() const {
    const int chosen = combo_->GetCurSel();
    return chosen == CB_ERR ? GetWindowText(*combo_) : combo_->GetLBText(chosen);
}

int AB_ComboHelper::Find(const std::string& text, bool exact) const {
    return exact ? combo_->FindStringExact(text) : combo_->FindString(text);
}

void AB_ComboHelper::SelectText(const std::string& text, bool exact) {
    const int found = Find(text, exact);
    combo_->SetCurSel(found);
    if (found == CB_ERR)
        SetWindowText(*combo_, text);
}

void AB_ComboHelper::SelectTextOrFirst(const std::string& text) {
    combo_->SetCurSel(std::max(Find(text, true), 0));
}
