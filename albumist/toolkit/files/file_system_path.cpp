#include "albumist/toolkit/files/file_system_path.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "albumist/foundation/text.h"
#include "albumist/language/files.h"
#include "albumist/toolkit/files/typed_names.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

namespace {

constexpr size_t longest_name = 255; // In bytes, as file systems count.
constexpr std::string_view server_mark = "\\\\";

bool IsOnDisk(std::string_view path, std::string_view folder) {
    return !path.starts_with(server_mark) && PathFileExists(PathCombine(folder, path));
}

// A separator at the end adds no empty name.
std::vector<std::string> NamesIn(std::string_view rest) {
    std::vector<std::string> names;
    while (!rest.empty()) {
        const size_t end = std::min(rest.find('\\'), rest.size());
        names.emplace_back(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return names;
}

bool NamesDevice(std::string_view name) {
    name.remove_suffix(PathFindExtension(name).size());
    const std::string stem = UpperCase(name);
    if (stem.size() == 4 && std::isdigit(static_cast<unsigned char>(stem[3])))
        return stem.starts_with("COM") || stem.starts_with("LPT");
    return stem == "CON" || stem == "PRN" || stem == "AUX" || stem == "CLOCK$" || stem == "NUL";
}

FD_PathFault CheckNewName(std::string_view name, bool wildcards) {
    const std::string_view forbidden = wildcards ? "<>:/|\\\"" : "?*<>:/|\\\"";
    const auto is_forbidden = [&](char c) {
        return static_cast<unsigned char>(c) < ' ' || forbidden.find(c) != std::string_view::npos;
    };
    if (DisplayPath(name).size() > longest_name)
        return FD_PathFault::too_long;
    if (name.empty() || name[0] == '.')
        return FD_PathFault::dots;
    if (std::ranges::any_of(name, is_forbidden))
        return FD_PathFault::bad_character;
    if (name.find_first_not_of(". ") == std::string_view::npos)
        return FD_PathFault::dots;
    return NamesDevice(name) ? FD_PathFault::device : FD_PathFault::none;
}

FD_PathFault CheckRoot(std::string_view root) {
    if (root.size() > server_mark.size() && root.starts_with(server_mark))
        return CheckNewName(root.substr(server_mark.size()), false);
    const bool is_drive =
        root.size() == 2 && std::isalpha(static_cast<unsigned char>(root[0])) && root[1] == ':';
    return root.empty() || is_drive ? FD_PathFault::none : FD_PathFault::bad_root;
}

// White space at either end goes, unless it belongs to a name that exists.
std::string_view TrimNewEnds(std::string_view text, std::string_view folder) {
    const std::string_view trimmed = FD_Trim(text);
    if (trimmed.size() == text.size() || IsOnDisk(text, folder))
        return text;
    if (!trimmed.empty() && IsOnDisk(text.substr(0, text.find_first_of("\\/")), folder))
        return text.substr(0, text.find_last_not_of(FD_white_space) + 1);
    return trimmed;
}

std::vector<std::string> WithoutDetours(const std::vector<std::string>& names, bool has_root) {
    std::vector<std::string> way;
    for (const std::string& name : names) {
        if (name == ".." && !way.empty() && way.back() != "..")
            way.pop_back();
        else if (name != "." && (name != ".." || !has_root))
            way.push_back(name);
    }
    return way;
}

} // namespace

FD_PathParts::FD_PathParts(std::string_view text) : rest(text) {
    std::ranges::replace(rest, '/', '\\');
    if (rest.starts_with(server_mark)) {
        root = rest.substr(0, rest.find('\\', server_mark.size()));
    } else {
        const size_t colon = rest.substr(0, rest.find('\\')).find(':');
        if (colon != std::string::npos && colon > 0)
            root = rest.substr(0, colon + 1);
    }
    rest.erase(0, root.size());
    if (rest.starts_with('\\')) {
        separator = "\\";
        rest.erase(0, 1);
    }
    no_trailing_separator = !rest.empty() && !rest.ends_with('\\');
}

std::string FD_FileSystemPath::Error::GetMessage() const {
    const unsigned id = code == FD_PathFault::too_long ? IDS_NAME_TOO_LONG : IDS_BAD_FILE_NAME;
    return UT_SubstituteParams(LoadText(id), DisplayPath(path));
}

FD_FileSystemPath::FD_FileSystemPath(std::string_view text, bool wildcards, std::string folder)
    : text_(TrimNewEnds(text, folder)), wildcards_(wildcards), folder_(std::move(folder)) {
    if (const FD_PathFault fault = Validate(text_, wildcards_, folder_);
        fault != FD_PathFault::none)
        throw Error{text_, fault};
}

FD_FileSystemPath FD_FileSystemPath::With(std::string_view text) const {
    return FD_FileSystemPath(text, wildcards_, folder_);
}

FD_PathFault FD_FileSystemPath::Validate(std::string_view text, bool wildcards,
                                         std::string_view folder) {
    const FD_PathParts parts(text);
    if (const FD_PathFault fault = CheckRoot(parts.root); fault != FD_PathFault::none)
        return fault;
    const std::vector<std::string> names = NamesIn(parts.rest);
    std::string walked = parts.root + parts.separator;
    for (const std::string& name : names) {
        if (name.empty())
            return FD_PathFault::bad_root;
        const bool is_last = &name == &names.back();
        const FD_PathFault fault = CheckNewName(name, wildcards && is_last);
        if (fault != FD_PathFault::none && name != "." && name != ".." &&
            !IsOnDisk(walked + name, folder))
            return fault;
        walked += name + "\\";
    }
    return FD_PathFault::none;
}

FD_FileSystemPath FD_FileSystemPath::MakeAbsolute() const {
    const FD_PathParts parts(text_);
    if (!parts.root.empty())
        return *this;
    const std::string start = folder_.empty() ? GetCurrentDirectory() : folder_;
    return With(parts.separator.empty() ? start : FD_PathParts(start).root + "\\")
        .Append(parts.rest);
}

FD_FileSystemPath FD_FileSystemPath::Normalize() const {
    const FD_PathParts parts(text_);
    const bool has_root = !parts.root.empty();
    std::string path = parts.root + (has_root ? "\\" : parts.separator);
    std::vector<std::string> names = WithoutDetours(NamesIn(parts.rest), has_root);
    for (std::string& name : names) {
        if (name != ".." && !IsOnDisk(path + name, folder_))
            name.erase(name.find_last_not_of(". ") + 1);
        path += name + "\\";
    }
    if (!names.empty() && parts.no_trailing_separator)
        path.pop_back();
    return With(path);
}

FD_FileSystemPath FD_FileSystemPath::Append(std::string_view more) const {
    const bool joins = !text_.empty() && !more.empty() && !text_.ends_with('\\');
    return With(text_ + (joins ? "\\" : "") + std::string(more));
}
