#include "albumist/toolkit/files/path_facts.h"

#include <filesystem>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/shortcut.h"

using namespace platform;

namespace {

std::optional<FileInfo> Ask(std::string_view path, FD_PathFacts& facts) {
    std::error_code error;
    const auto info = facts.is_silent ? std::nullopt : GetFileInfo(path, error);
    facts.is_silent |= error == std::errc::timed_out;
    return info;
}

bool IsDirectory(std::string_view path, FD_PathFacts& facts) {
    return Ask(path, facts).value_or(FileInfo()).is_folder;
}

void LookAtFile(FD_PathFacts& facts) {
    const std::string path = PathAppend(facts.folder, facts.name);
    const auto info = facts.name.empty() ? std::nullopt : Ask(path, facts);
    facts.file_exists = info.has_value();
    facts.is_read_only = info && info->read_only;
    facts.is_ordinary_file = info && (info->size > 0 || FD_IsOrdinaryFile(path));
    facts.is_pattern = !facts.file_exists && FD_HasWildcards(facts.name);
    facts.matches_all = facts.is_pattern && facts.name == "*.*";
    const std::string_view extension = PathFindExtension(facts.name);
    facts.has_extension = extension.size() > 1;
    facts.is_shortcut = EqualNoCase(extension, ".lnk");
}

} // namespace

std::optional<FD_PathFacts> FD_ParsePath(std::string_view path) {
    constexpr size_t longest_new_path = 259;
    FD_PathFacts facts;
    const bool is_folder = IsDirectory(path, facts) || PathIsRoot(path);
    facts.has_folder = is_folder || !PathIsFileSpec(path);
    facts.name = is_folder ? "" : PathStripPath(path);
    const std::string_view folder = is_folder ? path : PathRemoveFileSpec(path);
    facts.folder_was_relative = PathIsRelative(folder);
    facts.folder = GetFullPathName(folder);
    facts.folder_exists = facts.has_folder && IsDirectory(facts.folder, facts);
    if (CharacterCount(path) > longest_new_path && !facts.folder_exists)
        return std::nullopt;
    LookAtFile(facts);
    return facts;
}

FD_PathFacts FD_ParseListedPath(std::string_view path) {
    FD_PathFacts facts = {.folder = std::string(PathRemoveFileSpec(path)),
                          .name = std::string(PathStripPath(path)),
                          .has_folder = true,
                          .folder_exists = true};
    LookAtFile(facts);
    return facts;
}

bool FD_HasWildcards(std::string_view text) {
    return text.find_first_of("*?") != std::string_view::npos;
}

bool FD_IsOrdinaryFile(std::string_view path) {
    std::error_code error;
    return std::filesystem::is_regular_file(SystemPath(path), error);
}

std::optional<std::string> FD_ResolveShortcut(std::string_view path) {
    return FD_IsOrdinaryFile(path) ? ResolveShortcut(path) : std::nullopt;
}
