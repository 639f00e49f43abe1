#include "albumist/shell/panel/control_bar_frame.h"

#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_doc.h"
#include "albumist/language/views.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/panel/frame_windows.h"
#include "albumist/shell/panel/selection.h"
#include "albumist/toolkit/lists/list_pane.h"
#include "albumist/views/album_view.h"
#include "platform/controls/calls.h"

using namespace platform;

namespace {

// A hidden bar is laid out for the height of the one that stands in its place.
int HeightOfPair(const AB_PanelBar& bar, const AB_PanelBar& twin) {
    return GetWindowRect(IsShown(bar) ? bar : twin).height();
}

bool IsPress(uint32_t message) {
    constexpr uint32_t presses[] = {WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, WM_RBUTTONDOWN,
                                    WM_NCLBUTTONDOWN, WM_KEYDOWN};
    return std::ranges::count(presses, message) > 0;
}

// An accent comes as VK_PACKET, before its letter.
bool IsBetweenLetters(const Message& message) {
    constexpr WParam keys[] = {VK_SPACE, VK_BACK, VK_SHIFT, VK_CONTROL, VK_CAPITAL, VK_PACKET};
    return message.message == WM_KEYDOWN && std::ranges::count(keys, message.wparam) > 0;
}

bool HasWordsToPaste() {
    return !AB_AlbumDoc::IsDropAcceptable() &&
           std::ranges::count(GetClipboardFormats(), CF_TEXT) > 0;
}

bool IsOnlyOneTextSelected(const AB_AlbumView& view) {
    return view.GetSelectedItems().size() == 1 && GetSelectedTexts(view).size() == 1;
}

// While the editor is in sight, a person clicks on a page and types or pastes words, or clicks on a
// text to correct it or to type it anew.
bool IsForEditor(const Message& message, const AB_AlbumView& view) {
    if (message.message == WM_CHAR)
        return message.wparam >= ' ';
    if (message.message != WM_KEYDOWN)
        return false;
    const bool with_control = GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) >= 0;
    switch (message.wparam) {
    case VK_BACK:
    case VK_LEFT:
    case VK_RIGHT:
    case VK_UP:
    case VK_DOWN:
    case VK_HOME:
    case VK_END:
        return IsOnlyOneTextSelected(view);
    case 'V':
        return with_control && HasWordsToPaste();
    case 'A':
        return with_control && GetKeyState(VK_SHIFT) >= 0 && IsOnlyOneTextSelected(view);
    default:
        return false;
    }
}

bool IsDeleting(WParam key) {
    return key == VK_DELETE || key == VK_BACK;
}

bool IsOnlyClipArtSelected(const AB_AlbumView& view) {
    return GetSelectedObjects(view, ArtKind::clipart).size() == view.GetSelectedItems().size();
}

// In a list a person may mean a letter that was typed to find something, or the frame that was just
// chosen, and not the photo in it. Clip art goes as it came.
bool IsForPages(WParam key, WindowHandle control, const AB_AlbumView& view) {
    const auto code = static_cast<uint32_t>(SendMessage(control, WM_GETDLGCODE));
    if (IsDeleting(key))
        return code & DLGC_BUTTON || (!(code & DLGC_WANTCHARS) && IsOnlyClipArtSelected(view));
    const bool moves = key == VK_PRIOR || key == VK_NEXT || key == VK_HOME || key == VK_END;
    return moves && !(code & DLGC_WANTARROWS);
}

} // namespace

AB_ControlBarFrame::AB_ControlBarFrame() : windows_(std::make_unique<Windows>()) {}

// The windows go while their objects are still there.
AB_ControlBarFrame::~AB_ControlBarFrame() {
    DestroyNow();
}

const RuntimeClass& AB_ControlBarFrame::GetRuntimeClass() const {
    return RuntimeClassOf<AB_ControlBarFrame>();
}

// ---- Its life

int AB_ControlBarFrame::OnCreate(CreateStruct& creation) {
    if (const int result = AB_MainFrame::OnCreate(creation))
        return result;
    Windows& all = *windows_;
    // The first bar is the outermost.
    for (AB_PanelBar* bar : {&all.tab_bar, &all.narrow_tab_bar, &all.panel_bar,
                             &all.collapsed_panel_bar, &all.action_bar})
        bar->CreateIn(*this, window());
    ShowControl(all.commands, true);
    ShowControl(all.narrow_commands, true);

    const WindowHandle layouts_button = all.action_bar.Item(IDC_LAYOUTS_BUTTON);
    SetWindowText(layouts_button, GetWindowText(layouts_button) + "...");
    all.layouts_popup.emplace(*GetAlbumView(), layouts_button);
    all.photo_size_popup.emplace(*GetAlbumView(), all.action_bar.Item(IDC_PHOTO_SIZE_BUTTON));
    has_panel_ = true;
    return 0;
}

void AB_ControlBarFrame::InitialUpdateFrame(CDocument& document, bool visible) {
    const VQK_RedrawLock lock(*this);
    const ScopedValue modified = document.KeepModifiedFlag();
    Windows& all = *windows_;
    all.art_page.SelectTab(IDC_THEMES_TAB);
    all.start_page.RefreshAutoCorrectCheck();
    SelectPanelPage(IDC_PHOTOS_TAB);
    SwitchBars(all.narrow_tab_bar, all.tab_bar);
    SwitchBars(all.collapsed_panel_bar, all.panel_bar);

    AB_MainFrame::InitialUpdateFrame(document, visible);
    RefreshSettings();
    UpdateControls();
}

void AB_ControlBarFrame::OnDestroy() {
    has_panel_ = false;
    for (STG_Orchestrator* orchestrator : Orchestrators())
        orchestrator->UnregisterControlSet(this);
    AB_MainFrame::OnDestroy();
}

// The floating chooser waits for a dialog together with the main window.
void AB_ControlBarFrame::OnEnable(bool enabled) {
    if (has_panel_)
        EnableWindow(*windows_->layouts_popup, enabled);
    Default();
}

// ---- Following the album

std::vector<STG_Orchestrator*> AB_ControlBarFrame::Orchestrators() const {
    std::vector<STG_Orchestrator*> orchestrators = {AO_ArtOrchestrator::Current()};
    if (const auto* album = dynamic_cast<AB_AlbumDoc*>(GetActiveDocument())) {
        orchestrators.push_back(album->settings());
        for (CView* view : album->views())
            orchestrators.push_back(dynamic_cast<AB_AlbumView*>(view));
    }
    std::erase(orchestrators, nullptr);
    return orchestrators;
}

// An album that is opened, or rebuilt after a failure, comes with settings of its own. The views
// still show the one before, so the selection has to wait.
void AB_ControlBarFrame::RefreshSettings() {
    const AB_AlbumDoc* album = GetShownAlbum();
    if (!has_panel_ || !album)
        return;
    for (STG_Orchestrator* orchestrator : Orchestrators())
        orchestrator->RegisterControlSet(this);
    selection_outdated_ = true;
    album->settings()->ApplyChanges();
}

void AB_ControlBarFrame::UpdateControls() {
    if (!has_panel_ || !GetShownAlbum())
        return;
    const VQK_RedrawLock lock(*this);
    windows_->print_page.UpdateControls();
    if (selection_outdated_)
        OnSettingsChanged(nullptr);
    else
        RefreshLayoutsPopup();
}

void AB_ControlBarFrame::OnIdleUpdateCmdUI(WParam wparam, LParam lparam) {
    if (selection_outdated_)
        OnSettingsChanged(nullptr);
    AB_MainFrame::OnIdleUpdateCmdUI(wparam, lparam);
}

void AB_ControlBarFrame::OnSettingsChanged(STG_Orchestrator* orchestrator) {
    if (!has_panel_ || !GetShownAlbum())
        return;
    const VQK_RedrawLock lock(*this);
    if (auto* settings = dynamic_cast<ASG_Orchestrator*>(orchestrator))
        ShowSettings(*settings);
    else
        ShowSelection();
    RefreshLayoutsPopup();
    LayoutPanelBar();
}

void AB_ControlBarFrame::OnSettingsFailed(STG_Orchestrator*) {
    DestroyWindow(*windows_->layouts_popup);
}

void AB_ControlBarFrame::ShowSettings(ASG_Orchestrator& settings) {
    Windows& all = *windows_;
    all.album_page.Refresh(settings);
    all.paper_page.Refresh(settings);
    all.print_page.Refresh(settings);
    if (IsShown(all.art_page) && !selection_outdated_)
        all.art_page.Refresh(); // Each kind of album has its own theme.
    all.action_bar.UpdateDialogControls(*this, false);
    LayoutActionBar();
}

void AB_ControlBarFrame::ShowSelection() {
    selection_outdated_ = false;
    const AB_AlbumView& view = *GetAlbumView();
    windows_->text_page.SetSelectionList(GetSelectedParents(view), GetSelectedTexts(view));
    if (IsShown(windows_->art_page))
        windows_->art_page.Refresh();
}

void AB_ControlBarFrame::RefreshLayoutsPopup() {
    if (!has_panel_)
        return;
    windows_->layouts_popup->Refresh();
    windows_->photo_size_popup->Refresh();
}

// ---- What was typed is taken over before anything else happens to the album

// Text waits for half a second.
void AB_ControlBarFrame::CommitPendingText() {
    if (has_panel_)
        windows_->text_page.CommitPendingText();
}

WindowHandle AB_ControlBarFrame::GetTypedField() const {
    const WindowHandle field = GetFocus();
    const bool is_field =
        has_panel_ && IsChild(windows_->panel_bar, field) && GetClassName(field) == "Edit";
    return is_field && IsFieldModified(field) ? field : WindowHandle();
}

// A number waits until its field is left. The page hears that now, though the focus stays.
bool AB_ControlBarFrame::CommitTyping() {
    CommitPendingText();
    const WindowHandle field = GetTypedField();
    if (field)
        VQK_TellParent(field, EN_KILLFOCUS);
    if (pending_message_.empty())
        return true;
    // Its message is on its way. The field is left first, or it would complain again when the
    // message takes the focus.
    if (field)
        SetFocus(*GetAlbumView());
    return false;
}

bool AB_ControlBarFrame::IsProgramCommand(uint32_t id) {
    constexpr uint32_t first_program_command = 0x8000;
    return id >= first_program_command;
}

bool AB_ControlBarFrame::OnCmdMsg(const CommandMessage& command) {
    // The album does not know yet of what is being typed, and would have nothing to save.
    if (command.kind == MessageKind::update && command.id == ID_FILE_SAVE &&
        (GetTypedField() || (has_panel_ && windows_->text_page.IsCommitPending()))) {
        command.state->Enable(true);
        return true;
    }
    const bool is_given = command.kind == MessageKind::command && !command.only_ask;
    return (is_given && IsProgramCommand(command.id) && !CommitTyping()) ||
           AB_MainFrame::OnCmdMsg(command);
}

void AB_ControlBarFrame::OfferKeyToPages(Message& message) {
    // Words are never for a button, and the spaces between them are not to press it.
    if (IsPress(message.message) && !IsBetweenLetters(message))
        is_writing_ = false;
    const bool is_letter = message.message == WM_CHAR && message.wparam > ' ';
    const bool is_space = message.message == WM_KEYDOWN && message.wparam == VK_SPACE;
    if ((is_letter || (is_space && is_writing_)) && GetClassName(message.window) == "Button")
        message.window = *GetAlbumView();
    is_writing_ |= is_letter && dynamic_cast<AB_AlbumView*>(FromHandle(message.window));
    if (message.message != WM_KEYDOWN || !has_panel_ || !IsChild(window(), message.window) ||
        dynamic_cast<AB_AlbumView*>(FromHandle(message.window)))
        return;
    // Beside a text a person may mean a letter of it, and beside the sheets to print one of them.
    const bool is_for_panel =
        IsDeleting(message.wparam) &&
        (IsWindowVisible(windows_->text_page.GetEditor()) || IsWindowVisible(windows_->print_page));
    if (!is_for_panel && IsForPages(message.wparam, GetFocusedControl(), *GetAlbumView()))
        message.window = *GetAlbumView();
}

// Who believes to be writing takes back a letter, and not the page that is selected.
bool AB_ControlBarFrame::TakeBackLetter(const Message& message) const {
    return is_writing_ && message.message == WM_KEYDOWN && message.wparam == VK_BACK &&
           dynamic_cast<AB_AlbumView*>(FromHandle(message.window));
}

// The bars know the keys of dialogs by themselves.
bool AB_ControlBarFrame::LeavePagesByTab(const Message& message) const {
    if (message.message != WM_KEYDOWN || message.wparam != VK_TAB || GetKeyState(VK_CONTROL) < 0 ||
        !dynamic_cast<AB_AlbumView*>(FromHandle(message.window)))
        return false;
    FocusControl(GetNextDlgTabItem(window(), message.window, GetKeyState(VK_SHIFT) < 0));
    return true;
}

bool AB_ControlBarFrame::PreTranslateMessage(Message& message) {
    if (!has_panel_)
        return AB_MainFrame::PreTranslateMessage(message);
    const AB_TextEditDialog& text_page = windows_->text_page;
    if (IsPress(message.message) && !IsChild(text_page, message.window))
        CommitPendingText();
    if (IsWindowVisible(text_page.GetEditor()) &&
        dynamic_cast<AB_AlbumView*>(FromHandle(message.window)) &&
        IsForEditor(message, *GetAlbumView())) {
        message.window = text_page.GetEditor();
        SetFocus(message.window);
    }
    OfferKeyToPages(message);
    return TakeBackLetter(message) || LeavePagesByTab(message) ||
           AB_MainFrame::PreTranslateMessage(message);
}

// ---- Pages and bars

void AB_ControlBarFrame::SelectPanelPage(uint32_t tab) {
    Windows& all = *windows_;
    const std::pair<uint32_t, const AB_PanelPage&> pages[] = {
        {IDC_PHOTOS_TAB, all.start_page}, {IDC_ALBUM_TAB, all.album_page},
        {IDC_PAPER_TAB, all.paper_page},  {IDC_ART_TAB, all.art_page},
        {IDC_TEXT_TAB, all.text_page},    {IDC_PRINT_TAB, all.print_page}};
    for (const auto& [id, page] : pages) {
        // A field that is left counts, and a hidden one must not take the keys.
        if (id != tab && IsChild(page, GetFocusedControl()))
            SetFocus(*GetAlbumView());
        ShowControl(page, id == tab);
        ShowCheck(all.tab_bar.Item(id), id == tab);
        ShowCheck(all.narrow_tab_bar.Item(id), id == tab);
    }
}

void AB_ControlBarFrame::ShowPanelPage(uint32_t tab) {
    const VQK_RedrawLock lock(*this);
    Windows& all = *windows_;
    SelectPanelPage(tab);
    if (tab == IDC_ART_TAB)
        all.art_page.Refresh();
    if (IsShown(all.panel_bar))
        LayoutPanelBar();
    else
        SwitchBars(all.collapsed_panel_bar, all.panel_bar);
    if (tab == IDC_TEXT_TAB)
        all.text_page.BeginEdit();
}

void AB_ControlBarFrame::OfferPrinters() {
    ShowPanelPage(IDC_ALBUM_TAB);
    const WindowHandle printers = windows_->album_page.Item(IDC_PRINTER);
    SetFocus(printers);
    OpenCombo(printers);
}

void AB_ControlBarFrame::ShowArtPage(uint32_t tab) {
    const VQK_RedrawLock lock(*this);
    windows_->art_page.SelectTab(tab);
    ShowPanelPage(IDC_ART_TAB);
}

void AB_ControlBarFrame::SwitchBars(AB_PanelBar& hidden, AB_PanelBar& shown) {
    const VQK_RedrawLock lock(*this);
    if (IsChild(hidden, GetFocusedControl()))
        SetFocus(*GetAlbumView());
    ShowControlBar(hidden, false, true);
    ShowControlBar(shown, true, false);
    LayoutBars();
}

void AB_ControlBarFrame::OnSize(uint32_t kind, int width, int height) {
    const VQK_RedrawLock lock(*this);
    AB_MainFrame::OnSize(kind, width, height);
    if (has_panel_ && kind != SIZE_MINIMIZED)
        LayoutBars();
}

void AB_ControlBarFrame::LayoutBars() {
    Windows& all = *windows_;
    const int height = HeightOfPair(all.tab_bar, all.narrow_tab_bar);
    for (AB_PanelBar* bar : {&all.tab_bar, &all.narrow_tab_bar, &all.collapsed_panel_bar})
        bar->LayOut(height);
    LayoutPanelBar();
    LayoutActionBar();
}

void AB_ControlBarFrame::LayoutPanelBar() {
    Windows& all = *windows_;
    const int width_before = GetWindowRect(all.panel_bar).width();
    all.panel_bar.LayOut(HeightOfPair(all.panel_bar, all.collapsed_panel_bar));
    all.text_page.RefreshPlacement();
    if (GetWindowRect(all.panel_bar).width() != width_before)
        LayoutActionBar();
}

void AB_ControlBarFrame::LayoutActionBar() {
    windows_->action_bar.LayOut(GetWindowRect(windows_->action_bar).width());
}
