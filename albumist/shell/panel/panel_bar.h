// One of the bars at the left or at the top of the main window, made from a template and a table of
// panel_items.h. It is as thick as its controls need.
#pragma once

#include "albumist/shell/panel/panel_items.h"
#include "albumist/toolkit/dialog_bar.h"

struct PanelBarPlan {
    unsigned template_id; // Also the bar's id.
    uint32_t bar_style;
    const VQK_FrameIds* background;
    PanelItems items;
    const VQK_FrameIds* parts_background = nullptr;
};

class AB_PanelBar : public VQK_DialogBar {
public:
    explicit AB_PanelBar(const PanelBarPlan& plan, std::vector<AB_PanelPage*> parts = {});

    // With its parts, which are hidden. Throws when a template is missing.
    void CreateIn(VQK_Root& root, platform::WindowHandle frame);
    void LayOut(int length); // Its height, or the width of a bar at the top.
    platform::WindowHandle Item(unsigned id) const { return platform::GetDlgItem(window(), id); }
    PanelParts parts() const { return parts_; }

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    void Squeeze(int excess);
    bool OnTipOfPicture(platform::NotifyHeader& notice);

    const PanelBarPlan& plan_;
    std::vector<AB_PanelPage*> parts_;
};
