#include "albumist/shell/panel/rerouting_dialog.h"

#include "albumist/shell/panel/control_bar_frame.h"
#include "platform/controls/calls.h"

using namespace platform;

namespace {

bool IsFocusInField() {
    return GetClassName(GetFocus()) == "Edit";
}

} // namespace

const MessageMap& AB_ReroutingDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_IDLEUPDATECMDUI, &AB_ReroutingDialog::OnIdleUpdateCmdUI>(),
    };
    static const MessageMap map = {entries, &VQK_Dialog::GetMessageMap()};
    return map;
}

AB_ControlBarFrame& AB_ReroutingDialog::frame() const {
    return dynamic_cast<AB_ControlBarFrame&>(*CFrameWnd::Around(window()));
}

bool AB_ReroutingDialog::OnCmdMsg(const CommandMessage& command) {
    if (CFrameWnd* around = CFrameWnd::Around(window()); around && around->OnCmdMsg(command))
        return true;
    for (AB_ReroutingDialog* dialog = this; dialog;
         dialog = VQK_FindAround<AB_ReroutingDialog>(dialog->window()))
        if (dialog->VQK_Dialog::OnCmdMsg(command))
            return true;
    return false;
}

bool AB_ReroutingDialog::PreTranslateMessage(Message& message) {
    frame().OfferKeyToPages(message);
    return VQK_Dialog::PreTranslateMessage(message);
}

void AB_ReroutingDialog::OnOK() {
    if (IsFocusInField())
        SendMessage(WM_NEXTDLGCTL);
}

void AB_ReroutingDialog::OnCancel() {
    if (!IsFocusInField())
        return;
    UndoInField(GetFocus());
    ForgetFieldHistory(GetFocus());
}

AcceleratorTable AB_ReroutingDialog::GetAccelerators() {
    CFrameWnd* around = CFrameWnd::Around(window());
    return around ? around->GetDefaultAccelerator() : nullptr;
}

void AB_ReroutingDialog::OnIdleUpdateCmdUI() {
    if (IsWindowVisible(window()))
        UpdateDialogControls(*this, false);
}
