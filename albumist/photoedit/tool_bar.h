// The photo editor's tools, in a small window below it. Its commands are the frame's.
#pragma once

#include "albumist/toolkit/dialog.h"

class PV_Frame;

class PV_DialogBar : public VQK_Dialog {
public:
    explicit PV_DialogBar(PV_Frame& frame) : frame_(frame) {}
    ~PV_DialogBar() override { DestroyNow(); }

    bool CreateBar();
    void ShowAdjustments(); // Moves the sliders to what the photo has.
    bool OnCmdMsg(const platform::CommandMessage& command) override;
    bool PreTranslateMessage(platform::Message& message) override;

protected:
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override { platform::ShowWindow(window(), platform::SW_HIDE); }
    platform::AcceleratorTable GetAccelerators() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void SkinControls();
    void LayOut();
    void CreateToolTips();
    void OnToolTipText(platform::NotifyHeader& notice);
    void OnSlider(uint32_t code, int position, platform::WindowHandle slider);
    bool OnSetCursor();
    bool OnHelp();

    PV_Frame& frame_;
    platform::WindowHandle tips_ = 0;
};
