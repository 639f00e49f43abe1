#include "platform/shell/shell_folder.h"

#include <algorithm>
#include <filesystem>
#include <unistd.h>

#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/file_type.h"
#include "platform/shell/system_icons.h"

namespace platform {
namespace {

// Ids that are no file names; a colon cannot occur in one.
const std::string documents_id = "::documents";
const std::string pictures_id = "::pictures";
const std::string computer_id = "::computer";
const std::string system_drive = "C:";

// Drives and sticks are named by the path where they are mounted.
bool IsDrive(std::string_view id) {
    return id.size() >= 2 && id[1] == ':' && id[0] != ':';
}
bool IsVirtual(std::string_view id) {
    return id.starts_with("::");
}

std::vector<std::string> MountedDrives() {
    std::vector<std::string> drives = {system_drive};
    const char* user = getenv("USER");
    for (const std::string folder : {"/media/", "/run/media/"}) {
        std::error_code error;
        const std::string own = folder + (user ? user : "");
        for (const auto& entry : std::filesystem::directory_iterator(own, error)) {
            const std::string path = ProgramPath(entry.path().string());
            if (entry.is_directory(error) && !path.empty())
                drives.push_back(path);
        }
    }
    std::sort(drives.begin() + 1, drives.end());
    return drives;
}

// Stops at the first one, and does not look into any.
bool HasSubFolder(const std::string& path) {
    std::error_code error;
    for (std::filesystem::directory_iterator entry(SystemPath(path), error), end;
         !error && entry != end; entry.increment(error)) {
        std::error_code ignored;
        if (entry->path().filename().string()[0] != '.' && entry->is_directory(ignored))
            return true;
    }
    return false;
}

// Documents and pictures stand at the top of the desktop, so they are not shown twice.
bool IsShownAtTheTop(const std::string& path) {
    const std::string folder = GetFullPathName(path);
    return folder == SHGetSpecialFolderPath(SpecialFolder::documents) ||
           folder == SHGetSpecialFolderPath(SpecialFolder::pictures);
}

int VirtualOrder(std::string_view id) {
    return id == documents_id ? 0 : id == pictures_id ? 1 : id == computer_id ? 2 : 3;
}

// The ids of the names in a relative path.
ItemIdList SplitNames(std::string_view path) {
    ItemIdList names;
    while (!path.empty()) {
        const size_t end = std::min(path.find_first_of("\\/"), path.size());
        if (end > 0)
            names.emplace_back(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return names;
}

// Ids are compared letter by letter, so they must be those that EnumObjects gives.
std::string SpelledAsOnDisk(std::string_view path) {
    return ProgramPath(SystemPath(path));
}

bool StartsWithFolder(std::string_view path, std::string_view folder) {
    return StartsWithNoCase(path, folder) &&
           (path.size() == folder.size() || path[folder.size()] == '\\' || folder.ends_with('\\'));
}

} // namespace

// ---- Places

std::optional<std::string> SHGetPathFromIDList(const ItemIdList& ids) {
    std::string path = SHGetSpecialFolderPath(SpecialFolder::desktop);
    for (const std::string& id : ids) {
        if (id == documents_id)
            path = SHGetSpecialFolderPath(SpecialFolder::documents);
        else if (id == pictures_id)
            path = SHGetSpecialFolderPath(SpecialFolder::pictures);
        else if (id == computer_id)
            path.clear();
        else if (IsDrive(id))
            path = id == system_drive ? "C:\\" : id;
        else if (!path.empty())
            path = PathAppend(path, id);
        else
            return std::nullopt;
    }
    return path.empty() ? std::nullopt : std::optional(path);
}

std::optional<ItemIdList> ILCreateFromPath(std::string_view path) {
    const std::string full = SpelledAsOnDisk(GetFullPathName(path));
    if (full.empty() || !PathFileExists(full))
        return std::nullopt;
    const std::vector<std::string> drives = MountedDrives();
    // A stick lies below the system's drive, so the later ones go first.
    for (auto drive = drives.rbegin(); drive != drives.rend(); ++drive)
        if (StartsWithFolder(full, *drive))
            return ILCombine({computer_id, *drive},
                             SplitNames(std::string_view(full).substr(drive->size())));
    return std::nullopt;
}

ItemIdList SHGetSpecialFolderLocation(SpecialFolder folder) {
    switch (folder) {
    case SpecialFolder::desktop:
        return {};
    case SpecialFolder::documents:
        return {documents_id};
    case SpecialFolder::pictures:
        return {pictures_id};
    default:
        return ILCreateFromPath(SHGetSpecialFolderPath(folder)).value_or(ItemIdList());
    }
}

std::optional<ShellFolder> ShellFolder::BindToObject(const ItemIdList& child) const {
    if (!(GetAttributesOf(child, SFGAO_FOLDER) & SFGAO_FOLDER))
        return std::nullopt;
    return ShellFolder(ILCombine(ids_, child));
}

std::optional<ItemIdList> ShellFolder::ParseDisplayName(std::string_view name) const {
    if (ids_.empty() && IsDrive(name))
        return ILCreateFromPath(name);
    const ItemIdList names = SplitNames(name);
    const auto path = SHGetPathFromIDList(ILCombine(ids_, names));
    if (names.empty() || !path || !PathFileExists(*path))
        return std::nullopt;
    const ItemIdList spelled = SplitNames(SpelledAsOnDisk(*path));
    return ItemIdList(spelled.end() -
                          static_cast<ptrdiff_t>(std::min(names.size(), spelled.size())),
                      spelled.end());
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
    if (ids_.empty() && (contents & SHCONTF_FOLDERS))
        items = {{documents_id}, {pictures_id}, {computer_id}};
    const auto path = SHGetPathFromIDList(ids_);
    if (!path) {
        error = std::make_error_code(std::errc::no_such_file_or_directory);
        return items;
    }
    std::vector<FolderEntry> entries = ListFolder(*path, "*", error);
    std::stable_partition(entries.begin(), entries.end(),
                          [](const FolderEntry& entry) { return entry.info.is_folder; });
    for (const FolderEntry& entry : entries) {
        const bool wanted =
            contents & (entry.info.is_folder ? SHCONTF_FOLDERS : SHCONTF_NONFOLDERS);
        if (wanted && !entry.info.hidden &&
            !(ids_.empty() && IsShownAtTheTop(PathAppend(*path, entry.name))))
            items.push_back({entry.name});
    }
    return items;
}

uint32_t ShellFolder::GetAttributesOf(const ItemIdList& child, uint32_t asked) const {
    const ItemIdList ids = ILCombine(ids_, child);
    if (!ids.empty() && ids.back() == computer_id)
        return asked & (SFGAO_FOLDER | SFGAO_FILESYSANCESTOR | SFGAO_HASSUBFOLDER);
    const auto path = SHGetPathFromIDList(ids);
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
    ItemIdList folder = ids_;
    for (size_t i = 0; i < a.size() && i < b.size(); i++) {
        if (a[i] != b[i]) {
            if (const int order = VirtualOrder(a[i]) - VirtualOrder(b[i]))
                return order;
            const ShellFolder place(folder);
            const bool a_is_folder = place.GetAttributesOf({a[i]}, SFGAO_FOLDER);
            const bool b_is_folder = place.GetAttributesOf({b[i]}, SFGAO_FOLDER);
            if (a_is_folder != b_is_folder)
                return a_is_folder ? -1 : 1;
            const int order = CompareNoCase(a[i], b[i]);
            return order != 0 ? order : a[i].compare(b[i]);
        }
        folder.push_back(a[i]);
    }
    return static_cast<int>(a.size()) - static_cast<int>(b.size());
}

// ---- Names and looks

std::string ShellFolder::GetDisplayNameOf(const ItemIdList& child, ShellName form) const {
    const ItemIdList ids = ILCombine(ids_, child);
    const std::string id = ids.empty() ? "" : ids.back();
    const auto path = SHGetPathFromIDList(ids);
    if (form == ShellName::parsing)
        return path.value_or(id);
    if (form == ShellName::parsing_in_folder)
        return id;
    if (id.empty())
        return "Desktop";
    if (id == computer_id)
        return "Computer";
    if (id == system_drive)
        return "File System";
    if (path && *path == GetHomeFolder())
        return "Home";
    return IsVirtual(id) || IsDrive(id) ? std::string(PathStripPath(*path)) : id;
}

std::optional<FileInfo> ShellFolder::GetFindData(const ItemIdList& child) const {
    const auto path = SHGetPathFromIDList(ILCombine(ids_, child));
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
        return icon_desktop;
    const std::string& id = ids.back();
    if (id == computer_id)
        return icon_computer;
    if (id == pictures_id)
        return icon_pictures;
    if (id == documents_id)
        return icon_documents;
    if (IsDrive(id))
        return id == system_drive ? icon_drive : icon_removable;
    if (GetAttributesOf(child, SFGAO_FOLDER))
        return open ? icon_open_folder : icon_folder;
    return FileTypeOf(id).starts_with("image/") ? icon_picture : icon_file;
}

} // namespace platform
