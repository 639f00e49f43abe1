// A small window that drops down under a button of the action bar and works on the pages of the
// selection. It closes when the person turns to another window, unless it has a caption.
#pragma once

#include "albumist/shell/panel/selection.h"
#include "albumist/toolkit/dialog.h"

class AB_ButtonPopupDlg : public VQK_Dialog {
public:
    // Makes the window, owned by the button's, unless it is there; and shows it.
    void Open();
    bool PreTranslateMessage(platform::Message& message) override;

protected:
    AB_ButtonPopupDlg(unsigned template_id, AB_AlbumView& view, platform::WindowHandle button);

    AB_AlbumView& view() const { return view_; }
    AB_AlbumDoc& album() const;
    ScriptObjects Pages() const { return GetPagesOfSelection(view_); }
    platform::Rect ButtonRect() const { return platform::GetWindowRect(button_); }
    void MoveTo(platform::Point corner); // As near as it stays on the screen.

    void OnOK() override {}
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnActivate(uint32_t kind, platform::WindowHandle other);
    bool OnHelpInfo();

    AB_AlbumView& view_;
    const platform::WindowHandle button_;
};
