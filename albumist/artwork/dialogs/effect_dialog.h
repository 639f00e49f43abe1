// What "Edit effect..." and the list of clip art that it opens have in common: OK, Cancel and Help
// in a row at the foot, and the help topic that has the template's number.
#pragma once

#include "albumist/toolkit/dialog.h"

class CL_Container;

class PAR_EffectDialog : public VQK_Dialog {
protected:
    using VQK_Dialog::VQK_Dialog;

    platform::WindowHandle Item(unsigned id) const;
    void SkinButtonRow();
    void AddButtonRow(CL_Container& column, int side_margin) const;
    const platform::MessageMap& GetMessageMap() const override;

private:
    bool OnHelp();
};
