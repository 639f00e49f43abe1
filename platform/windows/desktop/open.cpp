// Starting other programs: the one that the user chose for a file or link, or one by name. Always
// with a list of arguments, never through a shell.

#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/windows/desktop/desktop_host.h"

namespace platform {
namespace {

// The desktop's opener tells soon when it knows no program; otherwise it may run as long as the
// program does.
constexpr auto patience = std::chrono::milliseconds(700);

bool Start(std::vector<std::string> command) {
    std::error_code error;
    const Process process = Process::Start(std::move(command), error);
    return process && process.WaitWithin(patience).value_or(0) == 0;
}

bool IsLink(const std::string& target) {
    return target.find("://") != std::string::npos || target.starts_with("mailto:");
}

// On a memory card every photo may be run, so the permission alone says nothing.
bool IsProgram(const std::string& path) {
    struct stat info = {};
    if (stat(path.c_str(), &info) != 0 || !S_ISREG(info.st_mode) || access(path.c_str(), X_OK) != 0)
        return false;
    char start[4] = {};
    std::ifstream(path, std::ios::binary).read(start, sizeof start);
    const std::string_view found(start, sizeof start);
    return found == "\x7F"
                    "ELF" ||
           found.starts_with("#!");
}

} // namespace

bool DesktopHost::Open(const std::string& target, const std::vector<std::string>& arguments) {
    const bool is_link = IsLink(target);
    const std::string where = is_link ? target : SystemPath(target);
    if (where.empty() || where[0] == '-')
        return false;
    if (arguments.empty() && (is_link || !IsProgram(where)))
        return Start({"xdg-open", where});
    std::vector<std::string> command = {where};
    command.insert(command.end(), arguments.begin(), arguments.end());
    return Start(std::move(command));
}

} // namespace platform
