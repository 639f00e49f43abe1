// The chooser of page layouts. It floats beside the album and follows the selection, until it is
// closed. Where a person has moved it, it comes again.
#pragma once

#include "albumist/shell/panel/button_popup.h"

class DLG_LayoutsDlg : public AB_ButtonPopupDlg {
public:
    DLG_LayoutsDlg(AB_AlbumView& view, platform::WindowHandle button);
    ~DLG_LayoutsDlg() override;
    void Refresh();

protected:
    bool OnInitDialog() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnLayout(uint32_t button);
    void OnAssisted();
    bool OnToolTipText(platform::NotifyHeader& notice);
    void OnDestroy();

    platform::Rect first_place_;
};
