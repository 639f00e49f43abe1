#include "platform/installer/tree.h"

#include <filesystem>

#include "platform/base/file.h"
#include "platform/base/path.h"

namespace platform::installer {
namespace {

bool IsLink(const std::string& path) {
    std::string system = SystemPath(path);
    while (system.size() > 1 && system.ends_with('/'))
        system.pop_back();
    std::error_code ignored;
    return std::filesystem::is_symlink(system, ignored);
}

} // namespace

std::optional<std::string> PathWithin(const std::string& folder, std::string_view name) {
    std::string path = folder;
    for (bool first = true; !folder.empty(); first = false) {
        const size_t end = name.find_first_of("/\\");
        const std::string_view step = name.substr(0, end);
        if (step.empty() || step == "." || step == ".." || step.find(':') != step.npos ||
            (!first && IsLink(path)))
            break;
        path = PathAppend(path, step);
        if (end == name.npos)
            return path;
        name.remove_prefix(end + 1);
    }
    return std::nullopt;
}

void DeleteFileWithin(const std::string& folder, std::string_view name) {
    std::error_code ignored;
    if (const auto path = PathWithin(folder, name))
        DeleteFile(*path, ignored);
}

void RemoveTree(const std::string& folder) {
    std::error_code ignored;
    if (const std::string system = SystemPath(GetFullPathName(folder));
        !folder.empty() && !system.empty())
        std::filesystem::remove_all(system, ignored);
}

void RemoveEmptyFolders(const std::string& folder) {
    if (IsLink(folder))
        return;
    std::error_code ignored;
    for (const FolderEntry& entry : ListFolder(folder, "*.*", ignored))
        if (entry.info.is_folder)
            RemoveEmptyFolders(PathAppend(folder, entry.name));
    RemoveDirectory(folder, ignored);
}

void CopyTree(const std::string& from, const std::string& to) {
    std::error_code ignored;
    const std::vector<FolderEntry> entries = ListFolder(from, "*.*", ignored);
    const bool into_itself = (SystemPath(to) + "/").starts_with(SystemPath(from) + "/");
    if (!PathIsDirectory(from) || into_itself || !CreateDirectories(to, ignored))
        return;
    for (const FolderEntry& entry : entries) {
        const std::string source = PathAppend(from, entry.name),
                          target = PathAppend(to, entry.name);
        if (IsLink(source) || IsLink(target))
            continue;
        if (entry.info.is_folder)
            CopyTree(source, target);
        else
            CopyFile(source, target, false, ignored);
    }
}

} // namespace platform::installer
