#include "albumist/shell/application/form_dialog.h"

#include "albumist/toolkit/button.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/services.h"
#include "platform/shell/execute.h"

using namespace platform;

const MessageMap& AB_FormDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&AB_FormDialog::OnHelp>(IDHELP),
        OnMessage<WM_HELP, &AB_FormDialog::OnHelp>(),
    };
    static const MessageMap map = {entries, &VQK_Dialog::GetMessageMap()};
    return map;
}

WindowHandle AB_FormDialog::SkinNote(unsigned id) {
    return Skin<VQK_Static>(id, VQK_StaticLook{.text = skins::slate});
}

WindowHandle AB_FormDialog::SkinPushButton(unsigned id) {
    constexpr int least_width = 72;
    VQK_ButtonLook look = VQK_push_button;
    look.hint.minimum.width = least_width;
    return Skin<VQK_Button>(id, look);
}

bool AB_FormDialog::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    CL_Container root(CL_Kind::column, window());
    CL_Container& column = root.AddContainer(CL_Kind::column, 0, {15, 15, 15, 10});
    AddControls(column);
    CL_Container& buttons = column.AddContainer(CL_Kind::row, 0, {.top = 14});
    buttons.AddControl(0, {}, 1);
    for (const unsigned id : {IDOK, IDCANCEL, IDHELP})
        buttons.AddControl(SkinPushButton(id), {.left = 4});
    CL_FitAndCentreDialog(root, window());
    return VQK_Dialog::OnInitDialog(); // Only now: skinned buttons keep their own checks.
}

bool AB_FormDialog::OnHelp() {
    VQK_GetServices().ShowHelp(template_id(), HH_HELP_CONTEXT);
    return true;
}
