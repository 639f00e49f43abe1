// What is left when a process is killed, whenever that happens. It needs no library, so the tests
// of any room can use it.
#pragma once

#include <csignal>
#include <functional>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {

// Does the work in a copy of this process, which is halted before and after each system call: only
// there can files change. `look` finds them as they would stay if the copy were killed just then.
inline void AtEveryMomentOf(const std::function<void()>& work, const std::function<void()>& look) {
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
