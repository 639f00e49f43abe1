// A page of the panel, or a part of one, made from a template and a table of panel_items.h.
//
// Pages keep no setting. A handler reads its control and calls ChangeAlbumSettings; the settings
// then tell the frame, which has every page show them again.
#pragma once

#include <functional>

#include "albumist/shell/panel/panel_items.h"
#include "albumist/shell/panel/rerouting_dialog.h"

class AB_AlbumDoc;
class ASG_Orchestrator;

class AB_PanelPage : public AB_ReroutingDialog {
public:
    AB_PanelPage(unsigned template_id, PanelItems items, std::vector<AB_PanelPage*> parts = {});

    // Hidden, with its parts in it. Throws when a template is missing.
    void CreateIn(VQK_Root& root, platform::WindowHandle parent,
                  const VQK_FrameIds* background = nullptr);
    void AddToLayout(CL_Container& container) const;
    // The control with that id, here or in one of the parts.
    platform::WindowHandle Item(unsigned id) const;

protected:
    virtual void OnControlsBuilt() {} // Makes what the table leaves to the page.
    bool HandleCommand(platform::WParam wparam, platform::LParam lparam) override;
    void ShowOnlyPart(const AB_PanelPage* shown);

private:
    PanelItems items_;
    std::vector<AB_PanelPage*> parts_;
};

AB_AlbumDoc* GetShownAlbum(); // The main window's; null while one comes or goes.

// Every change of a setting goes this way, and is one undo step.
void ChangeAlbumSettings(const std::function<void(ASG_Orchestrator&)>& change);
void CommitAlbumSettings(); // Its second half.
// For a list or a number: it is no step when the value is in effect already, or is refused.
void ChooseAlbumSetting(int (ASG_Orchestrator::*get)(), void (ASG_Orchestrator::*set)(int),
                        int value);

// As its list shows it, and whether it is away.
std::string DescribeChosenPrinter(ASG_Orchestrator& settings);
