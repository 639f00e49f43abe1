#include "albumist/artwork/dialogs/effect_dialog.h"

#include "albumist/toolkit/button.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/services.h"
#include "platform/shell/execute.h"

using namespace platform;

const MessageMap& PAR_EffectDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_HELP, &PAR_EffectDialog::OnHelp>(),
        OnCommand<&PAR_EffectDialog::OnHelp>(IDHELP),
    };
    static const MessageMap map = {entries, &VQK_Dialog::GetMessageMap()};
    return map;
}

WindowHandle PAR_EffectDialog::Item(unsigned id) const {
    return platform::GetDlgItem(window(), id);
}

void PAR_EffectDialog::SkinButtonRow() {
    constexpr int least_width = 72;
    VQK_ButtonLook look = VQK_push_button;
    look.hint.minimum.width = least_width;
    for (const DialogButton id : {IDOK, IDCANCEL, IDHELP})
        VQK_SkinControl<VQK_Button>(*this, window(), id, GetUIFontDesc(), look);
}

void PAR_EffectDialog::AddButtonRow(CL_Container& column, int side_margin) const {
    CL_Container& row = column.AddContainer(CL_Kind::row, 0, {side_margin, 0, side_margin, 8});
    row.AddControl(0, {}, 1);
    row.AddControl(Item(IDOK), {.right = 3});
    row.AddControl(Item(IDCANCEL), {.right = 3});
    row.AddControl(Item(IDHELP));
}

bool PAR_EffectDialog::OnHelp() {
    VQK_GetServices().ShowHelp(template_id(), HH_HELP_CONTEXT);
    return true;
}
