// The dialog in which a person chooses at which edge an album is bound, and how many pages go on
// each side of a sheet. A picture and four lines say what comes of it.
#pragma once

#include "albumist/settings/dialogs/settings_dialog.h"
#include "albumist/settings/render_map.h"

class VQK_JpegStatic;
class VWDC_Image;

// The binding that a button asks for. A new edge keeps the way of folding, and the reverse.
ASG_Binding DLG_BindingAtEdge(ASG_Binding edge, ASG_Binding current,
                              const std::vector<ASG_Binding>& offered);
ASG_Binding DLG_BindingFolded(bool interleaved, ASG_Binding current);

RC_Ptr<VWDC_Image> DLG_BindingPicture(const PRT_RenderMap::Booklet& booklet); // Null for none.

class DLG_BindingOptionsDlg : public DLG_SettingsDialog {
public:
    DLG_BindingOptionsDlg(ASG_Orchestrator& settings, platform::WindowHandle parent);

private:
    void SkinControls() override;
    void SkinChoices();
    platform::Size MeasureSummary() const;
    void AddToLayout(CL_Container& column) override;
    void ShowSettings() override;
    void ShowChoice(unsigned button, unsigned label, bool offered, bool chosen);

    const platform::MessageMap& GetMessageMap() const override;
    void OnToolTipText(platform::NotifyHeader& notice);
    void OnEdge(uint32_t button);
    void OnFolding(uint32_t button);
    void OnPagesPerSide(uint32_t button);
    void ChooseBinding(ASG_Binding binding);

    VQK_JpegStatic* picture_ = nullptr;
    std::string fold_each_sheet_; // The note's text, which gives way to another or to none.
};
