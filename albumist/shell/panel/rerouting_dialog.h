// A dialog that is a part of the main window. It never closes, and its controls give commands as
// the menu does: the frame is asked first, then the dialog, then the dialogs around it.
#pragma once

#include "albumist/toolkit/dialog.h"

class AB_ControlBarFrame;

class AB_ReroutingDialog : public VQK_Dialog {
public:
    using VQK_Dialog::VQK_Dialog;
    bool OnCmdMsg(const platform::CommandMessage& command) override;
    bool PreTranslateMessage(platform::Message& message) override;

protected:
    AB_ControlBarFrame& frame() const; // While the dialog has its window.

    // In a field, Enter goes on to the next control and Esc takes back what was typed.
    void OnOK() override;
    void OnCancel() override;
    platform::AcceleratorTable GetAccelerators() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnIdleUpdateCmdUI();
};
