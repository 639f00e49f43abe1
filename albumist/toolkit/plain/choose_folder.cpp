#include "albumist/toolkit/plain/choose_folder.h"

#include "albumist/language/application.h"
#include "albumist/language/toolkit.h"
#include "albumist/skins/skins.h"
#include "albumist/toolkit/plain/slow_disk.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/special_folder.h"
#include "platform/shell/system_icons.h"

using namespace platform;

namespace {

constexpr int folder_row_height = 24;

std::string NearestFolder(const std::string& path) {
    std::string folder = path.empty() ? "" : GetFullPathName(path);
    while (!folder.empty() && !PathIsDirectory(folder) && PathRemoveFileSpec(folder) != folder)
        folder = std::string(PathRemoveFileSpec(folder));
    return PathIsDirectory(folder) ? folder : GetHomeFolder();
}

// The end of a path says more than its start.
void ShowPathIn(WindowHandle label, const std::string& folder) {
    std::string text = DisplayPath(folder);
    Rect room = GetClientRect(label);
    const WindowContext context = GetDC(0);
    context->SelectFont(GetWindowFont(label));
    context->DrawText(
        text, room, DT_CALCRECT | DT_SINGLELINE | DT_NOPREFIX | DT_PATH_ELLIPSIS | DT_MODIFYSTRING);
    SetWindowText(label, text);
}

} // namespace

AB_ChooseFolder::AB_ChooseFolder(std::string& path, std::string title, WindowHandle parent)
    : CDialog(IDD_CHOOSE_FOLDER, parent), path_(path), title_(std::move(title)) {}

const MessageMap& AB_ChooseFolder::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_DRAWITEM, &AB_ChooseFolder::OnDrawFolder>(),
        OnControl<&AB_ChooseFolder::OnOpenSelected>(LBN_DBLCLK, IDC_SUBFOLDERS),
        OnCommand<&AB_ChooseFolder::OnUp>(IDC_FOLDER_UP),
    };
    static const MessageMap map = {entries, &CDialog::GetMessageMap()};
    return map;
}

bool AB_ChooseFolder::OnInitDialog() {
    SetWindowText(window(), title_.empty() ? LoadText(IDS_CHOOSE_FOLDER) : title_);
    SetDlgItemText(window(), IDOK, LoadText(IDS_CHOOSE));
    SetListItemHeight(GetDlgItem(window(), IDC_SUBFOLDERS), folder_row_height);
    ShowFolder(DLG_AskDisk(path_, [path = path_] { return NearestFolder(path); }).value_or("C:\\"));
    return CDialog::OnInitDialog();
}

// A folder that may not be read shows as empty; it may still be one to write into.
void AB_ChooseFolder::ShowFolder(std::string folder) {
    folder_ = std::move(folder);
    const WindowHandle list = GetDlgItem(window(), IDC_SUBFOLDERS);
    ClearList(list);
    subfolders_.clear();
    const auto entries = DLG_AskDisk(folder_, [path = folder_] {
        std::error_code unreadable;
        std::vector<FolderEntry> found = ListFolder(path, "*.*", unreadable);
        SortForPerson(found);
        return found;
    });
    for (const FolderEntry& entry : entries.value_or(std::vector<FolderEntry>()))
        if (entry.info.is_folder && !entry.info.hidden) {
            subfolders_.push_back(entry.name);
            AddListText(list, DisplayPath(entry.name));
        }
    ShowPathIn(GetDlgItem(window(), IDC_SHOWN_FOLDER), folder_);
    EnableWindow(GetDlgItem(window(), IDC_FOLDER_UP), !PathIsRoot(folder_));
}

void AB_ChooseFolder::OnDrawFolder(uint32_t, DrawItem& item) {
    if (item.item >= subfolders_.size())
        return;
    constexpr int inset = 4;
    DeviceContext& context = *item.context;
    context.FillRect(item.rect, item.state & ODS_SELECTED ? skins::tint : skins::white);
    context.DrawImage(*GetSystemImageList(false), icon_folder,
                      item.rect.corner() + Point{inset, inset});
    Rect name = item.rect;
    name.left += folder_row_height + inset;
    context.SelectFont(GetWindowFont(window()));
    context.SetTextColor(skins::ink);
    context.SetTransparent(true);
    context.DrawText(DisplayPath(subfolders_[item.item]), name,
                     DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void AB_ChooseFolder::OnOpenSelected() {
    const auto selected = static_cast<size_t>(GetListChoice(GetDlgItem(window(), IDC_SUBFOLDERS)));
    if (selected < subfolders_.size())
        ShowFolder(PathAppend(folder_, subfolders_[selected]));
}

void AB_ChooseFolder::OnUp() {
    ShowFolder(std::string(PathRemoveFileSpec(folder_)));
}

void AB_ChooseFolder::OnOK() {
    OnOpenSelected();
    path_ = folder_;
    CDialog::OnOK();
}
