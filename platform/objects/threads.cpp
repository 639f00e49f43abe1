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

CallTimeLimit::CallTimeLimit(std::chrono::milliseconds limit)
    : outer_(std::exchange(call_time_limit, limit)) {}

CallTimeLimit::~CallTimeLimit() {
    call_time_limit = outer_;
}

std::chrono::milliseconds CallTimeLimit::current() {
    return call_time_limit;
}

WhileWaiting::WhileWaiting(std::function<void()> handle_messages)
    : outer_(std::exchange(while_waiting, std::move(handle_messages))) {}

WhileWaiting::~WhileWaiting() {
    while_waiting = std::move(outer_);
}

void WhileWaiting::HandleMessages() {
    // A message may lead to another wait, which then handles none.
    if (const WhileWaiting inner(nullptr); inner.outer_)
        inner.outer_();
}

RunsWorkAside::RunsWorkAside(Run run) : outer_(std::exchange(run_aside, std::move(run))) {}

RunsWorkAside::~RunsWorkAside() {
    run_aside = std::move(outer_);
}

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
