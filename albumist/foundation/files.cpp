#include "albumist/foundation/files.h"

#include <algorithm>
#include <unistd.h>

#include "albumist/foundation/script_call.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/temporary.h"
#include "platform/shell/special_folder.h"

namespace {

std::string_view ExtensionOf(std::string_view name) {
    const size_t point = name.rfind('.');
    return point == name.npos ? std::string_view() : name.substr(point + 1);
}

// The system's form of a path that may end with one backslash too many.
std::string AskedPath(std::string_view path) {
    if (path.ends_with('\\') && !platform::PathIsRoot(path))
        path.remove_suffix(1);
    return platform::SystemPath(path);
}

bool IsLink(const std::string& path) {
    struct stat status;
    return lstat(platform::SystemPath(path).c_str(), &status) == 0 && S_ISLNK(status.st_mode);
}

bool AskScript(const char* function, std::string_view path, bool& answer) {
    try {
        answer = script::call<bool>(function, path);
        return true;
    } catch (const ICI_Exception&) {
        return false;
    }
}

} // namespace

std::string UT_GetTempFileName(std::string_view prefix) {
    if (platform::GetTempPath().empty())
        ThrowWin32Error("GetTempPath failure");
    std::error_code error;
    std::string name = platform::GetTempFileName(prefix, error);
    if (error)
        ThrowWin32Error("GetTempFileName failure", error);
    return name;
}

std::string_view UT_PathFileName(std::string_view path) {
    return path.substr(path.rfind('\\') + 1);
}

std::string UT_GetPersonalFolder() {
    std::string folder = platform::SHGetSpecialFolderPath(platform::SpecialFolder::documents);
    return folder.empty() ? "C:\\" : folder;
}

bool UT_PathAccess(std::string_view path, int mode, int& result) {
    result = access(AskedPath(path).c_str(), mode);
    return true;
}

bool UT_PathExists(std::string_view path, struct stat& status, int& result) {
    result = stat(AskedPath(path).c_str(), &status);
    return true;
}

bool UT_IsUNCPath(std::string_view path, bool& answer) {
    return AskScript("UTILS_UNC_path", path, answer);
}
bool UT_IsDriveLetterPath(std::string_view path, bool& answer) {
    return AskScript("UTILS_drive_letter_path", path, answer);
}

void UT_FindFiles(std::string_view folder, std::string_view pattern,
                  std::vector<std::string>& files, bool recursive) {
    const ici::Value found =
        script::call<ici::Value>("UTILS_find_files", folder, pattern, recursive);
    for (size_t i = 0; i < found.size(); i++)
        files.emplace_back(ICI_2string(found.at(i)));
}

void UT_DeleteFiles(std::string_view folder, std::string_view pattern, bool recursive) {
    if (platform::PathIsDirectory(folder))
        script::call("UTILS_delete_files", folder, pattern, recursive);
}

UT_FileTraverser::UT_FileTraverser(std::string_view folder, bool recursive,
                                   std::optional<std::vector<std::string>> extensions)
    : extensions_(std::move(extensions)) {
    Walk(std::string(folder), recursive);
}

void UT_FileTraverser::Walk(const std::string& folder, bool recursive) {
    std::error_code error; // A folder that cannot be read has nothing to show.
    for (const platform::FolderEntry& entry : platform::ListFolder(folder, "*", error)) {
        const std::string path = platform::PathAppend(folder, entry.name);
        if (entry.info.is_folder && !IsLink(path)) {
            if (recursive && !entry.info.hidden && !entry.info.read_only) {
                folders_.push_back(path);
                Walk(path, recursive);
            }
        } else if (!extensions_ || std::ranges::count(*extensions_, ExtensionOf(entry.name)) != 0) {
            files_.push_back(path);
        }
    }
}

std::string_view UT_FileTraverser::GetBaseName(std::string_view path) {
    const std::string_view name = UT_PathFileName(path);
    return name.substr(0, name.find('.'));
}

bool UT_FileRemover::Remove() {
    bool all = true;
    std::error_code error;
    for (const std::string& file : files_)
        all &= platform::DeleteFile(file, error);
    for (auto folder = folders_.rbegin(); folder != folders_.rend(); ++folder)
        all &= platform::RemoveDirectory(*folder, error);
    return all;
}
