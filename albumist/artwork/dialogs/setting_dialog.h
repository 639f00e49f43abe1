// "Edit effect...": the colour of a piece of artwork, and the size and placement of its particles.
// Each change reaches the album at once; the delegate takes them back after Cancel.
#pragma once

#include "albumist/toolkit/dialog.h"

class CL_Container;
class L4A_LEWndDelegate;
class VQK_ColourButton;
class VQK_PreviewStatic;

class PAR_SettingDialog : public VQK_Dialog {
public:
    PAR_SettingDialog(platform::WindowHandle parent, L4A_LEWndDelegate& delegate);

protected:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    void LayoutControls() override;
    platform::LResult WindowProc(uint32_t message, platform::WParam wparam,
                                 platform::LParam lparam) override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    platform::WindowHandle Item(unsigned id) const;
    void SkinColours();
    void SkinPlacement();
    void AddColours(CL_Container& column);
    void AddPlacement(CL_Container& column);
    bool IsTyping() const;

    void ShowPlacement();
    void ShowPreview();
    void EffectChanged();
    void SetColour(uint32_t colour);
    void SetNumber(unsigned field, int number);

    void OnRecommendedColour(uint32_t button);
    void OnChooseColour();
    void OnBias();
    void OnFieldLeft(uint32_t field);
    void OnRestore();
    void OnHelp();

    L4A_LEWndDelegate& delegate_;
    VQK_PreviewStatic* preview_ = nullptr;
    VQK_ColourButton* chosen_colour_ = nullptr;
    bool controls_ready_ = false;
};
