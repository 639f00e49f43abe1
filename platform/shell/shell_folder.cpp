#include "platform/shell/shell_folder.h"

#include <algorithm>
#include <filesystem>
#include <pwd.h>
#include <unistd.h>

#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/text.h"
#include "platform/shell/file_type.h"
#include "platform/shell/system_icons.h"

namespace platform {
namespace {

// Ids that are no file names; a colon cannot occur in one.
const std::string home_id = "::home";
const std::string documents_id = "::documents";
const std::string pictures_id = "::pictures";
const std::string computer_id = "::computer";
const std::string system_drive = "C:\\";

bool IsVirtual(std::string_view id) {
    return id.starts_with("::");
}
// Drives and sticks are named by the path where they are mounted.
bool IsDrive(std::string_view id) {
    return id.size() >= 2 && id[1] == ':' && id[0] != ':';
}
bool IsFolder(std::string_view id) {
    return id.ends_with('\\') || IsVirtual(id);
}
std::string_view FileNameOf(std::string_view id) {
    return id.substr(0, id.size() - id.ends_with('\\'));
}
std::string FolderId(std::string_view name) {
    return std::string(name) + "\\";
}

std::vector<std::string> MountedDrives() {
    std::vector<std::string> drives = {system_drive};
    const passwd* user = getpwuid(geteuid());
    for (const std::string folder : {"/media/", "/run/media/"}) {
        std::error_code error;
        const std::string own = folder + (user ? user->pw_name : "-");
        for (const auto& entry : std::filesystem::directory_iterator(own, error)) {
            const std::string path = ProgramPath(entry.path().string());
            if (entry.is_directory(error) && !path.empty())
                drives.push_back(FolderId(path));
        }
    }
    std::sort(drives.begin() + 1, drives.end());
    return drives;
}

// Stops at the first one, and does not look into any.
bool HasSubFolder(const std::string& path) {
    const auto look = [path] {
        std::error_code error;
        for (std::filesystem::directory_iterator entry(SystemPath(path), error), end;
             !error && entry != end; entry.increment(error)) {
            std::error_code ignored;
            if (entry->path().filename().string()[0] != '.' && entry->is_directory(ignored))
                return true;
            NoteDiskAnswer();
        }
        return false;
    };
    return AskDisk(PathAppend(path, "*"), look).value_or(false);
}

int VirtualOrder(std::string_view id) {
    const std::string_view order[] = {home_id, documents_id, pictures_id, computer_id};
    return static_cast<int>(std::ranges::find(order, id) - order);
}

bool IsHome(SpecialFolder folder) {
    return SHGetSpecialFolderPath(folder) == GetHomeFolder();
}

// The ids of what a relative path names. All but the last are folders.
ItemIdList SplitPath(std::string_view path, bool ends_in_folder) {
    ItemIdList ids;
    while (!path.empty()) {
        const size_t end = std::min(path.find_first_of("\\/"), path.size());
        if (end > 0)
            ids.push_back(FolderId(path.substr(0, end)));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    if (!ids.empty() && !ends_in_folder)
        ids.back().pop_back();
    return ids;
}

// Ids are compared letter by letter, so they must be those that EnumObjects gives.
std::string SpelledAsOnDisk(std::string_view path) {
    return ProgramPath(SystemPath(path));
}

} // namespace

// ---- Places

std::optional<std::string> SHGetPathFromIDList(const ItemIdList& ids) {
    std::string path;
    if (ids.empty() || !(IsVirtual(ids[0]) || IsDrive(ids[0])))
        path = SHGetSpecialFolderPath(SpecialFolder::desktop);
    for (const std::string& id : ids) {
        if (id == home_id)
            path = GetHomeFolder();
        else if ((id == documents_id && IsHome(SpecialFolder::documents)) ||
                 (id == pictures_id && IsHome(SpecialFolder::pictures)))
            return std::nullopt; // The user has no such folder any more.
        else if (id == documents_id)
            path = SHGetSpecialFolderPath(SpecialFolder::documents);
        else if (id == pictures_id)
            path = SHGetSpecialFolderPath(SpecialFolder::pictures);
        else if (id == computer_id)
            path.clear();
        else if (IsDrive(id))
            path = id == system_drive ? id : FileNameOf(id);
        else if (!path.empty())
            path = PathAppend(path, FileNameOf(id));
        else
            return std::nullopt;
    }
    return path.empty() ? std::nullopt : std::optional(path);
}

std::optional<ItemIdList> ILCreateFromPath(std::string_view path) {
    const std::string full = SpelledAsOnDisk(GetFullPathName(path));
    const auto info = full.empty() ? std::nullopt : GetFileInfo(full);
    if (!info)
        return std::nullopt;
    const std::vector<std::string> drives = MountedDrives();
    // A stick lies below the system's drive, so the later ones go first.
    for (auto drive = drives.rbegin(); drive != drives.rend(); ++drive)
        if (FolderId(full).starts_with(*drive))
            return ILCombine(
                {computer_id, *drive},
                SplitPath(std::string_view(full).substr(std::min(full.size(), drive->size())),
                          info->is_folder));
    return std::nullopt;
}

ItemIdList SHGetSpecialFolderLocation(SpecialFolder folder) {
    switch (folder) {
    case SpecialFolder::desktop:
        return {};
    case SpecialFolder::home:
        return IsHome(SpecialFolder::desktop) ? ItemIdList() : ItemIdList{home_id};
    case SpecialFolder::documents:
    case SpecialFolder::pictures:
        if (IsHome(folder))
            return SHGetSpecialFolderLocation(SpecialFolder::home);
        return {folder == SpecialFolder::documents ? documents_id : pictures_id};
    default:
        return ILCreateFromPath(SHGetSpecialFolderPath(folder)).value_or(ItemIdList());
    }
}

ShellFolder::ShellFolder(ItemIdList ids) : ids_(std::move(ids)), path_(SHGetPathFromIDList(ids_)) {}

std::optional<std::string> ShellFolder::PathOf(const ItemIdList& child) const {
    // Nearly always a file or folder right here.
    if (child.size() == 1 && path_ && !IsVirtual(child[0]) && !IsDrive(child[0]))
        return PathAppend(*path_, FileNameOf(child[0]));
    return child.empty() ? path_ : SHGetPathFromIDList(ILCombine(ids_, child));
}

std::optional<ShellFolder> ShellFolder::BindToObject(const ItemIdList& child) const {
    if (!(GetAttributesOf(child, SFGAO_FOLDER) & SFGAO_FOLDER))
        return std::nullopt;
    return ShellFolder(ILCombine(ids_, child));
}

std::optional<ItemIdList> ShellFolder::ParseDisplayName(std::string_view name) const {
    if (ids_.empty() && IsDrive(name))
        return ILCreateFromPath(name);
    const size_t count = SplitPath(name, true).size();
    const std::string path = path_ && count > 0 ? PathAppend(*path_, name) : "";
    const auto info = path.empty() ? std::nullopt : GetFileInfo(path);
    if (!info)
        return std::nullopt;
    const ItemIdList whole = SplitPath(SpelledAsOnDisk(path), info->is_folder);
    return ItemIdList(whole.end() - static_cast<ptrdiff_t>(std::min(count, whole.size())),
                      whole.end());
}

// ---- Contents

std::vector<ItemIdList> ShellFolder::EnumObjects(uint32_t contents, std::error_code& error) const {
    error.clear();
    std::vector<ItemIdList> items;
    if (!ids_.empty() && ids_.back() == computer_id) {
        if (contents & SHCONTF_FOLDERS)
            for (const std::string& drive : MountedDrives())
                items.push_back({drive});
        return items;
    }
    // The user's own folders stand at the top of the desktop and are not shown there again.
    std::vector<std::string> above;
    if (ids_.empty() && contents & SHCONTF_FOLDERS) {
        for (const SpecialFolder place :
             {SpecialFolder::home, SpecialFolder::documents, SpecialFolder::pictures}) {
            const ItemIdList ids = SHGetSpecialFolderLocation(place);
            if (!ids.empty() && std::ranges::find(items, ids) == items.end())
                items.push_back(ids);
            above.push_back(SHGetSpecialFolderPath(place));
        }
        items.push_back({computer_id});
    }
    if (!path_) {
        error = std::make_error_code(std::errc::no_such_file_or_directory);
        return items;
    }
    std::vector<FolderEntry> entries = ListFolder(*path_, "*", error);
    SortForPerson(entries);
    std::stable_partition(entries.begin(), entries.end(),
                          [](const auto& entry) { return entry.info.is_folder; });
    for (const FolderEntry& entry : entries) {
        const bool is_folder = entry.info.is_folder;
        const bool wanted = contents & (is_folder ? SHCONTF_FOLDERS : SHCONTF_NONFOLDERS);
        if (wanted && !entry.info.hidden &&
            std::find(above.begin(), above.end(), PathAppend(*path_, entry.name)) == above.end())
            items.push_back({is_folder ? FolderId(entry.name) : entry.name});
    }
    return items;
}

uint32_t ShellFolder::GetAttributesOf(const ItemIdList& child, uint32_t asked) const {
    const ItemIdList ids = ILCombine(ids_, child);
    if (!ids.empty() && ids.back() == computer_id)
        return asked & (SFGAO_FOLDER | SFGAO_FILESYSANCESTOR | SFGAO_HASSUBFOLDER);
    const auto path = PathOf(child);
    const auto info = path ? GetFileInfo(*path) : std::nullopt;
    if (!info)
        return 0;
    uint32_t attributes = SFGAO_FILESYSTEM;
    if (info->is_folder) {
        attributes |= SFGAO_FOLDER | SFGAO_FILESYSANCESTOR;
        if ((asked & SFGAO_HASSUBFOLDER) && (ids.empty() || HasSubFolder(*path)))
            attributes |= SFGAO_HASSUBFOLDER;
    } else if (EqualNoCase(PathFindExtension(*path), ".lnk")) {
        attributes |= SFGAO_LINK;
    }
    if (info->read_only)
        attributes |= SFGAO_READONLY;
    if (!ids.empty() && IsDrive(ids.back()) && ids.back() != system_drive)
        attributes |= SFGAO_REMOVABLE;
    return attributes & asked;
}

int ShellFolder::CompareIDs(const ItemIdList& a, const ItemIdList& b) const {
    for (size_t i = 0; i < a.size() && i < b.size(); i++) {
        if (a[i] == b[i])
            continue;
        if (const int order = VirtualOrder(a[i]) - VirtualOrder(b[i]))
            return order;
        if (IsFolder(a[i]) != IsFolder(b[i]))
            return IsFolder(a[i]) ? -1 : 1;
        const int order = NameOrderKey(FileNameOf(a[i])).compare(NameOrderKey(FileNameOf(b[i])));
        return order != 0 ? order : a[i].compare(b[i]);
    }
    return static_cast<int>(a.size()) - static_cast<int>(b.size());
}

// ---- Names and looks

std::string ShellFolder::GetDisplayNameOf(const ItemIdList& child, ShellName form) const {
    const ItemIdList& place = child.empty() ? ids_ : child;
    const std::string id = place.empty() ? "" : place.back();
    if (form == ShellName::parsing)
        return PathOf(child).value_or(id);
    if (form == ShellName::parsing_in_folder || !(id.empty() || IsVirtual(id) || IsDrive(id)))
        return std::string(FileNameOf(id));
    if (id.empty())
        return IsHome(SpecialFolder::desktop) ? "Home" : "Desktop";
    if (id == computer_id)
        return "Computer";
    if (id == system_drive)
        return "File System";
    const std::string path = PathOf(child).value_or("");
    return path == GetHomeFolder() ? "Home" : DisplayPath(PathStripPath(path));
}

std::optional<FileInfo> ShellFolder::GetFindData(const ItemIdList& child) const {
    const auto path = PathOf(child);
    return path ? GetFileInfo(*path) : std::nullopt;
}

std::string ShellFolder::GetTypeName(const ItemIdList& child) const {
    const uint32_t attributes = GetAttributesOf(child, SFGAO_FOLDER | SFGAO_FILESYSTEM);
    if (attributes & SFGAO_FOLDER)
        return TypeNameOf("inode/directory");
    const std::string name = GetDisplayNameOf(child, ShellName::parsing_in_folder);
    return attributes ? TypeNameOf(FileTypeOf(name), PathFindExtension(name)) : "";
}

std::string ShellFolder::GetInfoTip(const ItemIdList& child) const {
    const auto info = GetFindData(child);
    if (!info)
        return "";
    std::string tip = "Type: " + GetTypeName(child);
    if (!info->is_folder)
        tip +=
            "\nSize: " +
            FormatWholeNumber(static_cast<int64_t>(info->size / 1024 + (info->size % 1024 != 0))) +
            " KB";
    return tip + "\nModified: " + FormatDate(info->modified) + " " + FormatTime(info->modified);
}

int ShellFolder::GetIconIndex(const ItemIdList& child, bool open) const {
    const ItemIdList ids = ILCombine(ids_, child);
    if (ids.empty())
        return IsHome(SpecialFolder::desktop) ? icon_home : icon_desktop;
    const std::string& id = ids.back();
    if (id == computer_id)
        return icon_computer;
    if (id == home_id)
        return icon_home;
    if (id == pictures_id)
        return icon_pictures;
    if (id == documents_id)
        return icon_documents;
    if (IsDrive(id))
        return id == system_drive ? icon_drive : icon_removable;
    if (IsFolder(id))
        return open ? icon_open_folder : icon_folder;
    return FileTypeOf(id).starts_with("image/") ? icon_picture : icon_file;
}

} // namespace platform
