#include "platform/shell/execute.h"

#include <algorithm>

#include "platform/base/file.h"
#include "platform/base/number.h"
#include "platform/base/path.h"
#include "platform/shell/uri.h"
#include "platform/windows/host.h"

namespace platform {
namespace {

bool IsLink(std::string_view target) {
    return target.find("://") != std::string_view::npos || target.starts_with("mailto:");
}

const std::string index_page = "index.html";

std::string PageOfContext(std::string_view folder, uint32_t topic) {
    std::error_code error;
    const std::string list = ReadFile(PathAppend(folder, "contexts.txt"), error).value_or("");
    for (std::string_view rest = list; !rest.empty();) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        size_t used = 0;
        const auto number = ReadInteger(line, 10, &used);
        if (number != topic)
            continue;
        line.remove_prefix(std::min(line.find_first_not_of(" \t", used), line.size()));
        return std::string(line.substr(0, line.find_last_not_of(" \t\r") + 1));
    }
    return index_page;
}

} // namespace

int ShellExecute(std::string_view target, const std::vector<std::string>& arguments) {
    std::string what(target);
    if (!IsLink(target)) {
        what = GetFullPathName(target);
        if (!PathFileExists(what))
            return SE_ERR_FNF;
    }
    return GetHost().Open(what, arguments) ? shell_opened : SE_ERR_NOASSOC;
}

bool HtmlHelp(std::string_view file, uint32_t command, uint32_t topic) {
    file = file.substr(0, file.find('>'));
    const std::string_view folder = file.substr(0, file.size() - PathFindExtension(file).size());
    const bool by_context = command == HH_HELP_CONTEXT || command == HH_TP_HELP_CONTEXTMENU;
    const std::string page = by_context ? PageOfContext(folder, topic) : index_page;
    const size_t place = std::min(page.find('#'), page.size());
    const std::string path = PathAppend(folder, page.substr(0, place));
    return PathFileExists(path) && ShellExecute(FileUri(path) + page.substr(place)) == shell_opened;
}

} // namespace platform
