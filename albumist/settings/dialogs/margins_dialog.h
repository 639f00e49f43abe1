// The dialog in which a person sets the margins of the album's pages, by numbers or by presets. A
// number counts when its field is left.
#pragma once

#include <array>
#include <optional>

#include "albumist/foundation/scaled_value.h"
#include "albumist/settings/dialogs/settings_dialog.h"
#include "albumist/settings/printer/values.h"

class ASG_MarginsPreview;

class DLG_MarginsDlg : public DLG_SettingsDialog {
public:
    DLG_MarginsDlg(ASG_Orchestrator& settings, platform::WindowHandle parent);

    bool PreTranslateMessage(platform::Message& message) override;

private:
    void SkinControls() override;
    void AddToLayout(CL_Container& column) override;
    void AddPresets(CL_Container& column);
    void AddFields(CL_Container& grid, ASG_Side first);

    void ShowSettings() override;
    void UpdateValues();
    void UpdateLabels();

    const platform::MessageMap& GetMessageMap() const override;
    void DoDataExchange(platform::DataExchange& data) override;
    void OnFieldFocused(uint32_t field);
    void OnFieldEntered(platform::WParam field, platform::LParam);
    void OnPreset(uint32_t button);
    void OnEqualise(uint32_t button);

    std::array<UT_ScaledValue, 4> values_; // By side.
    std::string unit_;
    std::optional<ASG_Side> edited_; // Whose field had the focus last.
    ASG_MarginsPreview* preview_ = nullptr;
};
