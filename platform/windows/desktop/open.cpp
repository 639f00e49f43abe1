// Starting other programs: the one that the user chose for a file or link, or one by name. Always
// with a list of arguments, never through a shell.

#include <chrono>
#include <future>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

#include "platform/base/path.h"
#include "platform/windows/desktop/desktop_host.h"

extern char** environ;

namespace platform {
namespace {

// The desktop's opener tells soon when it knows no program; otherwise it may run as long as the
// program does.
constexpr auto patience = std::chrono::milliseconds(700);

bool Start(std::vector<std::string> command) {
    std::vector<char*> arguments;
    for (std::string& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    if (posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0)
        return false;
    auto failed = std::make_shared<std::promise<bool>>();
    std::future<bool> answer = failed->get_future();
    std::thread([process, failed] {
        int status = 0;
        waitpid(process, &status, 0);
        failed->set_value(!WIFEXITED(status) || WEXITSTATUS(status) != 0);
    }).detach();
    return answer.wait_for(patience) != std::future_status::ready || !answer.get();
}

bool IsLink(const std::string& target) {
    return target.find("://") != std::string::npos || target.starts_with("mailto:");
}

} // namespace

bool DesktopHost::Open(const std::string& target, const std::vector<std::string>& arguments) {
    const std::string where = IsLink(target) ? target : SystemPath(target);
    if (where.empty() || where[0] == '-')
        return false;
    if (arguments.empty())
        return Start({"xdg-open", where});
    std::vector<std::string> command = {where};
    command.insert(command.end(), arguments.begin(), arguments.end());
    return Start(std::move(command));
}

} // namespace platform
