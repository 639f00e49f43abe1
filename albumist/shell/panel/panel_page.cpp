#include "albumist/shell/panel/panel_page.h"

#include "albumist/document/album_doc.h"
#include "albumist/foundation/text.h"
#include "albumist/language/panel.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/panel/panel_controls.h"
#include "platform/classes/exception.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

AB_PanelPage::AB_PanelPage(unsigned template_id, PanelItems items, std::vector<AB_PanelPage*> parts)
    : AB_ReroutingDialog(template_id), items_(items), parts_(std::move(parts)) {}

void AB_PanelPage::CreateIn(VQK_Root& root, WindowHandle parent, const VQK_FrameIds* background) {
    AttachChild(root, background);
    if (!Create(template_id(), parent))
        throw CResourceException();
    SkinPanelItems(root, window(), items_);
    for (AB_PanelPage* part : parts_)
        part->CreateIn(root, window());
    OnControlsBuilt();
    OrderPanelItems(window(), items_);
}

// What was typed in a field is taken when it is left.
bool AB_PanelPage::HandleCommand(WParam wparam, LParam lparam) {
    const bool handled = AB_ReroutingDialog::HandleCommand(wparam, lparam);
    if (HighWord(wparam) == EN_KILLFOCUS)
        SetFieldModified(static_cast<WindowHandle>(lparam), false);
    return handled;
}

void AB_PanelPage::AddToLayout(CL_Container& container) const {
    AddPanelItems(container.AddContainer(CL_Kind::column, window(), {}, 1), window(), items_,
                  parts_);
}

WindowHandle AB_PanelPage::Item(unsigned id) const {
    WindowHandle control = GetDlgItem(window(), id);
    for (auto part = parts_.begin(); !control && part != parts_.end(); ++part)
        control = (*part)->Item(id);
    return control;
}

void AB_PanelPage::ShowOnlyPart(const AB_PanelPage* shown) {
    for (const AB_PanelPage* part : parts_)
        ShowControl(*part, part == shown);
}

AB_AlbumDoc* GetShownAlbum() {
    AB_AlbumDoc* album = GetActiveAlbumDoc();
    return album && album->settings() ? album : nullptr;
}

void CommitAlbumSettings() {
    if (AB_AlbumDoc* album = GetShownAlbum(); album && album->settings()->CommitSettings())
        album->Checkpoint();
}

void ChangeAlbumSettings(const std::function<void(ASG_Orchestrator&)>& change) {
    if (const AB_AlbumDoc* album = GetShownAlbum()) {
        change(*album->settings());
        CommitAlbumSettings();
    }
}

void ChooseAlbumSetting(int (ASG_Orchestrator::*get)(), void (ASG_Orchestrator::*set)(int),
                        int value) {
    const AB_AlbumDoc* album = GetShownAlbum();
    if (!album)
        return;
    ASG_Orchestrator& settings = *album->settings();
    const int before = (settings.*get)();
    if (value == before)
        return;
    (settings.*set)(value);
    if ((settings.*get)() != before)
        CommitAlbumSettings();
}

std::string DescribeChosenPrinter(ASG_Orchestrator& settings) {
    const auto index = static_cast<size_t>(settings.GetPrinterIndex());
    const ASG_Names& names = settings.GetPrinterNames();
    const std::string name = index < names.size() ? names[index] : std::string();
    if (!settings.IsPrinterAway())
        return name;
    return UT_SubstituteParams(LoadText(IDS_PRINTER_AWAY), name);
}
