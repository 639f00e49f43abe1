// The desktop's tree of folders: at its top the user's home, documents and pictures, the computer
// with its drives, and whatever lies on the desktop. Of a user without a desktop folder the home is
// the top. Items are named by id lists (see item_ids.h), which are plain values; nothing is kept
// open.
//
// An item that is gone, or that the user may not see, answers empty texts and no attributes.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include "platform/base/file.h"
#include "platform/shell/item_ids.h"
#include "platform/shell/special_folder.h"

namespace platform {

enum ShellAttributes : uint32_t {
    SFGAO_FILESYSTEM = 1,      // It has a path.
    SFGAO_FILESYSANCESTOR = 2, // What has a path is somewhere below it.
    SFGAO_FOLDER = 4,
    SFGAO_HASSUBFOLDER = 8,
    SFGAO_LINK = 16, // A shortcut file.
    SFGAO_READONLY = 32,
    SFGAO_REMOVABLE = 64,
    // Callers ask for these too, but nothing here is any of them.
    SFGAO_SHARE = 128,
    SFGAO_GHOSTED = 256,
    SFGAO_HIDDEN = 512,
    SFGAO_ISSLOW = 1024,
};

enum ShellContents : uint32_t { SHCONTF_FOLDERS = 1, SHCONTF_NONFOLDERS = 2 };

enum class ShellName {
    normal,            // SHGDN_NORMAL and SHGDN_INFOLDER: as people know it.
    parsing,           // SHGDN_FORPARSING: its path.
    parsing_in_folder, // Both: its file name.
};

class ShellFolder {
public:
    explicit ShellFolder(ItemIdList ids = {}); // The desktop, when there are none.

    const ItemIdList& ids() const { return ids_; }

    // The ids of what is in the folder, hidden things left out, in the order of CompareIDs.
    std::vector<ItemIdList> EnumObjects(uint32_t contents, std::error_code& error) const;
    std::optional<ShellFolder> BindToObject(const ItemIdList& child) const;

    // Only the attributes that are asked for; looking for sub-folders takes the longest.
    uint32_t GetAttributesOf(const ItemIdList& child, uint32_t asked) const;
    std::string GetDisplayNameOf(const ItemIdList& child, ShellName form) const;
    // The ids of a path below this folder; at the desktop also of a whole path.
    std::optional<ItemIdList> ParseDisplayName(std::string_view name) const;
    // Below 0, 0 or above 0: folders before files, then by name as the user's language orders them.
    int CompareIDs(const ItemIdList& a, const ItemIdList& b) const;

    std::optional<FileInfo> GetFindData(const ItemIdList& child) const;
    std::string GetTypeName(const ItemIdList& child) const;
    std::string GetInfoTip(const ItemIdList& child) const;
    // Its number in the system's image lists (see system_icons.h).
    int GetIconIndex(const ItemIdList& child, bool open = false) const;

private:
    std::optional<std::string> PathOf(const ItemIdList& child) const;

    ItemIdList ids_;
    std::optional<std::string> path_;
};

// The path of an item, if it has one, and the item of a path, below the computer.
std::optional<std::string> SHGetPathFromIDList(const ItemIdList& ids);
std::optional<ItemIdList> ILCreateFromPath(std::string_view path);
ItemIdList SHGetSpecialFolderLocation(SpecialFolder folder);

} // namespace platform
