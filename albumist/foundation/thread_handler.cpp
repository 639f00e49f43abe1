#include "albumist/foundation/thread_handler.h"

#include <algorithm>
#include <sys/resource.h>
#include <unistd.h>

#include "albumist/foundation/exception.h"
#include "platform/base/patience.h"
#include "platform/windows/message_queue.h"

// A drive that was asleep needs some seconds. Others wait for the worker meanwhile.
constexpr platform::DiskPatience disk_patience = std::chrono::seconds(15);

thread_local const AS_ThreadHandler::Lane* AS_ThreadHandler::own_lane_ = nullptr;

AS_ThreadHandler::AS_ThreadHandler() {
    queue_->arrived = [this](const AS_Message& message) {
        for (Lane& lane : lanes_)
            if (lane.current && message.priority() > lane.current->priority() &&
                lane.current->CanInterrupt())
                lane.interrupted = true;
        WakeOne();
    };
}

AS_ThreadHandler::~AS_ThreadHandler() {
    Stop();
    Close();
}

void AS_ThreadHandler::Start(AS_ThreadPriority priority, int threads) {
    Stop(false); // Threads that were told to end by themselves.
    home_ = std::this_thread::get_id();
    {
        const std::lock_guard lock(queue_->mutex);
        state_ = State::starting;
        rested_ = false;
    }
    try {
        for (int i = 0; i < threads; i++)
            Launch(priority);
        OnStart();
    } catch (...) {
        Stop();
        throw;
    }
    const std::lock_guard lock(queue_->mutex);
    state_ = State::running;
    WakeAll();
}

void AS_ThreadHandler::Launch(AS_ThreadPriority priority) {
    const std::lock_guard lock(queue_->mutex);
    Lane& lane = lanes_.emplace_back();
    try {
        lane.thread = std::thread([this, priority, &lane] {
            if (priority == AS_ThreadPriority::below_normal)
                setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), 5);
            platform::SetDiskPatience(disk_patience);
            Work(lane);
        });
    } catch (const std::system_error&) {
        lanes_.pop_back();
        ThrowAppError("Thread launch failed");
    }
}

void AS_ThreadHandler::Stop(bool cancel_current, bool wait) {
    {
        const std::lock_guard lock(queue_->mutex);
        state_ = State::stopping;
        WakeAll();
    }
    if (cancel_current)
        CancelCurrent();
    if (!wait)
        return;
    for (Lane& lane : lanes_)
        lane.thread.join();
    const std::lock_guard lock(queue_->mutex);
    lanes_.clear();
}

bool AS_ThreadHandler::CancelIf(const AS_Predicate& test) {
    return CancelOne(test, [&] {
        const auto queued = std::ranges::find_if(
            queue_->messages, [&](const auto& entry) { return test(*entry.second); });
        return queued == queue_->messages.end() ? nullptr : queue_->Take(queued);
    });
}

bool AS_ThreadHandler::CancelAbout(const void* subject) {
    return CancelOne([&](const AS_Message& message) { return message.subject() == subject; },
                     [&] { return queue_->TakeAbout(subject); });
}

template <class Test, class Take>
bool AS_ThreadHandler::CancelOne(const Test& is_meant, const Take& take_queued) {
    std::unique_ptr<AS_Message> cancelled; // Deleted after the lock is gone.
    // One lock for both looks, or the message could start between them.
    const std::lock_guard lock(queue_->mutex);
    for (Lane& lane : lanes_)
        if (lane.current && !lane.cancelled && is_meant(*lane.current)) {
            lane.cancelled = true;
            return true;
        }
    cancelled = take_queued();
    if (!cancelled)
        return false;
    WakeOne(); // It may have kept others waiting.
    return true;
}

void AS_ThreadHandler::CancelCurrent() {
    const std::lock_guard lock(queue_->mutex);
    for (Lane& lane : lanes_)
        lane.cancelled = true;
}

void AS_ThreadHandler::InterruptCurrent() {
    const std::lock_guard lock(queue_->mutex);
    for (Lane& lane : lanes_)
        lane.interrupted = true;
}

bool AS_ThreadHandler::IsCurrentCancelled() const {
    return own_lane_ && own_lane_->cancelled;
}

bool AS_ThreadHandler::IsCurrentInterrupted() const {
    return own_lane_ && own_lane_->interrupted;
}

void AS_ThreadHandler::Work(Lane& lane) {
    own_lane_ = &lane;
    std::unique_lock lock(queue_->mutex);
    while (state_ == State::starting)
        Sleep(lane, lock);
    while (state_ == State::running) {
        if (CanStartNext())
            ProcessNext(lane, lock);
        else if (!rested_ && HasNothingToDo())
            Rest(lock);
        else
            Sleep(lane, lock);
    }
}

void AS_ThreadHandler::Sleep(Lane& lane, std::unique_lock<std::mutex>& lock) {
    sleepers_.push_back(&lane);
    lane.wake.wait(lock, [&] { return std::ranges::count(sleepers_, &lane) == 0; });
}

// It is the one that worked last. Every thread keeps memory and caches from its work, so messages
// that come one after the other should stay on one thread and not fill those of all.
void AS_ThreadHandler::WakeOne() {
    if (sleepers_.empty())
        return;
    sleepers_.back()->wake.notify_one();
    sleepers_.pop_back();
}

void AS_ThreadHandler::WakeAll() {
    while (!sleepers_.empty())
        WakeOne();
}

bool AS_ThreadHandler::CanStartNext() const {
    if (resting_ || queue_->messages.empty())
        return false;
    return queue_->messages.begin()->second->RunsSideBySide() ||
           std::ranges::all_of(lanes_, [](const Lane& lane) {
               return !lane.current || lane.current->RunsSideBySide();
           });
}

bool AS_ThreadHandler::IsQuiet() const {
    const std::lock_guard lock(queue_->mutex);
    return HasNothingToDo();
}

bool AS_ThreadHandler::HasNothingToDo() const {
    return queue_->messages.empty() &&
           std::ranges::none_of(lanes_, [](const Lane& lane) { return lane.is_busy; });
}

void AS_ThreadHandler::ProcessNext(Lane& lane, std::unique_lock<std::mutex>& lock) {
    std::unique_ptr<AS_Message> message = queue_->TakeFirst();
    lane.current = message.get();
    lane.is_busy = true;
    lane.cancelled = lane.interrupted = rested_ = false;
    if (CanStartNext())
        WakeOne();
    lock.unlock();
    Guard([&] {
        BeforeProcess();
        Run(*message);
    });
    lock.lock();
    lane.current = nullptr; // Nobody asks about it any more, so it can go.
    lock.unlock();
    message.reset();
    lock.lock();
    lane.is_busy = false;
}

void AS_ThreadHandler::Rest(std::unique_lock<std::mutex>& lock) {
    rested_ = resting_ = true;
    lock.unlock();
    Guard([this] { OnIdle(); });
    lock.lock();
    resting_ = false;
}

// A failure is no reason to end the worker: the program hears of it, and the next message has its
// turn.
template <class Action>
void AS_ThreadHandler::Guard(Action action) {
    try {
        action();
    } catch (...) {
        platform::RunOnThread(
            home_, [exception = std::current_exception()] { AS_ReportException(exception); });
    }
}
