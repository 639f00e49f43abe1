#include "albumist/toolkit/files/folder_tree.h"

#include "albumist/toolkit/plain/slow_disk.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/system_icons.h"

using namespace platform;

std::optional<ItemIdList> FD_PathToPidl(std::string_view path) {
    const std::string wanted = ProgramPath(SystemPath(GetFullPathName(path))) + "\\";
    std::optional<SpecialFolder> nearest;
    size_t length = 0;
    for (const SpecialFolder place : {SpecialFolder::pictures, SpecialFolder::documents,
                                      SpecialFolder::desktop, SpecialFolder::home}) {
        const std::string start = SHGetSpecialFolderPath(place) + "\\";
        if (start.size() > length && wanted.starts_with(start)) {
            nearest = place;
            length = start.size();
        }
    }
    if (!nearest)
        return ILCreateFromPath(path);
    const ShellFolder place(SHGetSpecialFolderLocation(*nearest));
    if (length == wanted.size())
        return place.ids();
    const auto below = place.ParseDisplayName(wanted.substr(length, wanted.size() - length - 1));
    return below ? std::optional(ILCombine(place.ids(), *below)) : std::nullopt;
}

std::string FD_PlaceOf(const ShellFolder& folder) {
    return SHGetPathFromIDList(folder.ids()).value_or("C:\\");
}

const MessageMap& FD_FolderTree::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnReflectedNotify<&FD_FolderTree::OnItemExpanding>(TVN_ITEMEXPANDING),
        OnReflectedNotify<&FD_FolderTree::OnDeleteItem>(TVN_DELETEITEM),
    };
    static const MessageMap map = {entries, &CTreeCtrl::GetMessageMap()};
    return map;
}

bool FD_FolderTree::Attach(WindowHandle dialog, uintptr_t id) {
    if (!SubclassDlgItem(id, dialog))
        return false;
    SetImageList(GetSystemImageList(false));
    return true;
}

// ---- Items

TreeViewItem FD_FolderTree::Read(Item item) const {
    TreeViewItem record = {.mask = TVIF_TEXT | TVIF_STATE | TVIF_CHILDREN, .handle = item};
    GetItem(record);
    return record;
}

std::string FD_FolderTree::GetItemText(Item item) const {
    return Read(item).text;
}

void FD_FolderTree::ShowButton(Item item, bool show) {
    SetItem({.mask = TVIF_CHILDREN, .handle = item, .children = show});
}

// Folders are described on a thread of the disk.
std::vector<FD_FolderTree::Child> FD_FolderTree::Describe(const ShellFolder& folder,
                                                          const std::vector<ItemIdList>& children) {
    std::vector<uint32_t> attributes(children.size());
    AskAboutEach(children.size(), [&](size_t i) {
        attributes[i] = folder.GetAttributesOf(children[i], SFGAO_FOLDER | SFGAO_HASSUBFOLDER);
    });
    std::vector<Child> described;
    for (size_t i = 0; i < children.size(); i++)
        if (const ItemIdList& child = children[i]; attributes[i] & SFGAO_FOLDER)
            described.push_back({ILCombine(folder.ids(), child),
                                 DisplayPath(folder.GetDisplayNameOf(child, ShellName::normal)),
                                 folder.GetIconIndex(child), folder.GetIconIndex(child, true),
                                 (attributes[i] & SFGAO_HASSUBFOLDER) != 0});
    return described;
}

FD_FolderTree::Item FD_FolderTree::InsertFolderItem(Item parent, const Child& child) {
    // Its data is its own handle, by which a comparison finds the folder.
    const Item item =
        InsertItem({.parent = parent,
                    .item = {.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_CHILDREN,
                             .text = child.text,
                             .image = child.icon,
                             .selected_image = child.open_icon,
                             .children = child.has_folders}});
    if (SetItem({.mask = TVIF_PARAM, .handle = item, .data = static_cast<LParam>(item)}))
        folders_[item] = child.ids;
    return item;
}

// 0 when it is no folder, or nobody waits for the answer.
FD_FolderTree::Item FD_FolderTree::InsertFolderItem(Item parent, const ShellFolder& folder,
                                                    const ItemIdList& child) {
    const auto found = DLG_AskDisk(FD_PlaceOf(folder), [=] { return Describe(folder, {child}); });
    return found && !found->empty() ? InsertFolderItem(parent, found->front()) : 0;
}

void FD_FolderTree::OnDeleteItem(NotifyHeader& header) {
    folders_.erase(static_cast<TreeViewNotice&>(header).old_item.handle);
}

// ---- Reading what is below an item

void FD_FolderTree::OnItemExpanding(NotifyHeader& header) {
    const TreeViewItem& item = static_cast<TreeViewNotice&>(header).new_item;
    if (!(item.state & TVIS_EXPANDEDONCE))
        ExpandItem(item.handle);
}

// The folder lists them in their order.
void FD_FolderTree::ExpandItem(Item item) {
    const CWaitCursor wait;
    const ShellFolder folder(folders_.at(item));
    const auto children = DLG_AskDisk(FD_PlaceOf(folder), [folder] {
        std::error_code error;
        return Describe(folder, folder.EnumObjects(SHCONTF_FOLDERS, error));
    });
    for (const Child& child : children.value_or(std::vector<Child>()))
        InsertFolderItem(item, child);
    ShowButton(item, GetRelative(item, TVGN_CHILD) != 0);
}

void FD_FolderTree::SortChildren(Item item) {
    const ShellFolder desktop;
    CTreeCtrl::SortChildren(item, [&](LParam a, LParam b) {
        return desktop.CompareIDs(folders_.at(static_cast<Item>(a)),
                                  folders_.at(static_cast<Item>(b)));
    });
}

// The top is there also when its folder is not, or nobody could reach the computer's drives.
void FD_FolderTree::Rebuild() {
    DeleteAllItems();
    // All that follows asks for these, and then finds them known.
    DLG_AskDisk(GetHomeFolder(), [] { SHGetSpecialFolderPath(SpecialFolder::documents); });
    const ShellFolder desktop;
    const std::string name = DisplayPath(desktop.GetDisplayNameOf({}, ShellName::normal));
    const int icon = desktop.GetIconIndex({});
    Expand(InsertFolderItem(TVI_ROOT, {{}, name, icon, icon, true}), TVE_EXPAND);
}

void FD_FolderTree::Refresh() {
    ForgetSpecialFolders();
    const ShellFolder selected = GetSelectedFolder().value_or(ShellFolder());
    Rebuild();
    if (!SelectByPidl(selected.ids(), false))
        SelectByPidl({}, false);
}

// ---- Finding and selecting

FD_FolderTree::Item FD_FolderTree::FindChild(Item parent, const std::string& id) {
    if (!Read(parent).children) {
        ShowButton(parent, true);
        Expand(parent, TVE_COLLAPSE | TVE_COLLAPSERESET);
    }
    Expand(parent, TVE_EXPAND);
    for (Item child = GetRelative(parent, TVGN_CHILD); child; child = GetRelative(child, TVGN_NEXT))
        if (folders_.at(child).back() == id)
            return child;
    // It is hidden, or newer than the others, or lies in a folder that cannot be listed.
    const Item child = InsertFolderItem(parent, ShellFolder(folders_.at(parent)), {id});
    SortChildren(parent);
    return child;
}

FD_FolderTree::Item FD_FolderTree::FindChildByPidl(Item start, const ItemIdList& ids) {
    Item item = start;
    for (const std::string& id : ids)
        item = item ? FindChild(item, id) : 0;
    return item;
}

bool FD_FolderTree::SelectItem(Item item) {
    return item && CTreeCtrl::SelectItem(item);
}

bool FD_FolderTree::SelectByPidl(const ItemIdList& ids, bool expand) {
    const Item item = FindChildByPidl(GetRelative(0, TVGN_ROOT), ids);
    if (!SelectItem(item))
        return false;
    if (expand)
        Expand(item, TVE_EXPAND);
    EnsureVisible(item);
    return true;
}

bool FD_FolderTree::SelectChildByPidl(const ItemIdList& ids) {
    return SelectItem(FindChildByPidl(GetSelectedItem(), ids));
}

bool FD_FolderTree::SelectPath(std::string_view path, bool expand) {
    const auto ids = path.empty() ? std::nullopt : FD_PathToPidl(path);
    return ids && SelectByPidl(*ids, expand);
}

std::optional<ShellFolder> FD_FolderTree::GetSelectedFolder() const {
    const auto found = folders_.find(GetSelectedItem());
    return found == folders_.end() ? std::nullopt : std::optional(ShellFolder(found->second));
}

std::optional<std::string> FD_FolderTree::GetSelectedPath() const {
    const std::optional<ShellFolder> folder = GetSelectedFolder();
    return folder ? SHGetPathFromIDList(folder->ids()) : std::nullopt;
}
