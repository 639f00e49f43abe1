// The application's own dialogs: a column of controls above the three buttons, as large as their
// texts need.
#pragma once

#include "albumist/toolkit/form_dialog.h"
#include "albumist/toolkit/statics/static.h"

class AB_FormDialog : public VQK_FormDialog {
public:
    using VQK_FormDialog::VQK_FormDialog;

protected:
    // Skins the controls above the three buttons and puts them into the column.
    virtual void AddControls(CL_Container& column) = 0;

    // Each skins a control and answers its window.
    template <class Control, class... Look>
    platform::WindowHandle Skin(unsigned id, const Look&... look) {
        VQK_SkinControl<Control>(*this, window(), id, GetUIFontDesc(), look...);
        return Item(id);
    }
    platform::WindowHandle SkinNote(unsigned id);

    bool OnInitDialog() override;
};
