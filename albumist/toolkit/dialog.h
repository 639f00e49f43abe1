// The base of all skinned dialogs. A top-level one draws its whole window in the program's look,
// unless BuildControls changes `skin_`. One with the style WS_CHILD joins the scene around it.
//
//     bool CopiesDialog::OnInitDialog() {
//         const VQK_RedrawLock lock(*this);
//         VQK_SkinControl<VQK_Button>(*this, window(), IDOK, GetUIFontDesc(), VQK_push_button);
//         ...
//     }
#pragma once

#include "albumist/toolkit/top_window.h"

class VQK_Dialog : public VQK_TopWindow<platform::CDialog> {
public:
    explicit VQK_Dialog(unsigned template_id = 0, platform::WindowHandle parent = 0);
    ~VQK_Dialog() override;

    // For a dialog in another window, before it is made. Without this call it has no frame.
    void AttachChild(VQK_Root& root, const VQK_FrameIds* frame_ids);
    bool PreTranslateMessage(platform::Message& message) override;

protected:
    // Both only for a top-level dialog. The first comes when there is a display but no control of
    // the template yet, the second after every change of size once the controls are there.
    virtual void BuildControls() {}
    virtual void LayoutControls() {}
    virtual platform::AcceleratorTable GetAccelerators() { return dialog_keys_; }

    VQK_Borders GetBorders() const override;
    int HitInside(Point point) const override;
    platform::LResult WindowProc(uint32_t message, platform::WParam wparam,
                                 platform::LParam lparam) override;
    const platform::MessageMap& GetMessageMap() const override;
    int OnCreate(platform::CreateStruct& creation);
    void OnSize(uint32_t kind, int width, int height);
    void OnInitMenuPopup(platform::MenuHandle menu, int position);

private:
    void OnSwallowedKey() {}

    platform::AcceleratorTable dialog_keys_;
    bool has_controls_ = false;
};
