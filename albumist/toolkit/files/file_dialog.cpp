#include "albumist/toolkit/files/file_dialog.h"

#include "albumist/foundation/preferences.h"
#include "albumist/toolkit/files/path_facts.h"
#include "albumist/toolkit/plain/slow_disk.h"
#include "platform/base/path.h"
#include "platform/base/scoped_value.h"
#include "platform/classes/wait_cursor.h"
#include "platform/controls/calls.h"
#include "platform/shell/execute.h"

using namespace platform;

namespace {

// Keys run through the tree and selections change item by item; both are followed when they rest.
constexpr uintptr_t folder_timer = 200;
constexpr uint32_t folder_delay = 200;
constexpr uintptr_t selection_timer = 201;
constexpr uint32_t selection_delay = 100;

constexpr size_t longest_history = 30;
constexpr size_t longest_typed_path = 4095;

struct FirstFolder {
    std::string name = {};   // Of the file.
    std::string folder = {}; // Empty unless it exists.
    bool has_documents = false;
};

FirstFolder FindFirstFolder(const std::string& file, const std::string& folder) {
    FD_PathFacts facts = FD_ParsePath(file).value_or(FD_PathFacts());
    FirstFolder first = {.name = facts.name};
    if (!facts.folder_exists)
        facts = FD_ParsePath(folder).value_or(FD_PathFacts());
    if (facts.folder_exists)
        first.folder = facts.folder;
    first.has_documents = PathIsDirectory(SHGetSpecialFolderPath(SpecialFolder::documents));
    return first;
}

// For when the home folder is gone, or on a drive that does not answer.
std::vector<std::string> FoldersAwayFromHome() {
    const APP_Prefs* preferences = VQK_GetServices().GetPreferences();
    if (!preferences)
        return {"C:\\"};
    return {preferences->GetAlbumDir(), preferences->GetPhotoDir(), "C:\\"};
}

} // namespace

FD_FileDialog::FD_FileDialog(FD_FileDialogParams params, unsigned template_id, WindowHandle parent)
    : VQK_Dialog(template_id ? template_id : IDD_FILES, parent), params_(std::move(params)) {
    params_.flags &= ~(params_.open ? FD_ASK_TO_REPLACE : FD_SEVERAL_FILES);
}

// The window goes while the panes that it calls on are still there.
FD_FileDialog::~FD_FileDialog() {
    DestroyNow();
}

const MessageMap& FD_FileDialog::GetMessageMap() const {
    using Self = FD_FileDialog;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_HELP, &Self::OnHelp>(),
        OnMessage<WM_GETMINMAXINFO, &Self::OnGetMinMaxInfo>(),
        OnMessage<WM_DESTROY, &Self::OnDestroy>(),
        OnMessage<WM_TIMER, &Self::OnTimer>(),
        OnMessage<WM_SIZE, &Self::OnSize>(),
        OnCommand<&Self::SetViewStyle>(ID_FILES_DETAILS, ID_FILES_LARGE),
        OnCommand<&Self::OnRefresh>(ID_FILES_REFRESH),
        OnCommand<&Self::OnBack>(IDC_FILES_BACK),
        OnCommand<&Self::OnUp>(IDC_FILES_UP),
        OnCommand<&Self::OnViewMenu>(IDC_FILES_VIEW),
        OnCommand<&Self::OnHelp>(IDHELP),
        OnNotify<&Self::OnFolderChanged>(TVN_SELCHANGED, IDC_FILES_TREE),
        OnNotify<&Self::OnItemDoubleClick>(NM_DBLCLK, IDC_FILES_LIST),
        OnNotify<&Self::OnItemChanged>(LVN_ITEMCHANGED, IDC_FILES_LIST),
        OnNotify<&Self::OnSplitterRange>(UT_SPLITTER_GET_RANGE, IDC_FILES_SPLITTER),
        OnNotify<&Self::OnSplitterMoved>(UT_SPLITTER_MOVED, IDC_FILES_SPLITTER),
        OnNotify<&Self::OnToolTipText>(TTN_NEEDTEXT, 0, UINT32_MAX),
        OnControl<&Self::OnNameChanged>(EN_CHANGE, IDC_FILES_NAME),
        OnControl<&Self::OnFileTypeChanged>(CBN_SELCHANGE, IDC_FILES_TYPE),
    };
    static const MessageMap map = {entries, &VQK_Dialog::GetMessageMap()};
    return map;
}

// ---- Start and end

bool FD_FileDialog::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    VQK_Dialog::OnInitDialog();
    RecordMinimumSize();
    keys_ = LoadAccelerators(IDA_FILES);
    directory_before_ = GetCurrentDirectory();
    if (!params_.title.empty())
        SetWindowText(window(), params_.title);
    if (BuildChildren()) {
        RestorePlacement();
        LayoutControls();
        SendMessage(DM_REPOSITION);
    }
    ShowFirstFolder();
    if (!HasFlag(FD_SEVERAL_FILES))
        LimitField(Control(IDC_FILES_NAME), longest_typed_path);
    UpdateOKButton();
    FocusControl(Control(IDC_FILES_NAME));
    return false;
}

void FD_FileDialog::ShowFirstFolder() {
    const auto find = [file = params_.file_name, folder = params_.initial_folder] {
        return FindFirstFolder(file, folder);
    };
    const auto first = DLG_AskDisk(GetHomeFolder(), find)
                           .value_or(FirstFolder{std::string(PathStripPath(params_.file_name))});
    params_.file_name = first.name;
    ShowName(params_.file_name, false);
    const auto show = [this](const std::string& folder) {
        return !folder.empty() && tree_.SelectPath(folder, true);
    };
    if (show(first.folder))
        return;
    if (first.has_documents)
        tree_.SelectByPidl(SHGetSpecialFolderLocation(SpecialFolder::documents), true);
    else
        std::ranges::any_of(FoldersAwayFromHome(), show);
}

void FD_FileDialog::OnDestroy() {
    SavePlacement();
    std::error_code error;
    if (HasFlag(FD_RESTORE_DIRECTORY) && !directory_before_.empty())
        SetCurrentDirectory(directory_before_, error);
    Default();
}

bool FD_FileDialog::OnHelp() {
    if (params_.help_id != 0)
        VQK_GetServices().ShowHelp(params_.help_id, HH_HELP_CONTEXT);
    return true;
}

bool FD_FileDialog::PreTranslateMessage(Message& message) {
    if (message.message == WM_KEYDOWN && message.wparam == VK_RETURN && EnterOpensFolder()) {
        OpenFolderItem(list_.GetCurrentItem());
        SetFocus(list_);
        return true;
    }
    // The focus is usually in the name, but the wheel is meant for the pane under the pointer.
    if (message.message == WM_MOUSEWHEEL) {
        const WindowHandle pane = WindowFromPoint(message.point);
        if (pane == list_.window() || pane == tree_.window())
            message.window = pane;
    }
    return VQK_Dialog::PreTranslateMessage(message);
}

// A name that was typed, and a button that was moved to, count more than what the list has
// selected. So do files that are selected beside the folder, as by Ctrl+A.
bool FD_FileDialog::EnterOpensFolder() const {
    const WindowHandle focus = GetFocus();
    const bool chooses = focus == Control(IDC_FILES_NAME) || focus == Control(IDOK);
    return list_.IsFolderItem(list_.GetCurrentItem()) && list_.GetSelectedPaths(false).empty() &&
           (focus == list_.window() || (chooses && name_from_selection_));
}

void FD_FileDialog::OnTimer(uintptr_t id) {
    if (id == folder_timer)
        ShowSelectedFolder();
    else if (id == selection_timer)
        SettleSelection();
    else
        Default();
}

// ---- Folders

void FD_FileDialog::OnFolderChanged(NotifyHeader& header) {
    if (static_cast<TreeViewNotice&>(header).action == TVC_BYKEYBOARD)
        SetTimer(window(), folder_timer, folder_delay);
    else
        ShowSelectedFolder();
}

void FD_FileDialog::ShowSelectedFolder() {
    KillTimer(window(), folder_timer);
    RecordSelectedFolder();
    current_folder_ = tree_.GetSelectedPath().value_or("");
    std::error_code error; // The list tells of a folder that cannot be entered.
    if (!current_folder_.empty())
        SetCurrentDirectory(current_folder_, error);
    completion_.SetCurrentDirectory(current_folder_);
    UpdateFolderControls();
    list_.Fill(tree_.GetSelectedFolder());
}

void FD_FileDialog::RecordSelectedFolder() {
    if (const TreeItem item = tree_.GetSelectedItem(); item && record_history_)
        history_.push_front(item);
    history_.resize(std::min(history_.size(), longest_history));
}

void FD_FileDialog::UpdateFolderControls() {
    const VQK_RedrawLock lock(*this);
    const TreeItem item = tree_.GetSelectedItem();
    SetDlgItemText(window(), IDC_FILES_FOLDER, WithPlainLetters(tree_.GetItemText(item)));
    EnableWindow(Control(IDC_FILES_BACK), history_.size() > 1);
    EnableWindow(Control(IDC_FILES_UP), tree_.GetRelative(item, TVGN_PARENT) != 0);
}

void FD_FileDialog::OnBack() {
    const ScopedValue unrecorded(record_history_, false);
    for (bool selected = false; !selected && history_.size() > 1;) {
        history_.pop_front();
        selected = tree_.SelectItem(history_.front());
    }
    UpdateFolderControls();
}

void FD_FileDialog::OnUp() {
    tree_.SelectItem(tree_.GetRelative(tree_.GetSelectedItem(), TVGN_PARENT));
}

void FD_FileDialog::OnRefresh() {
    tree_.Refresh();
    history_.clear();
    RecordSelectedFolder();
    UpdateFolderControls();
}

void FD_FileDialog::OpenFolderItem(int index) {
    const ItemIdList id = list_.GetItem(index)->id;
    if (!tree_.SelectChildByPidl(id))
        list_.Fill(tree_.GetSelectedFolder()); // It has vanished since it was listed.
}

bool FD_FileDialog::SelectPath(std::string_view path) {
    const std::optional<FD_PathFacts> facts = FD_ParsePath(path);
    return facts && tree_.SelectPath(facts->folder, false) &&
           list_.SelectByName(facts->name, true) >= 0;
}

// ---- The list and the name

void FD_FileDialog::OnItemDoubleClick(NotifyHeader& header) {
    const int index = static_cast<ListViewNotice&>(header).item;
    if (list_.IsFolderItem(index)) {
        OpenFolderItem(index);
        return;
    }
    list_.Select(index); // The first of the two clicks may have taken it out of the selection.
    OnOK();
}

void FD_FileDialog::OnItemChanged(NotifyHeader& header) {
    const auto& change = static_cast<ListViewNotice&>(header);
    if ((change.old_state ^ change.new_state) & LVIS_SELECTED && !selection_unsettled_) {
        selection_unsettled_ = true;
        SetTimer(window(), selection_timer, selection_delay);
    }
    if (change.new_state & LVIS_SELECTED)
        EnableWindow(Control(IDOK), true); // A quick Enter comes before the timer.
}

void FD_FileDialog::SettleSelection() {
    constexpr int many_items = 200;
    KillTimer(window(), selection_timer);
    if (!std::exchange(selection_unsettled_, false))
        return;
    std::optional<CWaitCursor> wait;
    if (list_.GetSelectedCount() > many_items)
        wait.emplace();
    results_ = list_.GetSelectedPaths(false);
    if (!results_.empty()) {
        ShowName(results_.size() == 1 ? results_.front() : "", true);
    } else if (!HasFlag(FD_SEVERAL_FILES)) {
        if (!params_.open) {
            const std::string typed = GetDlgItemText(window(), IDC_FILES_NAME);
            params_.file_name = ProgramName(typed.substr(typed.rfind('/') + 1));
        }
        ShowName(params_.file_name, false);
    } else if (name_from_selection_) {
        ShowName("", true);
    }
    UpdateOKButton();
    OnSelectionCountChanged(results_.size());
}

void FD_FileDialog::OnNameChanged() {
    name_from_selection_ = false;
    UpdateOKButton();
}

// There is nothing to open until something is chosen or typed.
void FD_FileDialog::UpdateOKButton() {
    if (params_.open)
        EnableWindow(Control(IDOK), list_.GetSelectedCount() > 0 ||
                                        !GetDlgItemText(window(), IDC_FILES_NAME).empty());
}

void FD_FileDialog::ShowName(std::string_view name, bool from_selection) {
    SetDlgItemText(window(), IDC_FILES_NAME, DisplayPath(name));
    name_from_selection_ = from_selection;
}

void FD_FileDialog::OnFileTypeChanged() {
    const std::string pattern = GetChosenPattern();
    if (pattern.empty())
        return;
    ShowName("", true);
    list_.SetFilter(pattern);
}

std::string FD_FileDialog::GetChosenPattern() const {
    const auto index = static_cast<size_t>(GetComboChoice(Control(IDC_FILES_TYPE)));
    return index < filter_patterns_.size() ? filter_patterns_[index] : "";
}

// The list of kinds shows what the files are filtered by, so each other kind can be chosen.
void FD_FileDialog::FilterByTypedPattern(const std::string& pattern) {
    const auto known = std::ranges::find(filter_patterns_, pattern);
    SetDlgItemText(window(), IDC_FILES_TYPE, pattern);
    SetComboChoice(Control(IDC_FILES_TYPE), known != filter_patterns_.end()
                                                ? static_cast<int>(known - filter_patterns_.begin())
                                                : -1);
    list_.SetFilter(pattern);
}
