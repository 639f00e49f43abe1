#include "albumist/export/folder.h"

#include <algorithm>
#include <cstdlib>

#include "albumist/foundation/files.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {

constexpr std::string_view harmful_in_links = "\"#%&/";
constexpr std::string_view harmful_in_names = "\"/:*?<>|";

bool CanWriteIn(const std::string& folder) {
    std::vector<std::string> created;
    const bool done = CreateFolderPath(folder + "\\albumist_export_temp_test_dir", created);
    RemoveEmptyFolders(created);
    return done;
}

} // namespace

EW_FolderState ValidateFolderName(std::string_view path) {
    using enum EW_FolderState;
    if (path.empty())
        return unnamed;
    if (path.ends_with('\\'))
        path.remove_suffix(1);

    bool is_shared = false, has_drive = false;
    const bool knows_shared = UT_IsUNCPath(path, is_shared);
    if (!UT_IsDriveLetterPath(path, has_drive) && !knows_shared)
        return unknown;
    if (!is_shared && !has_drive)
        return unwritable;
    return path.find_first_of(harmful_in_links) == path.npos ? usable : bad_name;
}

EW_FolderState TryFolder(std::string path) {
    using enum EW_FolderState;
    if (path.ends_with('\\'))
        path.pop_back();
    struct stat status = {};
    int missing = 0;
    if (!UT_PathExists(path, status, missing))
        return unknown;
    if (!missing && S_ISREG(status.st_mode))
        return is_file;
    if (!missing && (!S_ISDIR(status.st_mode) || !(status.st_mode & S_IWUSR)))
        return unwritable;
    return CanWriteIn(path) ? usable : unwritable;
}

bool CreateFolderPath(std::string path, std::vector<std::string>& created) {
    if (platform::PathIsDirectory(EW_WithBackslash(path)))
        return true;
    if (path.ends_with('\\'))
        path.pop_back();
    const size_t name = path.rfind('\\');
    if (name == path.npos || path.find_first_of(harmful_in_names, name) != path.npos)
        return false;
    std::error_code error;
    if (!CreateFolderPath(path.substr(0, name), created) || !platform::CreateDirectory(path, error))
        return false;
    created.push_back(path);
    return true;
}

void RemoveEmptyFolders(const std::vector<std::string>& created) {
    std::error_code not_empty;
    for (auto folder = created.rbegin(); folder != created.rend(); ++folder)
        platform::RemoveDirectory(*folder, not_empty);
}

std::string GetNearestExistingFolder(std::string path) {
    while (path.find('\\') != path.npos && !platform::PathIsDirectory(path))
        path.erase(path.rfind('\\'));
    return path;
}

std::string EW_SafeFolderName(std::string name) {
    constexpr size_t longest = 200; // More is added to it.
    name.resize(platform::CutText(name, longest).size());
    for (char& character : name)
        if (harmful_in_links.find(character) != std::string_view::npos ||
            harmful_in_names.find(character) != std::string_view::npos)
            character = '_';
    return name;
}

std::string EW_NextFolderName(const std::string& folder) {
    const size_t mark = folder.rfind('_');
    const bool is_in_name = mark != folder.npos && folder.find('\\', mark) == folder.npos;
    const long long number = is_in_name ? std::atoi(folder.c_str() + mark + 1) : 0;
    return number == 0 ? folder + "_1" : folder.substr(0, mark + 1) + std::to_string(number + 1);
}

std::string EW_WithBackslash(const std::string& folder) {
    return folder.ends_with('\\') ? folder : folder + '\\';
}
