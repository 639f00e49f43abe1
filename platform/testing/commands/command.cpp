#include "platform/testing/commands/command.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <memory>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "platform/base/file.h"

namespace platform {

// The signal lets an X server or a print service clear up behind it.
pid_t StartCommand(const std::vector<std::string>& command, int output) {
    std::vector<char*> arguments;
    for (const std::string& argument : command)
        arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        prctl(PR_SET_PDEATHSIG, SIGTERM);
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

// Tests ask many times a second, and unlike a fork this does not halt the windows of the process.
std::string OutputOf(const std::string& line) {
    const std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen(line.c_str(), "r"), pclose);
    std::string output;
    for (int c = 0; pipe && (c = std::fgetc(pipe.get())) != EOF;)
        output += static_cast<char>(c);
    return output;
}

bool Soon(const std::function<bool()>& holds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!holds()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return true;
}

Companion::Companion(const std::string& command)
    : id_(StartCommand({"/bin/sh", "-c", "exec " + command})) {}

Companion::~Companion() {
    if (exit_code_ || id_ < 0)
        return;
    kill(id_, SIGTERM);
    waitpid(id_, nullptr, 0);
}

std::optional<int> Companion::WaitForExitCode() {
    int status = 0;
    if (!exit_code_ && Soon([&] { return waitpid(id_, &status, WNOHANG) == id_; }))
        exit_code_ = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return exit_code_;
}

} // namespace platform
