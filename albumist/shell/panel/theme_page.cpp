#include "albumist/shell/panel/theme_page.h"

#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/preferences.h"
#include "albumist/language/panel.h"
#include "albumist/shell/panel/panel_controls.h"
#include "albumist/toolkit/lists/list_box.h"

using namespace platform;
using namespace panel;

namespace {

constexpr PanelItem theme_page_items[] = {
    {IDC_THEMES_HEADING, label, {0, 0, 0, 3}}, {IDC_THEMES_NOTE, label, {0, 3, 0, 3}},
    {IDC_THEMES, own, {.top = 3}, 1},          {IDC_KEEP_MANUAL_CHANGES, check, {.top = 6}},
    {IDC_AFFECT_LAYOUT, check, {.top = 6}},
};

constexpr Size theme_icon_size = {200, 80};
constexpr int theme_name_height = 30;

} // namespace

AB_ThemePage::AB_ThemePage() : AB_PanelPage(IDD_THEMES_PAGE, theme_page_items) {}

const MessageMap& AB_ThemePage::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_DESTROY, &AB_ThemePage::OnDestroy>(),
        OnControl<&AB_ThemePage::OnThemeChosen>(LBN_SELCHANGE, IDC_THEMES),
    };
    static const MessageMap map = {entries, &AB_PanelPage::GetMessageMap()};
    return map;
}

// The rows have their height before the pictures come, so that nothing jumps.
void AB_ThemePage::OnControlsBuilt() {
    list_ = VQK_SkinControl<VQK_ListBox>(*this, window(), IDC_THEMES, GetUIFontDesc());
    list_->SetItemHeight(theme_name_height + theme_icon_size.height);
}

void AB_ThemePage::OnDestroy() {
    icon_loaders_.clear();
    Default();
}

void AB_ThemePage::Refresh(AO_ArtOrchestrator& art) {
    if (std::exchange(listed_edition_, art.edition()) != art.edition())
        RefreshThemeList(art);
    RefreshThemeSelection(art);
    RefreshChecks();
}

void AB_ThemePage::RefreshThemeList(AO_ArtOrchestrator& art) {
    icon_loaders_.clear();
    list_->ResetContent();
    for (const std::string& name : art.GetThemeNames()) {
        list_->AddString(name);
        const std::string path = art.GetThemeIconPath(name);
        if (path.empty())
            continue;
        icon_loaders_.emplace_back().Load(
            {.path = path, .box = theme_icon_size}, [this, name](RC_Ptr<VWDC_Image> icon) {
                list_->SetItemImage(name, std::move(icon), VQK_Align::centre, VQK_Align::end);
            });
    }
}

void AB_ThemePage::RefreshThemeSelection(const AO_ArtOrchestrator& art) {
    last_choice_.name = art.ReadThemeFromAlbum();
    const int row = list_->FindStringExact(last_choice_.name);
    if (list_->GetCurSel() != row)
        list_->SetCurSel(row);
}

// A box that the person has ticked for the next theme stays so, unless the preference has changed.
void AB_ThemePage::RefreshChecks() {
    const APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    const auto follow = [&](unsigned box, bool& known, bool preferred) {
        if (std::exchange(known, preferred) != preferred)
            ShowCheck(Item(box), preferred);
    };
    follow(IDC_AFFECT_LAYOUT, last_choice_.affects_layout, preferences.GetAffectPhotoLayout());
    follow(IDC_KEEP_MANUAL_CHANGES, last_choice_.keeps_manual_changes,
           preferences.GetPreserveManualChanges());
}

void AB_ThemePage::OnThemeChosen() {
    const ThemeChoice choice = {list_->GetText(list_->GetCurSel()),
                                IsChecked(Item(IDC_AFFECT_LAYOUT)),
                                IsChecked(Item(IDC_KEEP_MANUAL_CHANGES))};
    if (choice.name.empty() || std::exchange(last_choice_, choice) == choice)
        return;
    APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    preferences.SetAffectPhotoLayout(choice.affects_layout);
    preferences.SetPreserveManualChanges(choice.keeps_manual_changes);
    AO_ArtOrchestrator::Current()->SetTheme(choice.name, choice.affects_layout,
                                            choice.keeps_manual_changes);
}
