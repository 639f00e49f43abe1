#include "platform/installer/session.h"

#include <algorithm>

#include "platform/base/path.h"
#include "platform/shell/special_folder.h"

namespace platform::installer {
namespace {

// The text up to the first `end`, which is taken off with it.
std::string_view TakeUpTo(std::string_view& rest, std::string_view end) {
    const size_t at = rest.find(end);
    const std::string_view taken = rest.substr(0, at);
    rest.remove_prefix(at == rest.npos ? rest.size() : at + end.size());
    return taken;
}

std::string TakeValue(std::string_view& rest) {
    if (!rest.starts_with('"'))
        return std::string(TakeUpTo(rest, " "));
    std::string value;
    for (; rest.starts_with('"'); value += rest.starts_with('"') ? "\"" : "") {
        rest.remove_prefix(1);
        if (rest.find('"') == rest.npos)
            throw Failure("A quote on the command line has no end.");
        value += TakeUpTo(rest, "\"");
    }
    return value;
}

// A transform is a stream with a line for each property that it changes: name, tab, value.
void ApplyTransform(const Database& database, const std::string& name) {
    const std::string rows = database.Stream(name);
    for (std::string_view rest = rows; !rest.empty();) {
        std::string_view line = TakeUpTo(rest, "\n");
        const std::string property(TakeUpTo(line, "\t"));
        database.Query("UPDATE `Property` SET `Value` = ? WHERE `Property` = ?",
                       {std::string(line), property});
    }
}

std::string AsFolder(const std::string& path) {
    const std::string full = GetFullPathName(ProgramPath(path));
    return full.ends_with('\\') ? full : full + "\\";
}

} // namespace

Properties ReadPropertyText(std::string_view text) {
    Properties read;
    while (!text.empty()) {
        if (text.starts_with(' ')) {
            text.remove_prefix(1);
            continue;
        }
        const std::string name(text.substr(0, text.find('=')));
        if (!IsPlainWord(name) || name.size() == text.size())
            throw Failure("The command line has \"" + name + "\" where a property should be.");
        text.remove_prefix(name.size() + 1);
        read[name] = TakeValue(text);
    }
    return read;
}

Session::Session(const std::string& package, const Properties& given, bool with_dialogs)
    : database(package), has_dialogs(with_dialogs) {
    if (const auto transform = given.find("TRANSFORMS");
        transform != given.end() && transform->second.starts_with(':'))
        ApplyTransform(database, transform->second.substr(1));
    for (const Row& row : database.Query("SELECT `Property`, `Value` FROM `Property`"))
        Set(row[0], row[1]);
    for (const auto& [name, value] : given)
        Set(name, value);
    for (const Row& row : database.Query("SELECT `Directory` FROM `Directory`"))
        if (const std::string folder = Get(row[0]); !folder.empty())
            Set(row[0], AsFolder(folder));
    Set("SourceDir", AsFolder(std::string(PathRemoveFileSpec(GetFullPathName(package)))));
    Set("LocalProgramsFolder", AsFolder(PathAppend(GetHomeFolder(), ".local\\opt")));
    Set("ProgramMenuFolder", AsFolder(PathAppend(GetDataFolder(), "applications")));
}

std::string Session::Get(std::string_view name) const {
    const auto found = properties.find(name);
    return found == properties.end() ? "" : found->second;
}

void Session::Set(const std::string& name, const std::string& value) {
    properties[name] = value;
}

std::string Session::Format(std::string_view text, bool for_people) const {
    std::string result;
    while (!text.empty()) {
        result += TakeUpTo(text, "[");
        const std::string value = Get(TakeUpTo(text, "]"));
        result += for_people && value.ends_with('\\')
                      ? DisplayPath(value.substr(0, value.size() - 1))
                      : value;
    }
    return result;
}

bool Session::Holds(std::string_view condition) const {
    const auto holds = [&](std::string_view term) {
        const bool negated = term.starts_with("NOT ");
        term.remove_prefix(negated ? 4 : 0);
        const std::string value = Get(TakeUpTo(term, "="));
        return negated != (term.empty() ? !value.empty() : value == TakeValue(term));
    };
    bool any = condition.empty();
    while (!condition.empty()) {
        bool all = true;
        for (std::string_view terms = TakeUpTo(condition, " OR "); !terms.empty();)
            all &= holds(TakeUpTo(terms, " AND "));
        any |= all;
    }
    return any;
}

void Session::ResolveFolders() {
    std::vector<Row> open =
        database.Query("SELECT `Directory`, `Directory_Parent`, `DefaultDir` FROM `Directory`");
    const auto resolve = [&](const Row& row) {
        const std::string &folder = row[0], &name = row[2];
        if (name.empty() || name == ".." || name.find_first_of("/\\:") != name.npos)
            throw Failure("The package names the folder \"" + name +
                          "\", which lies outside the installation.");
        const auto is_parent = [&](const Row& other) { return other[0] == row[1]; };
        if (Get(folder).empty() && (Get(row[1]).empty() || std::ranges::any_of(open, is_parent)))
            return false;
        Set(folder, AsFolder(Get(folder).empty() ? Get(row[1]) + name : Get(folder)));
        return true;
    };
    while (!open.empty()) {
        const auto next = std::ranges::find_if(open, resolve);
        if (next == open.end())
            throw Failure("The package's folder " + open[0][0] + " has no place.");
        open.erase(next);
    }
}

} // namespace platform::installer
