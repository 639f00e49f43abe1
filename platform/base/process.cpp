#include "platform/base/process.h"

#include <algorithm>
#include <condition_variable>
#include <csignal>
#include <mutex>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

extern char** environ;

namespace platform {

struct Process::State {
    std::mutex mutex;
    std::condition_variable changed;
    std::optional<int> exit_code;
};

static std::vector<char*> Pointers(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (std::string& text : texts)
        pointers.push_back(text.data());
    pointers.push_back(nullptr);
    return pointers;
}

static void AddInherited(std::vector<std::string>& variables) {
    const size_t given = variables.size();
    for (char** inherited = environ; *inherited; ++inherited) {
        const std::string_view variable = *inherited;
        const std::string_view name = variable.substr(0, variable.find('=') + 1);
        if (variable.substr(name.size()).starts_with("/proc/self/"))
            continue; // There it would be another file, or none.
        if (std::none_of(variables.begin(), variables.begin() + static_cast<ptrdiff_t>(given),
                         [&](const std::string& own) { return own.starts_with(name); }))
            variables.emplace_back(variable);
    }
}

Process Process::Start(std::vector<std::string> command, std::error_code& error,
                       std::vector<std::string> variables) {
    const std::vector<char*> arguments = Pointers(command);
    AddInherited(variables);
    const std::vector<char*> environment = Pointers(variables);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSID);
    pid_t id = 0;
    int result = command.empty() ? ENOENT
                                 : posix_spawnp(&id, arguments[0], nullptr, &attributes,
                                                arguments.data(), environment.data());
    posix_spawnattr_destroy(&attributes);
    error = std::error_code(result, std::system_category());
    Process process;
    if (result != 0)
        return process;
    process.state_ = std::make_shared<State>();
    std::thread([id, state = process.state_] {
        int status = 0;
        while (waitpid(id, &status, 0) < 0 && errno == EINTR) {
        }
        std::lock_guard lock(state->mutex);
        state->exit_code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        state->changed.notify_all();
    }).detach();
    return process;
}

std::optional<int> Process::WaitWithin(std::chrono::milliseconds time) const {
    if (!state_)
        return -1;
    std::unique_lock lock(state_->mutex);
    state_->changed.wait_for(lock, time, [&] { return state_->exit_code.has_value(); });
    return state_->exit_code;
}

} // namespace platform
