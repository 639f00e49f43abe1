// The page "Print": what a person sets just before printing. Quality and copies are settings of the
// album; which sheets are printed is kept by the application's printer object.
#pragma once

#include "albumist/settings/dialogs/print_selection_list.h"
#include "albumist/shell/panel/panel_controls.h"
#include "albumist/shell/panel/panel_page.h"

class AB_PrintPage : public AB_PanelPage {
public:
    AB_PrintPage();
    void Refresh(ASG_Orchestrator& settings);
    void UpdateControls(); // After the album's pages, or the state of its printing, have changed.

protected:
    void OnControlsBuilt() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void ShowQuality(ASG_Orchestrator& settings);
    void ShowSheets(AB_AlbumDoc& album);
    NumberField CopiesField() const;

    void OnQuality(uint32_t button);
    void OnPrinterOption();
    void OnRange();
    void OnSheetsTicked();
    void OnCopiesChanged();
    void OnCopiesLeft();

    PRT_PrintSelection selection_;
    PRT_PrintSelnCtrl sheet_list_;
    bool writing_copies_ = true;
};
