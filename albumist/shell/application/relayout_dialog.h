// Asks how many photos each page shall have.
#pragma once

#include "albumist/shell/application/form_dialog.h"

class AD_RelayoutDialog : public AB_FormDialog {
public:
    AD_RelayoutDialog(platform::WindowHandle parent, int& count); // Only OK writes it.

private:
    void AddControls(CL_Container& column) override;
    void DoDataExchange(platform::DataExchange& data) override;

    int& count_;
};
