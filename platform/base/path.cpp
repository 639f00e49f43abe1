#include "platform/base/path.h"

#include <algorithm>
#include <dirent.h>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

#include "platform/base/patience.h"
#include "platform/base/text.h"

namespace platform {
namespace {

constexpr std::string_view separators = "\\/";

// What stands for these two within a name: U+F05C and U+F03A.
constexpr std::string_view backslash_in_name = "\xEF\x81\x9C";
constexpr std::string_view colon_in_name = "\xEF\x80\xBA";

bool IsSeparator(char c) {
    return c == '\\' || c == '/';
}

bool HasDrive(std::string_view path) {
    return path.size() >= 2 && path[1] == ':' &&
           ((path[0] >= 'a' && path[0] <= 'z') || (path[0] >= 'A' && path[0] <= 'Z'));
}

bool IsDriveC(std::string_view path) {
    return HasDrive(path) && (path[0] == 'c' || path[0] == 'C');
}

// Slashes for separators, one each, without the drive. Empty when the path can name nothing.
std::string PlainSystemPath(std::string_view path) {
    if (HasDrive(path)) {
        if (!IsDriveC(path))
            return {};
        path.remove_prefix(2);
        if (path.empty())
            return ".";
    }
    std::string result;
    result.reserve(path.size());
    for (size_t at = 0; at < path.size(); ++at) {
        const char c = path[at];
        if (c == ':' || c == '\0')
            return {};
        const std::string_view ahead = path.substr(at, colon_in_name.size());
        if (ahead == colon_in_name || ahead == backslash_in_name) {
            result += ahead == colon_in_name ? ':' : '\\';
            at += ahead.size() - 1;
        } else if (!IsSeparator(c)) {
            result += c;
        } else if (result.empty() || result.back() != '/') {
            result += '/';
        }
    }
    return result;
}

bool Exists(const std::string& system_path) {
    struct stat info;
    return lstat(system_path.c_str(), &info) == 0;
}

// The name in a folder that equals the wanted one without regard to case. The order of a folder's
// names is chance, so the smallest wins when there are several.
std::string FindNameNoCase(const std::string& folder, std::string_view wanted) {
    std::unique_ptr<DIR, int (*)(DIR*)> dir(opendir(folder.empty() ? "." : folder.c_str()),
                                            closedir);
    // In the program's form a name also finds a file from elsewhere that really holds U+F03A.
    const std::string program_name = ProgramName(wanted);
    std::string found;
    while (dir) {
        const dirent* entry = readdir(dir.get());
        if (!entry)
            break;
        std::string_view name = entry->d_name;
        if ((found.empty() || name < found) && EqualNoCase(ProgramName(name), program_name))
            found = name;
    }
    return found;
}

// Walks the path from the front and mends the spelling of each name that is not there as written.
std::string MendSpelling(const std::string& path) {
    std::string result;
    size_t at = 0;
    if (path[0] == '/') {
        result = "/";
        at = 1;
    }
    while (at < path.size()) {
        size_t end = std::min(path.find('/', at), path.size());
        std::string_view name = std::string_view(path).substr(at, end - at);
        std::string exact = result + std::string(name);
        if (!Exists(exact)) {
            std::string found = FindNameNoCase(result, name);
            if (found.empty())
                return result + path.substr(at);
            exact = result + found;
        }
        result = std::move(exact);
        if (end < path.size())
            result += '/';
        at = end + 1;
    }
    return result;
}

// The length of the part that names the root: `C:\`, `\` or nothing.
size_t RootLength(std::string_view path) {
    size_t length = HasDrive(path) ? 2 : 0;
    return length < path.size() && IsSeparator(path[length]) ? length + 1 : length;
}

// Takes "." and ".." out of a path in program form and writes all separators as backslashes.
std::string Canonical(std::string_view path) {
    size_t root = RootLength(path);
    bool absolute = root > 0 && IsSeparator(path[root - 1]);
    std::vector<std::string_view> names;
    for (size_t at = root; at < path.size();) {
        size_t end = std::min(path.find_first_of(separators, at), path.size());
        std::string_view name = path.substr(at, end - at);
        at = end + 1;
        if (name == ".." && !names.empty() && names.back() != "..")
            names.pop_back();
        else if (name != "." && !name.empty() && (name != ".." || !absolute))
            names.push_back(name);
    }
    std::string result(path.substr(0, root));
    std::replace(result.begin(), result.end(), '/', '\\');
    for (size_t i = 0; i < names.size(); ++i) {
        if (i > 0)
            result += '\\';
        result += names[i];
    }
    return result;
}

bool MatchesOne(std::u32string_view name, std::u32string_view pattern) {
    size_t n = 0, p = 0, star = std::u32string_view::npos, resume = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == U'*') {
            star = p++;
            resume = n;
        } else if (p < pattern.size() && (pattern[p] == U'?' || pattern[p] == name[n])) {
            ++p;
            ++n;
        } else if (star != std::u32string_view::npos) {
            p = star + 1;
            n = ++resume;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(U'*', p) == std::u32string_view::npos;
}

} // namespace

std::string SystemPath(std::string_view path) {
    const std::string plain = PlainSystemPath(path);
    if (plain.empty())
        return plain;
    return AskDisk(path, [plain] { return Exists(plain) ? plain : MendSpelling(plain); })
        .value_or("");
}

std::string ProgramName(std::string_view name) {
    std::string result;
    result.reserve(name.size());
    for (char c : name)
        if (c == ':' || c == '\\')
            result += c == ':' ? colon_in_name : backslash_in_name;
        else
            result += c;
    return result;
}

std::string ProgramPath(std::string_view path) {
    bool absolute = !path.empty() && path[0] == '/';
    if (absolute && path.find('\0') != std::string_view::npos)
        return {};
    // A relative path may be in either form. Its backslashes separate, but a colon that follows no
    // drive can only be part of a name.
    size_t drive = HasDrive(path) && (path.size() == 2 || IsSeparator(path[2])) ? 2 : 0;
    std::string result(absolute ? "C:" : path.substr(0, drive));
    for (char c : path.substr(drive))
        if (c == ':' || (c == '\\' && absolute))
            result += c == ':' ? colon_in_name : backslash_in_name;
        else if (c != '/')
            result += c;
        else if (result.empty() || result.back() != '\\')
            result += '\\';
    return result;
}

std::string DisplayPath(std::string_view path) {
    std::string result = PlainSystemPath(path);
    return result.empty() ? std::string(path) : result;
}

std::string GetFullPathName(std::string_view path) {
    if (HasDrive(path) && !IsDriveC(path))
        return Canonical(path);
    if (IsDriveC(path))
        path.remove_prefix(2);
    if (!path.empty() && IsSeparator(path[0]))
        return Canonical("C:" + std::string(path));
    std::unique_ptr<char, void (*)(void*)> current(getcwd(nullptr, 0), free);
    return Canonical(ProgramPath(current ? current.get() : "/") + "\\" + std::string(path));
}

bool PathIsRoot(std::string_view path) {
    size_t root = RootLength(path);
    return root > 0 && root == path.size() && IsSeparator(path.back());
}

bool PathIsRelative(std::string_view path) {
    return RootLength(path) == 0;
}

bool PathIsFileSpec(std::string_view path) {
    return path.find_first_of("\\/:") == std::string_view::npos;
}

std::string_view PathStripPath(std::string_view path) {
    size_t last = path.find_last_of("\\/:");
    return last == std::string_view::npos ? path : path.substr(last + 1);
}

std::string_view PathRemoveFileSpec(std::string_view path) {
    size_t root = RootLength(path);
    size_t last = path.find_last_of(separators);
    return path.substr(0, last == std::string_view::npos || last < root ? root : last);
}

std::string_view PathFindExtension(std::string_view path) {
    std::string_view name = PathStripPath(path);
    size_t dot = name.rfind('.');
    return dot == std::string_view::npos ? path.substr(path.size()) : name.substr(dot);
}

std::string PathAppend(std::string_view folder, std::string_view more) {
    if (folder.empty())
        return Canonical(more);
    return Canonical(std::string(folder) + "\\" + std::string(more));
}

std::string PathCombine(std::string_view folder, std::string_view file) {
    return PathIsRelative(file) ? PathAppend(folder, file) : Canonical(file);
}

bool PathMatchSpec(std::string_view name, std::string_view patterns) {
    std::u32string plain = CodePoints(LowerCase(name));
    while (!patterns.empty()) {
        size_t end = std::min(patterns.find(';'), patterns.size());
        std::string_view pattern = patterns.substr(0, end);
        patterns.remove_prefix(std::min(end + 1, patterns.size()));
        pattern.remove_prefix(std::min(pattern.find_first_not_of(' '), pattern.size()));
        if (pattern == "*.*" ||
            (!pattern.empty() && MatchesOne(plain, CodePoints(LowerCase(pattern)))))
            return true;
    }
    return false;
}

std::string PathCompactPathEx(std::string_view path, size_t length) {
    constexpr std::string_view dots = "...";
    if (CharacterCount(path) <= length)
        return std::string(path);
    std::string_view name = path.substr(path.rfind('/') + 1);
    size_t tail = CharacterCount(name) + 1 + dots.size(); // `.../name`
    if (tail <= length && name.size() < path.size()) {
        std::string_view head = FirstCharacters(path, length - tail);
        return std::string(head) + ".../" + std::string(name);
    }
    if (length <= dots.size())
        return std::string(dots.substr(0, length));
    return std::string(FirstCharacters(name, length - dots.size())) + std::string(dots);
}

} // namespace platform
