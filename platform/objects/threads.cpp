#include "platform/objects/threads.h"

#include <atomic>
#include <utility>

#include "platform/objects/object.h"
#include "platform/windows/thread_queue.h"

namespace platform {
namespace {

thread_local std::chrono::milliseconds call_time_limit = std::chrono::minutes(1);

} // namespace

void MakeThreadCallable() {
    ThreadQueue::Current();
}

CallTimeLimit::CallTimeLimit(std::chrono::milliseconds limit)
    : outer_(std::exchange(call_time_limit, limit)) {}

CallTimeLimit::~CallTimeLimit() {
    call_time_limit = outer_;
}

std::chrono::milliseconds CallTimeLimit::current() {
    return call_time_limit;
}

void DoAside(const std::function<void()>& work) {
    MakeThreadCallable();
    std::atomic<bool> done = false;
    const std::thread::id caller = std::this_thread::get_id();
    std::thread helper([&] {
        work();
        done = true;
        RunOnThread(caller, [] {});
    });
    ThreadQueue::Current().WaitUntil([&] { return done.load(); });
    helper.join();
}

} // namespace platform
