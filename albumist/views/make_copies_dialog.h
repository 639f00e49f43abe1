// Asks how many copies of the selected photos to add to the album.
#pragma once

#include "albumist/toolkit/form_dialog.h"

class AV_MakeCopiesDialog : public VQK_FormDialog {
public:
    // The result is from 1 to 99, or 0 when the dialog was cancelled.
    AV_MakeCopiesDialog(platform::WindowHandle parent, int& result);

protected:
    bool OnInitDialog() override;
    void DoDataExchange(platform::DataExchange& data) override;
    void OnOK() override;
    void OnCancel() override;

private:
    void SkinControls();
    void FitControls();

    int count_ = 1;
    int& result_;
};
