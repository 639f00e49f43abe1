// A skinned dialog that ends in the buttons OK, Cancel and Help. F1 and Help show the topic that
// has the number of its template.
#pragma once

#include "albumist/toolkit/dialog.h"
#include "albumist/toolkit/layout.h"

class VQK_FormDialog : public VQK_Dialog {
public:
    using VQK_Dialog::VQK_Dialog;

protected:
    platform::WindowHandle Item(unsigned id) const { return platform::GetDlgItem(window(), id); }
    void SkinPushButton(unsigned id); // At least as wide as the three.
    void SkinButtonRow();
    void AddButtonRow(CL_Container& column, const CL_Margins& margins) const;

    const platform::MessageMap& GetMessageMap() const override;

private:
    bool OnHelp();
};
