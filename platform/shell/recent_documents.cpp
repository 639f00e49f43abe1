#include "platform/shell/recent_documents.h"

#include <algorithm>
#include <ctime>

#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/shared_text.h"
#include "platform/shell/file_type.h"
#include "platform/shell/special_folder.h"
#include "platform/shell/uri.h"

namespace platform {
namespace {

constexpr std::string_view empty_list =
    "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
    "<xbel version=\"1.0\"\n"
    "      xmlns:bookmark=\"http://www.freedesktop.org/standards/desktop-bookmarks\"\n"
    "      xmlns:mime=\"http://www.freedesktop.org/standards/shared-mime-info\"\n"
    ">\n</xbel>\n";
constexpr std::string_view entry_end = "</bookmark>";
constexpr std::string_view address_start = "<bookmark href=\"";

std::string ListPath() {
    return PathAppend(GetDataFolder(), "recently-used.xbel");
}

std::string Escape(std::string_view text) {
    std::string result;
    for (const char c : text) {
        if (c == '&')
            result += "&amp;";
        else if (c == '<')
            result += "&lt;";
        else if (c == '"')
            result += "&quot;";
        else if (c == '\'')
            result += "&apos;";
        else
            result += c;
    }
    return result;
}

std::string Unescape(std::string_view text) {
    std::string result(text);
    const std::pair<std::string_view, std::string_view> names[] = {
        {"&apos;", "'"}, {"&quot;", "\""}, {"&lt;", "<"}, {"&gt;", ">"}, {"&amp;", "&"}};
    for (const auto& [name, character] : names)
        for (size_t at = 0; (at = result.find(name, at)) != std::string::npos; at++)
            result.replace(at, name.size(), character);
    return result;
}

// The program that runs, as a shell would take it, and once more in quotes.
std::string OpeningCommand() {
    std::string command;
    for (const char c : "\"" + SystemPath(GetModuleFileName()) + "\" %u")
        command += c == '\'' ? "'\\''" : std::string(1, c);
    return "'" + command + "'";
}

std::string MakeEntry(std::string_view uri, std::string_view type, std::string_view time) {
    const std::string program(PathStripPath(GetModuleFileName()));
    const std::string name = Escape(program), when(time);
    return "  <bookmark href=\"" + Escape(uri) + "\" added=\"" + when + "\" modified=\"" + when +
           "\" visited=\"" + when +
           "\">\n"
           "    <info>\n"
           "      <metadata owner=\"http://freedesktop.org\">\n"
           "        <mime:mime-type type=\"" +
           Escape(type) +
           "\"/>\n"
           "        <bookmark:applications>\n"
           "          <bookmark:application name=\"" +
           name + "\" exec=\"" + Escape(OpeningCommand()) + "\" modified=\"" + when +
           "\" count=\"1\"/>\n"
           "        </bookmark:applications>\n"
           "      </metadata>\n"
           "    </info>\n"
           "  </bookmark>\n";
}

} // namespace

std::string AddRecentDocument(std::string_view list, std::string_view uri, std::string_view type,
                              std::string_view time) {
    std::string result(list);
    const std::string old = std::string(address_start) + Escape(uri) + "\"";
    if (const size_t start = result.find(old); start != std::string::npos) {
        const size_t end = result.find(entry_end, start);
        if (end == std::string::npos)
            return {};
        const size_t line = result.find_last_not_of(' ', start - 1) + 1;
        const size_t next = std::min(result.find('\n', end), result.size() - 1) + 1;
        result.erase(line, next - line);
    }
    const size_t end = result.rfind("</xbel>");
    return end == std::string::npos ? "" : result.insert(end, MakeEntry(uri, type, time));
}

bool SHAddToRecentDocs(std::string_view path, std::error_code& error) {
    const std::string uri = FileUri(path);
    char time[32];
    const std::time_t now = std::time(nullptr);
    tm utc = {};
    gmtime_r(&now, &utc);
    std::strftime(time, sizeof time, "%Y-%m-%dT%H:%M:%SZ", &utc);

    bool is_sound = true;
    const auto add = [&](std::string& list) {
        const std::string longer = AddRecentDocument(list.empty() ? empty_list : list, uri,
                                                     FileTypeOf(PathStripPath(path)), time);
        is_sound = !longer.empty();
        if (is_sound)
            list = longer;
    };
    if (!SharedText(ListPath()).Update(add, error))
        return false;
    if (!is_sound)
        error = std::make_error_code(std::errc::illegal_byte_sequence);
    return is_sound;
}

std::vector<std::string> GetRecentDocuments() {
    std::error_code error;
    const std::string list = ReadFile(ListPath(), error).value_or("");
    std::vector<std::string> paths;
    for (size_t at = 0; (at = list.find(address_start, at)) != std::string::npos;) {
        at += address_start.size();
        const size_t end = list.find('"', at);
        if (const auto path = PathOfUri(Unescape(std::string_view(list).substr(at, end - at))))
            paths.push_back(*path);
    }
    std::reverse(paths.begin(), paths.end());
    return paths;
}

} // namespace platform
