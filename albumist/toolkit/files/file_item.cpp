#include "albumist/toolkit/files/file_item.h"

#include <algorithm>

#include "albumist/toolkit/files/path_facts.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/text.h"
#include "platform/shell/file_type.h"

using namespace platform;

namespace {

bool LeadsToFolder(const FD_FileItem& item) {
    if (!item.is_shortcut)
        return item.is_folder;
    const std::optional<std::string> target = FD_ResolveShortcut(item.path);
    return target && PathIsDirectory(*target);
}

// A large folder is listed while a person waits, so the disk is asked only once about each file.
FD_FileItem DescribeItem(const ShellFolder& folder, ItemIdList id) {
    FD_FileItem item;
    item.path = folder.GetDisplayNameOf(id, ShellName::parsing);
    item.label = DisplayPath(folder.GetDisplayNameOf(id, ShellName::normal));
    item.sort_key = NameOrderKey(item.path);
    item.info = GetFileInfo(item.path);
    item.is_folder =
        item.info ? item.info->is_folder : folder.GetAttributesOf(id, SFGAO_FOLDER) != 0;
    const std::string_view extension = PathFindExtension(item.path);
    item.is_shortcut = !item.is_folder && EqualNoCase(extension, ".lnk");
    item.type_name = item.is_folder ? TypeNameOf("inode/directory")
                                    : TypeNameOf(FileTypeOf(item.label), extension);
    item.id = std::move(id);
    return item;
}

template <class T>
int OrderOf(const T& a, const T& b) {
    return (a > b) - (a < b);
}

int CompareColumn(const FD_FileItem& a, const FD_FileItem& b, FD_Column column) {
    if (column == FD_TYPE_COLUMN)
        return CompareNoCase(a.type_name, b.type_name);
    if (column == FD_NAME_COLUMN)
        return 0;
    const FileInfo first = a.info.value_or(FileInfo());
    const FileInfo second = b.info.value_or(FileInfo());
    return column == FD_SIZE_COLUMN ? OrderOf(first.size, second.size)
                                    : OrderOf(first.modified, second.modified);
}

} // namespace

std::string FD_FileItem::GetText(FD_Column column) const {
    switch (column) {
    case FD_NAME_COLUMN:
        return label;
    case FD_SIZE_COLUMN:
        return info && !is_folder ? FD_FormatKilobytes(info->size) : "";
    case FD_TYPE_COLUMN:
        return type_name;
    default:
        return info ? FormatDate(info->modified) + " " + FormatTime(info->modified) : "";
    }
}

bool FD_MatchesFilter(std::string_view name, std::string_view patterns) {
    std::string filter(patterns);
    std::ranges::replace(filter, ' ', ';');
    return filter.empty() || PathMatchSpec(name, filter);
}

std::vector<FD_FileItem> FD_ListItems(const ShellFolder& folder, std::string_view patterns,
                                      std::error_code& error) {
    const auto ids = folder.EnumObjects(SHCONTF_FOLDERS | SHCONTF_NONFOLDERS, error);
    std::vector<std::optional<FD_FileItem>> found(ids.size());
    AskAboutEach(ids.size(), [&](size_t i) {
        FD_FileItem item = DescribeItem(folder, ids[i]);
        if (FD_MatchesFilter(PathStripPath(item.path), patterns) || LeadsToFolder(item))
            found[i] = std::move(item);
    });
    std::vector<FD_FileItem> items;
    for (std::optional<FD_FileItem>& item : found)
        if (item)
            items.push_back(std::move(*item));
    return items;
}

int FD_CompareItems(const FD_FileItem& a, const FD_FileItem& b, FD_Column column) {
    if (a.is_folder != b.is_folder)
        return a.is_folder ? -1 : 1;
    if (const int order = CompareColumn(a, b, column))
        return order;
    const int order = a.sort_key.compare(b.sort_key);
    return order != 0 ? order : a.path.compare(b.path);
}

std::string FD_FormatKilobytes(uint64_t bytes) {
    constexpr uint64_t kilobyte = 1024;
    const uint64_t kilobytes = bytes / kilobyte + (bytes % kilobyte != 0);
    return FormatWholeNumber(static_cast<int64_t>(kilobytes)) + " KB";
}
