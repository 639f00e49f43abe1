// The page "Photos". Its buttons are commands of the document and of the application.
#pragma once

#include "albumist/shell/panel/panel_page.h"

class AB_StartPage : public AB_PanelPage {
public:
    AB_StartPage();
    void RefreshAutoCorrectCheck();

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnDoNotEnhance();
};
