#include "platform/objects/threads.h"

#include <atomic>

#include "platform/objects/module_server.h"
#include "platform/windows/thread_queue.h"

namespace platform {
namespace {

constexpr ThreadServices own_threads = {
    [] { ThreadQueue::Current(); },
    [](std::thread::id thread, std::function<void()> work) {
        return RunOnThread(thread, std::move(work));
    },
    [](const std::function<bool()>& done) { ThreadQueue::Current().WaitUntil(done); },
};

std::atomic<const ThreadServices*> used = &own_threads;

} // namespace

const ThreadServices& Threads() {
    return *used;
}

void UseThreads(const ThreadServices& services) {
    used = &services;
}

void DoAside(const std::function<void()>& work) {
    Threads().join();
    std::atomic<bool> done = false;
    const std::thread::id caller = std::this_thread::get_id();
    std::thread helper([&] {
        work();
        done = true;
        Threads().run(caller, [] {});
    });
    Threads().wait_until([&] { return done.load(); });
    helper.join();
}

} // namespace platform

void DllUseThreads(const platform::ThreadServices& services) {
    platform::UseThreads(services);
}
