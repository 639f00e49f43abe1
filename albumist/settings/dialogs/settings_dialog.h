// What the dialogs for binding and margins share. Such a dialog keeps no value of its own: each
// choice goes straight to the settings, and it shows whatever they make of it.
//
//     if (DLG_MarginsDlg(settings, frame).Run())
//         document.Checkpoint();
#pragma once

#include <initializer_list>

#include "albumist/settings/control_set.h"
#include "albumist/toolkit/form_dialog.h"

class ASG_Orchestrator;

class DLG_SettingsDialog : public VQK_FormDialog, public STG_ControlSet {
public:
    ~DLG_SettingsDialog() override;

    // Shows the dialog within a checkpoint of the settings. True when the person has said OK and
    // the settings are committed; after anything but OK they are as before.
    bool Run();

protected:
    using Ids = std::initializer_list<unsigned>;

    DLG_SettingsDialog(unsigned template_id, ASG_Orchestrator& settings,
                       platform::WindowHandle parent);

    virtual void SkinControls() = 0;
    virtual void ShowSettings() = 0;
    virtual void AddToLayout(CL_Container& column) = 0; // All above OK, Cancel and Help.

    void SkinLabels(Ids ids);
    void SkinNotes(Ids ids);
    void SkinButtons(Ids ids);
    void ShowText(unsigned id, const std::string& text);

    const platform::MessageMap& GetMessageMap() const override;

    ASG_Orchestrator& settings_;

private:
    bool OnInitDialog() override;
    void LayoutControls() override;
    void OnSettingsChanged(STG_Orchestrator* orchestrator) override;
    void OnSettingsFailed(STG_Orchestrator* orchestrator) override;
    void OnDestroy();

    bool controls_ready_ = false;
};
