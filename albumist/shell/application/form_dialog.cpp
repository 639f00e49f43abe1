#include "albumist/shell/application/form_dialog.h"

using namespace platform;

WindowHandle AB_FormDialog::SkinNote(unsigned id) {
    return Skin<VQK_Static>(id, VQK_StaticLook{.text = skins::slate});
}

bool AB_FormDialog::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    CL_Container root(CL_Kind::column, window());
    CL_Container& column = root.AddContainer(CL_Kind::column, 0, {15, 15, 15, 10});
    AddControls(column);
    SkinButtonRow();
    AddButtonRow(column, {.top = 14});
    CL_FitAndCentreDialog(root, window());
    return VQK_Dialog::OnInitDialog(); // Only now: skinned buttons keep their own checks.
}
