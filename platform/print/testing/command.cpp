#include "platform/print/testing/command.h"

#include <csignal>
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/base/file.h"

namespace platform {

pid_t StartCommand(const std::vector<std::string>& command, int output) {
    std::vector<char*> arguments;
    for (const std::string& argument : command)
        arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        if (output >= 0)
            dup2(output, STDOUT_FILENO);
        execvp(arguments[0], arguments.data());
        _exit(127);
    }
    return child;
}

std::optional<std::string> RunCommand(const std::vector<std::string>& command) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        return std::nullopt;
    File reading(ends[0], true);
    const pid_t child = StartCommand(command, File(ends[1], true).handle());
    std::string output;
    std::error_code error;
    char block[65536];
    while (const size_t count = reading.Read(block, sizeof block, error))
        output.append(block, count);
    int status = -1;
    waitpid(child, &status, 0);
    return status == 0 ? std::optional(std::move(output)) : std::nullopt;
}

} // namespace platform
