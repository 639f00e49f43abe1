// A skinned dialog that ends in the buttons OK, Cancel and Help, and is as large as its texts need.
// Its help topic has the number of its template.
#pragma once

#include "albumist/toolkit/dialog.h"
#include "albumist/toolkit/static.h"

class CL_Container;

class AB_FormDialog : public VQK_Dialog {
public:
    using VQK_Dialog::VQK_Dialog;

protected:
    // Skins the controls above the three buttons and puts them into the column.
    virtual void AddControls(CL_Container& column) = 0;

    // Each skins a control and answers its window.
    template <class Control, class... Look>
    platform::WindowHandle Skin(unsigned id, const Look&... look) {
        VQK_SkinControl<Control>(*this, window(), id, GetUIFontDesc(), look...);
        return platform::GetDlgItem(window(), id);
    }
    platform::WindowHandle SkinNote(unsigned id);
    platform::WindowHandle SkinPushButton(unsigned id);

    bool OnInitDialog() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    bool OnHelp();
};
