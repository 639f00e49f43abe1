// The photo editor's tools, in a small window below it. Its commands are the frame's.
#pragma once

#include "albumist/toolkit/dialog.h"
#include "platform/classes/frame_window.h"

class PV_DialogBar : public VQK_Dialog {
public:
    explicit PV_DialogBar(platform::CFrameWnd& frame) : frame_(frame) {}
    ~PV_DialogBar() override { DestroyNow(); }

    bool CreateBar();
    bool OnCmdMsg(const platform::CommandMessage& command) override;

protected:
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override { platform::ShowWindow(window(), platform::SW_HIDE); }
    platform::AcceleratorTable GetAccelerators() override { return frame_.GetDefaultAccelerator(); }

private:
    void SkinControls();

    platform::CFrameWnd& frame_;
};
