// What is left when a process is killed, whenever that happens. It needs no library, so the tests
// of any room can use it.
#pragma once

#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {

// Whether any thread but this one is at work. One that has just ended still gives its memory back.
inline bool IsAnotherThreadAtWork() {
    std::error_code ended;
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task", ended)) {
        std::string text;
        std::getline(std::ifstream(thread.path() / "stat"), text);
        if (thread.path().filename() != std::to_string(gettid()) &&
            text.find(") R ") != std::string::npos)
            return true;
    }
    return false;
}

// Does the work in a copy of this process, which is halted before and after each system call: only
// there can files change. `look` finds them as they would stay if the copy were killed just then.
inline void AtEveryMomentOf(const std::function<void()>& work, const std::function<void()>& look) {
    while (IsAnotherThreadAtWork()) // The copy would wait for ever for a lock that it held.
        usleep(1000);
    const pid_t child = fork();
    if (child == 0) {
        if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) == 0 && raise(SIGSTOP) == 0)
            work();
        raise(SIGKILL);
    }
    for (int status = 0; waitpid(child, &status, 0) == child && WIFSTOPPED(status);) {
        look();
        ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
    }
}

} // namespace platform
