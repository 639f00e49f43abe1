#include "platform/objects/threads.h"

#include <atomic>
#include <future>
#include <utility>

#include "platform/objects/object.h"
#include "platform/windows/thread_queue.h"

namespace platform {
namespace {

thread_local std::chrono::milliseconds call_time_limit = std::chrono::minutes(1);
thread_local std::function<void()> while_waiting;
thread_local RunsWorkAside::Run run_aside;

} // namespace

void MakeThreadCallable() {
    ThreadQueue::Current();
}

CallTimeLimit::CallTimeLimit(std::chrono::milliseconds limit) : limit_(call_time_limit, limit) {}

std::chrono::milliseconds CallTimeLimit::current() {
    return call_time_limit;
}

WhileWaiting::WhileWaiting(std::function<void()> handle_messages)
    : handle_messages_(while_waiting, std::move(handle_messages)) {}

void WhileWaiting::HandleMessages() {
    const std::function<void()> handle = while_waiting;
    const WhileWaiting inner(nullptr); // A message may lead to another wait, which handles none.
    if (handle)
        handle();
}

RunsWorkAside::RunsWorkAside(Run run) : run_(run_aside, std::move(run)) {}

bool DoAside(const std::function<void()>& work) {
    if (run_aside)
        return run_aside(work);
    MakeThreadCallable();
    std::atomic<bool> done = false;
    const std::thread::id caller = std::this_thread::get_id();
    std::packaged_task<void()> task(work);
    std::future<void> outcome = task.get_future();
    std::jthread helper([&] {
        task();
        done = true;
        RunOnThread(caller, [] {});
    });
    ThreadQueue::Current().WaitUntil([&] {
        WhileWaiting::HandleMessages();
        return done.load();
    });
    helper.join();
    outcome.get();
    return true;
}

} // namespace platform
