#include "albumist/toolkit/form_dialog.h"

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/look/services.h"
#include "platform/shell/execute.h"

using namespace platform;

const MessageMap& VQK_FormDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_HELP, &VQK_FormDialog::OnHelp>(),
        OnCommand<&VQK_FormDialog::OnHelp>(IDHELP),
    };
    static const MessageMap map = {entries, &VQK_Dialog::GetMessageMap()};
    return map;
}

void VQK_FormDialog::SkinPushButton(unsigned id) {
    constexpr int least_width = 72;
    VQK_ButtonLook look = VQK_push_button;
    look.hint.minimum.width = least_width;
    VQK_SkinControl<VQK_Button>(*this, window(), id, GetUIFontDesc(), look);
}

void VQK_FormDialog::SkinButtonRow() {
    for (const unsigned id : {IDOK, IDCANCEL, IDHELP})
        SkinPushButton(id);
}

void VQK_FormDialog::AddButtonRow(CL_Container& column, const CL_Margins& margins) const {
    CL_Container& row = column.AddContainer(CL_Kind::row, 0, margins);
    row.AddControl(0, {}, 1);
    row.AddControl(Item(IDOK));
    for (const unsigned id : {IDCANCEL, IDHELP})
        row.AddControl(Item(id), {.left = 4});
}

bool VQK_FormDialog::OnHelp() {
    VQK_GetServices().ShowHelp(template_id(), HH_HELP_CONTEXT);
    return true;
}
