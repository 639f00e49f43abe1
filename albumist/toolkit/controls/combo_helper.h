// A dialog's combo box, skinned, and read and set by its text. Lists of a special kind, such as
// that of the fonts, derive from it.
#pragma once

#include <string>

#include "platform/windows/types.h"

class VQK_ComboBox;
class VQK_Root;

class AB_ComboHelper {
public:
    virtual ~AB_ComboHelper() = default;

    // Once, before all else. The helper is of no use after the dialog's window has gone.
    virtual void Create(VQK_Root& root, platform::WindowHandle parent, unsigned control_id);

    std::string GetText() const; // Of the chosen entry, or what shows while none is.
    // Chooses the first entry that is the text or, unless `exact`, begins with it. Without one the
    // box shows the text itself.
    void SelectText(const std::string& text, bool exact);

protected:
    VQK_ComboBox& combo() const { return *combo_; }
    void SelectTextOrFirst(const std::string& text);

private:
    int Find(const std::string& text, bool exact) const;

    VQK_ComboBox* combo_ = nullptr;
};
