// The page "Paper": what the printer prints on, which way round, and on how many sides. A fixed
// layout brings its own paper, so in such an album the page only shows it.
#pragma once

#include "albumist/settings/printer/values.h"
#include "albumist/shell/panel/panel_page.h"

class AB_PaperPage : public AB_PanelPage {
public:
    AB_PaperPage();
    void Refresh(ASG_Orchestrator& settings);

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    using Settings = ASG_Orchestrator;

    void ShowDriverChoices(Settings& settings, bool locked);
    void ShowDuplex(Settings& settings, bool locked);

    template <int (Settings::*get)(), void (Settings::*set)(int)>
    void OnChoice(uint32_t list);
    void OnOrientation();
    void SetDuplex();
    void SetDuplexUnit();
};
