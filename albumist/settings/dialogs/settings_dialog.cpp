#include "albumist/settings/dialogs/settings_dialog.h"

#include "albumist/settings/orchestrator.h"
#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/statics/static.h"

using namespace platform;

namespace {

constexpr intptr_t settings_failed = -1;

} // namespace

DLG_SettingsDialog::DLG_SettingsDialog(unsigned template_id, ASG_Orchestrator& settings,
                                       WindowHandle parent)
    : VQK_FormDialog(template_id, parent), settings_(settings) {}

DLG_SettingsDialog::~DLG_SettingsDialog() {
    settings_.UnregisterControlSet(this);
}

const MessageMap& DLG_SettingsDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_DESTROY, &DLG_SettingsDialog::OnDestroy>(),
    };
    static const MessageMap map = {entries, &VQK_FormDialog::GetMessageMap()};
    return map;
}

bool DLG_SettingsDialog::Run() {
    settings_.Checkpoint();
    bool confirmed = false;
    try {
        confirmed = DoModal() == IDOK;
    } catch (...) {
        settings_.RestoreCheckpoint();
        throw;
    }
    if (!confirmed) {
        settings_.RestoreCheckpoint();
        return false;
    }
    settings_.DiscardCheckpoint();
    return settings_.CommitSettings();
}

bool DLG_SettingsDialog::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    VQK_FormDialog::OnInitDialog();
    SkinButtonRow();
    SkinControls();

    settings_.RegisterControlSet(this);
    settings_.ApplyChanges(); // Through the orchestrator, which knows what to do about failures.
    controls_ready_ = true;
    LayoutControls();
    return true;
}

void DLG_SettingsDialog::LayoutControls() {
    if (!controls_ready_)
        return;
    CL_Container root(CL_Kind::column, window());
    CL_Container& column = root.AddContainer(CL_Kind::column, 0, {15, 15, 15, 10});
    AddToLayout(column);
    AddButtonRow(column, {.top = 10});
    CL_FitAndCentreDialog(root, window());
}

void DLG_SettingsDialog::SkinLabels(Ids ids) {
    for (unsigned id : ids)
        VQK_SkinControl<VQK_Static>(*this, window(), id, GetUIFontDesc());
}

void DLG_SettingsDialog::SkinNotes(Ids ids) {
    for (unsigned id : ids) {
        VQK_SkinControl<VQK_Static>(*this, window(), id, GetUIFontDesc(),
                                    VQK_StaticLook{.text = skins::slate});
    }
}

void DLG_SettingsDialog::SkinButtons(Ids ids) {
    for (unsigned id : ids)
        VQK_SkinControl<VQK_Button>(*this, window(), id, GetUIFontDesc(), VQK_push_button);
}

// A field that is given the text it has would lose its selection.
void DLG_SettingsDialog::ShowText(unsigned id, const std::string& text) {
    if (platform::GetWindowText(Item(id)) != text)
        platform::SetWindowText(Item(id), text);
}

void DLG_SettingsDialog::OnSettingsChanged(STG_Orchestrator*) {
    const VQK_RedrawLock lock(*this);
    ShowSettings();
}

void DLG_SettingsDialog::OnSettingsFailed(STG_Orchestrator*) {
    EndDialog(settings_failed);
}

void DLG_SettingsDialog::OnDestroy() {
    controls_ready_ = false;
    settings_.UnregisterControlSet(this);
    Default();
}
