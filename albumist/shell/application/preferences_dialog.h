// The preferences that a person may want to set. OK stores them all; nothing else changes any.
#pragma once

#include "albumist/shell/application/form_dialog.h"
#include "albumist/toolkit/files/auto_complete.h"

class APP_Prefs;

class APP_PrefDlg : public AB_FormDialog {
public:
    explicit APP_PrefDlg(APP_Prefs& preferences);

private:
    void AddControls(CL_Container& column) override;
    void DoDataExchange(platform::DataExchange& data) override;
    const platform::MessageMap& GetMessageMap() const override;
    void OnChooseEditor();

    std::string ExchangeEditor(platform::DataExchange& data);
    platform::WindowHandle SkinHeading(unsigned id);

    APP_Prefs& preferences_;
    FD_AutoComplete editor_completion_;
};
