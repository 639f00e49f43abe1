// The commands of the main window that belong to its control panel.
#include <utility>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_printing.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/commands.h"
#include "albumist/language/views.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/special_printer.h"
#include "albumist/settings/printer/texts.h"
#include "albumist/shell/panel/frame_windows.h"
#include "albumist/toolkit/look/services.h"
#include "albumist/views/album_view.h"
#include "albumist/views/frame_messages.h"
#include "platform/classes/application.h"
#include "platform/classes/command_ids.h"
#include "platform/controls/calls.h"
#include "platform/shell/execute.h"
#include "platform/windows/host.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/system.h"

using namespace platform;

namespace {

constexpr uint32_t WM_SHOW_PENDING_MESSAGE = WM_USER + 100; // w: the field that it is about.

struct SettingSwitch {
    uint32_t command;
    bool (ASG_Orchestrator::*get)();
    void (ASG_Orchestrator::*set)(bool);
};
constexpr SettingSwitch setting_switches[] = {
    {ID_FRONT_COVER, &ASG_Orchestrator::HasFrontCover, &ASG_Orchestrator::SetFrontCover},
    {ID_BACK_COVER, &ASG_Orchestrator::HasBackCover, &ASG_Orchestrator::SetBackCover},
    {ID_PAGE_NUMBERS, &ASG_Orchestrator::GetPageNumbering, &ASG_Orchestrator::SetPageNumbering},
};

const SettingSwitch& SwitchOf(uint32_t command) {
    return *std::ranges::find(setting_switches, command, &SettingSwitch::command);
}

// The album, if it is of the kind whose pages a person lays out.
AB_AlbumDoc* GetFreeLayoutAlbum() {
    AB_AlbumDoc* album = GetShownAlbum();
    return album && album->IsModeLayout() ? album : nullptr;
}

} // namespace

const MessageMap& AB_ControlBarFrame::GetMessageMap() const {
    using Frame = AB_ControlBarFrame;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &Frame::OnCreate>(),
        OnMessage<WM_DESTROY, &Frame::OnDestroy>(),
        OnMessage<WM_SIZE, &Frame::OnSize>(),
        OnMessage<WM_ENABLE, &Frame::OnEnable>(),
        OnMessage<WM_IDLEUPDATECMDUI, &Frame::OnIdleUpdateCmdUI>(),
        OnMessage<WM_HELP, &Frame::OnHelpInfo>(),
        OnMessage<WM_SETTINGCHANGE, &Frame::OnSettingChange>(),
        OnMessage<WM_SHOW_PENDING_MESSAGE, &Frame::OnShowPendingMessage>(),
        OnRegisteredMessage<&Frame::OnEditText>(AV_edit_text_message),

        OnCommand<&Frame::ShowPanelPage>(IDC_PHOTOS_TAB),
        OnCommand<&Frame::ShowPanelPage>(IDC_ALBUM_TAB),
        OnCommand<&Frame::ShowPanelPage>(IDC_PAPER_TAB),
        OnCommand<&Frame::ShowPanelPage>(IDC_ART_TAB),
        OnCommand<&Frame::ShowPanelPage>(IDC_TEXT_TAB),
        OnCommand<&Frame::ShowPanelPage>(IDC_PRINT_TAB),
        OnCommand<&Frame::OnShowPrintPage>(ID_SHOW_PRINT_PAGE),
        OnCommand<&Frame::ShowArtPage>(IDC_THEMES_TAB),
        OnCommand<&Frame::ShowArtPage>(IDC_PAGE_BORDERS_TAB),
        OnCommand<&Frame::ShowArtPage>(IDC_PHOTO_FRAMES_TAB, IDC_CLIP_ART_TAB),

        OnCommand<&Frame::OnTogglePanel>(IDC_COLLAPSE_PANEL),
        OnCommand<&Frame::OnTogglePanel>(IDC_EXPAND_PANEL),
        OnCommand<&Frame::OnTogglePanel>(ID_VIEW_SIDE_PANEL),
        OnUpdateCommand<&Frame::OnUpdateTogglePanel>(ID_VIEW_SIDE_PANEL),
        OnCommand<&Frame::OnToggleTabBar>(IDC_NARROW_TABS),
        OnCommand<&Frame::OnToggleTabBar>(IDC_WIDEN_TABS),
        OnCommand<&Frame::OnToggleTabBar>(ID_VIEW_TAB_NAMES),
        OnUpdateCommand<&Frame::OnUpdateToggleTabBar>(ID_VIEW_TAB_NAMES),

        OnCommand<&Frame::OnLayouts>(IDC_LAYOUTS_BUTTON),
        OnUpdateCommand<&Frame::OnUpdateLayouts>(IDC_LAYOUTS_BUTTON),
        OnCommand<&Frame::OnAppendPage>(IDC_ADD_PAGE_BUTTON),
        OnUpdateCommand<&Frame::OnUpdateAppendPage>(IDC_ADD_PAGE_BUTTON),
        OnCommand<&Frame::OnAppendPage>(ID_ADD_PAGE),
        OnUpdateCommand<&Frame::OnUpdateAppendPage>(ID_ADD_PAGE),
        OnCommand<&Frame::OnPhotoSize>(IDC_PHOTO_SIZE_BUTTON),
        OnUpdateCommand<&Frame::OnUpdatePhotoSize>(IDC_PHOTO_SIZE_BUTTON),
        OnCommand<&Frame::OnSelectAll>(IDC_SELECT_ALL_BUTTON),
        OnCommand<&Frame::OnSelectAll>(ID_SELECT_ALL),
        OnCommand<&Frame::OnClearSelection>(IDC_SELECT_NONE_BUTTON),
        OnUpdateCommand<&Frame::OnUpdateClearSelection>(IDC_SELECT_NONE_BUTTON),
        OnCommand<&Frame::OnClearSelection>(ID_SELECT_NONE),
        OnUpdateCommand<&Frame::OnUpdateClearSelection>(ID_SELECT_NONE),

        OnCommand<&Frame::OnToggleSetting>(ID_FRONT_COVER, ID_PAGE_NUMBERS),
        OnUpdateCommand<&Frame::OnUpdateToggleSetting>(ID_FRONT_COVER, ID_PAGE_NUMBERS),
        OnCommand<&Frame::OnPrint>(ID_FILE_PRINT),
    };
    static const MessageMap map = {entries, &AB_MainFrame::GetMessageMap()};
    return map;
}

// ---- The bars

// Enter prints then, and Tab leads to what else can be chosen.
void AB_ControlBarFrame::OnShowPrintPage() {
    ShowPanelPage(IDC_PRINT_TAB);
    SetFocus(windows_->print_page.Item(ID_FILE_PRINT));
}

void AB_ControlBarFrame::OnTogglePanel() {
    if (IsShown(windows_->panel_bar))
        SwitchBars(windows_->panel_bar, windows_->collapsed_panel_bar);
    else
        SwitchBars(windows_->collapsed_panel_bar, windows_->panel_bar);
}

void AB_ControlBarFrame::OnUpdateTogglePanel(CCmdUI& state) {
    state.SetCheck(IsShown(windows_->panel_bar));
}

void AB_ControlBarFrame::OnToggleTabBar() {
    if (IsShown(windows_->tab_bar))
        SwitchBars(windows_->tab_bar, windows_->narrow_tab_bar);
    else
        SwitchBars(windows_->narrow_tab_bar, windows_->tab_bar);
}

void AB_ControlBarFrame::OnUpdateToggleTabBar(CCmdUI& state) {
    state.SetCheck(IsShown(windows_->tab_bar));
}

// ---- The action bar

void AB_ControlBarFrame::OnAppendPage() {
    const ici::Root page = GetActiveAlbumDoc().pages().InsertPage();
    GetActiveAlbumDoc().Checkpoint();
    GetAlbumView()->ShowNewPage(page);
}

// An album grows by whole sheets.
void AB_ControlBarFrame::OnUpdateAppendPage(CCmdUI& state) {
    const AB_AlbumDoc* album = GetFreeLayoutAlbum();
    state.Enable(album != nullptr);
    if (!album)
        return;
    ASG_Orchestrator& settings = *album->settings();
    const int count = settings.GetPagesPerSide() * (settings.IsDuplexOn() ? 2 : 1);
    state.SetText(count == 1 ? ASG_Text(IDS_ADD_ONE_PAGE) : ASG_Text(IDS_ADD_PAGES, {count}));
}

void AB_ControlBarFrame::OnLayouts() {
    windows_->layouts_popup->Open();
}

void AB_ControlBarFrame::OnUpdateLayouts(CCmdUI& state) {
    const bool usable = GetFreeLayoutAlbum() && !GetPagesOfSelection(*GetAlbumView()).empty();
    state.Enable(usable);
    if (!usable)
        ShowControl(*windows_->layouts_popup, false);
}

void AB_ControlBarFrame::OnPhotoSize() {
    DestroyWindow(*windows_->photo_size_popup); // One that is about to close.
    windows_->photo_size_popup->Open();
}

// The size is one of the layout, which has no say on a page that was arranged by hand.
void AB_ControlBarFrame::OnUpdatePhotoSize(CCmdUI& state) {
    const ScriptObjects pages =
        GetFreeLayoutAlbum() ? GetPagesOfSelection(*GetAlbumView()) : ScriptObjects();
    state.Enable(!pages.empty() &&
                 script::call<bool>("ALB_page_layout_is_assisted", pages.front()));
}

// The view gets the keys, so that Delete acts on the selection.
void AB_ControlBarFrame::OnSelectAll() {
    SetFocus(*GetAlbumView());
    GetAlbumView()->SelectAll(true);
}

void AB_ControlBarFrame::OnClearSelection() {
    GetAlbumView()->ClearSelection(true);
}

void AB_ControlBarFrame::OnUpdateClearSelection(CCmdUI& state) {
    state.Enable(!GetAlbumView()->GetSelectedItems().empty());
}

// ---- Covers, page numbers and printing

void AB_ControlBarFrame::OnToggleSetting(uint32_t command) {
    const SettingSwitch& setting = SwitchOf(command);
    ChangeAlbumSettings(
        [&](ASG_Orchestrator& settings) { (settings.*setting.set)(!(settings.*setting.get)()); });
}

void AB_ControlBarFrame::OnUpdateToggleSetting(CCmdUI& state) {
    const AB_AlbumDoc* album = GetFreeLayoutAlbum();
    state.Enable(album != nullptr);
    state.SetCheck(album && (album->settings()->*SwitchOf(state.id).get)());
}

// Whoever presses again before the command has come to its end, or just then, wants one print. Nor
// does a stroke of Enter that was meant for the last of its messages print once more.
void AB_ControlBarFrame::OnPrint() {
    const uint64_t now = GetHost().Now();
    const int32_t waited = static_cast<int32_t>(static_cast<uint32_t>(now) - GetMessageTime());
    if (print_ended_ &&
        static_cast<int64_t>(now - *print_ended_) - waited <= system_metrics.double_click)
        return;
    if (GetFocus() == windows_->print_page.Item(ID_FILE_PRINT))
        SetFocus(*GetAlbumView());
    GetActiveAlbumDoc().printing().Print();
    print_ended_ = GetHost().Now();
}

// ---- Messages

// F1 anywhere in the panel is about the page in sight, which is the topic of its template.
bool AB_ControlBarFrame::OnHelpInfo() {
    if (!IsChild(window(), GetFocus()))
        return AB_MainFrame::OnHelpInfo();
    for (const AB_PanelPage* page : windows_->panel_bar.parts())
        if (IsShown(*page))
            VQK_GetServices().ShowHelp(page->template_id(), HH_HELP_CONTEXT);
    return true;
}

void AB_ControlBarFrame::OnEditText(WParam place, LParam parent) {
    ShowPanelPage(IDC_TEXT_TAB);
    if (parent)
        windows_->text_page.BeginEdit(*FromLParam<const ici::Value>(parent),
                                      AV_UnpackTextPosition(place));
}

void AB_ControlBarFrame::ShowMessageLater(std::string text, WindowHandle field) {
    pending_message_ = std::move(text);
    PostMessage(window(), WM_SHOW_PENDING_MESSAGE, field);
}

void AB_ControlBarFrame::OnShowPendingMessage(WParam field, LParam) {
    if (pending_message_.empty())
        return;
    AfxMessageBox(std::exchange(pending_message_, {}), MB_OK);
    if (IsWindowVisible(field)) {
        SelectAllInField(field);
        SetFieldModified(field, true); // It was not taken.
        SetFocus(field);
    }
}

void AB_ControlBarFrame::OnSettingChange(WParam, LParam section) {
    AB_MainFrame::OnSettingChange();
    const std::string_view changed = section ? FromLParam<const char>(section) : "";
    AB_AlbumDoc* album = GetShownAlbum();
    if (album && changed == "devices") {
        album->PrintersChanged();
    } else if (changed == "jobs") {
        UpdateControls();
        AlbumStatusChanged();
    }
}
