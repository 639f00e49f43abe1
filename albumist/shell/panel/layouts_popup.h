// The chooser of page layouts. It floats beside the selected pages and follows the selection, until
// it is closed. Where a person has moved it, it stays and comes again.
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

    void FollowPaper();
    void StepAside();

    bool shows_lying_pages_ = false;
    bool has_own_place_ = false; // From an earlier time.
    platform::Rect first_place_; // Elsewhere it was moved by the person.
};
