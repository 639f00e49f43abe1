#include "platform/base/process.h"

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

Process Process::Start(std::vector<std::string> command, std::error_code& error) {
    std::vector<char*> arguments;
    for (std::string& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSID);
    pid_t id = 0;
    int result = command.empty() ? ENOENT
                                 : posix_spawnp(&id, arguments[0], nullptr, &attributes,
                                                arguments.data(), environ);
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
