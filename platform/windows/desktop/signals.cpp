#include "platform/windows/desktop/signals.h"

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <semaphore.h>
#include <thread>

#include "platform/windows/desktop/desktop_input.h"

namespace platform {
namespace {

constexpr int seconds_to_answer = 15;

sem_t signal_arrived;
std::atomic<int> newest_signal = 0;

void NoteSignal(int number) {
    newest_signal = number;
    sem_post(&signal_arrived);
}

// False when the time to answer ran out first.
bool WaitForSignalWithinLimit() {
    timespec end = {};
    clock_gettime(CLOCK_MONOTONIC, &end);
    end.tv_sec += seconds_to_answer;
    while (sem_clockwait(&signal_arrived, CLOCK_MONOTONIC, &end) != 0)
        if (errno != EINTR)
            return false;
    return true;
}

[[noreturn]] void EndProcess() {
    constexpr int exit_code_of_signals = 128;
    std::fflush(nullptr);
    std::_Exit(exit_code_of_signals + newest_signal);
}

// On a thread of its own, so that the limit also holds for a program that hangs.
[[noreturn]] void WatchSignals() {
    for (;;) {
        if (sem_wait(&signal_arrived) != 0)
            continue;
        uint64_t presses_before = 0;
        do {
            presses_before = PressCount();
            host_event::EndRequested();
        } while (WaitForSignalWithinLimit());
        if (PressCount() == presses_before) {
            host_event::EndUnanswered(EndProcess);
            std::this_thread::sleep_for(std::chrono::seconds(10));
            EndProcess();
        }
    }
}

} // namespace

void CloseOnSignals() {
    sem_init(&signal_arrived, 0, 0);
    std::thread(WatchSignals).detach();
    for (const int number : {SIGTERM, SIGINT, SIGHUP}) {
        struct sigaction action = {};
        if (sigaction(number, nullptr, &action) == 0 && action.sa_handler == SIG_IGN)
            continue; // Whoever started the program wanted that, as `nohup` does.
        action.sa_handler = NoteSignal;
        action.sa_flags = SA_RESTART;
        sigaction(number, &action, nullptr);
    }
}

} // namespace platform
