#include "albumist/toolkit/files/typed_names.h"

#include <algorithm>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/special_folder.h"

using namespace platform;

namespace {

// Slashes separate, and everything else is a letter of a name.
std::string FromSystemForm(std::string_view typed) {
    if (typed.starts_with('/'))
        return ProgramPath(typed);
    return ProgramPath(ProgramName(typed));
}

bool IsProgramForm(std::string_view typed) {
    return typed.starts_with('\\') || (typed.size() > 2 && typed[1] == ':' && typed[2] == '\\') ||
           StartsWithNoCase(typed, "C:/");
}

bool IsOneName(std::string_view text, std::string_view folder) {
    if (FD_Trim(text).empty())
        return false;
    const size_t slash = text.rfind('/');
    const std::string_view above = slash == std::string_view::npos ? "" : text.substr(0, slash);
    const auto exists = [&](std::string_view typed) {
        return PathFileExists(PathCombine(folder, FD_TypedPath(typed, folder)));
    };
    return exists(text) || (!above.empty() && exists(above));
}

} // namespace

std::string_view FD_Trim(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(FD_white_space), text.size()));
    return text.substr(0, text.find_last_not_of(FD_white_space) + 1);
}

std::vector<std::string> FD_SplitTokens(std::string_view text, std::string_view delimiters) {
    std::vector<std::string> tokens;
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of(delimiters), text.size());
        if (const std::string_view token = FD_Trim(text.substr(0, end)); !token.empty())
            tokens.emplace_back(token);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return tokens;
}

std::optional<std::vector<std::string>> FD_SplitNameList(std::string_view text) {
    constexpr size_t nowhere = std::string_view::npos;
    if (text.find('"') == nowhere)
        return FD_SplitTokens(text, "");
    std::vector<std::string> names;
    for (;;) {
        const size_t open = text.find_first_not_of(FD_white_space);
        const size_t close = open == nowhere ? nowhere : text.find('"', open + 1);
        if (close == nowhere || text[open] != '"')
            return std::nullopt;
        names.emplace_back(FD_Trim(text.substr(open + 1, close - open - 1)));
        text.remove_prefix(close + 1);
        if (names.back().empty())
            return std::nullopt;
        if (text.empty())
            return names;
        if (FD_white_space.find(text[0]) == nowhere)
            return std::nullopt;
    }
}

std::string FD_TypedPath(std::string_view typed, std::string_view folder) {
    if (typed == "~" || typed.starts_with("~/"))
        return ProgramPath(DisplayPath(GetHomeFolder()) + std::string(typed.substr(1)));
    const std::string path = FromSystemForm(typed);
    if (IsProgramForm(typed) && !PathFileExists(PathCombine(folder, path)))
        return ProgramPath(typed);
    return path;
}

std::optional<std::vector<std::string>> FD_TypedPaths(std::string_view text,
                                                      std::string_view folder) {
    auto names = IsOneName(text, folder) ? std::vector{std::string(text)} : FD_SplitNameList(text);
    if (names)
        for (std::string& name : *names)
            name = FD_TypedPath(name, folder);
    return names;
}

std::vector<std::string> FD_Completions(std::string_view typed, std::string_view folder) {
    if (typed.empty())
        return {};
    const std::string above(typed.substr(0, typed.rfind('/') + 1));
    const std::string start = ProgramName(typed.substr(above.size()));
    // The pattern only spares a look at each file of a large folder; it may let too many through.
    std::string pattern = start + "*";
    std::ranges::replace_if(
        pattern, [](char c) { return c == ';' || c == ' '; }, '?');
    const std::string listed = GetFullPathName(PathCombine(folder, FD_TypedPath(above, folder)));
    std::error_code error;
    std::vector<FolderEntry> entries = ListFolder(listed, pattern, error);
    SortForPerson(entries);
    std::vector<std::string> texts;
    for (const FolderEntry& entry : entries)
        if (!entry.info.hidden && StartsWithNoCase(entry.name, start))
            texts.push_back(above + DisplayPath(entry.name) + (entry.info.is_folder ? "/" : ""));
    return texts;
}
