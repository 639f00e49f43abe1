#include "albumist/foundation/thread_handler.h"

#include <sys/resource.h>
#include <unistd.h>

#include "albumist/foundation/exception.h"
#include "platform/windows/message_queue.h"

AS_ThreadHandler::AS_ThreadHandler() {
    queue_->arrived = [this](const AS_Message& message) {
        if (current_ && message.priority() > current_->priority() && current_->CanInterrupt())
            InterruptCurrent();
        wake_.notify_one();
    };
}

AS_ThreadHandler::~AS_ThreadHandler() {
    Stop();
    Close();
}

void AS_ThreadHandler::Start(AS_ThreadPriority priority) {
    Stop(false); // One that was told to end by itself.
    home_ = std::this_thread::get_id();
    {
        const std::lock_guard lock(queue_->mutex);
        state_ = State::starting;
    }
    try {
        thread_ = std::thread([this, priority] {
            if (priority == AS_ThreadPriority::below_normal)
                setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), 5);
            Work();
        });
    } catch (const std::system_error&) {
        ThrowAppError("Thread launch failed");
    }
    try {
        OnStart();
    } catch (...) {
        Stop();
        throw;
    }
    {
        const std::lock_guard lock(queue_->mutex);
        state_ = State::running;
    }
    wake_.notify_one();
}

void AS_ThreadHandler::Stop(bool cancel_current, bool wait) {
    if (!thread_.joinable())
        return;
    {
        const std::lock_guard lock(queue_->mutex);
        state_ = State::stopping;
        if (cancel_current)
            CancelCurrent();
    }
    wake_.notify_one();
    if (wait)
        thread_.join();
}

bool AS_ThreadHandler::CancelIf(const AS_Predicate& test) {
    {
        const std::lock_guard lock(queue_->mutex);
        if (current_ && test(*current_)) {
            CancelCurrent();
            return true;
        }
    }
    return AS_Handler::CancelIf(test);
}

void AS_ThreadHandler::Work() {
    std::unique_lock lock(queue_->mutex);
    wake_.wait(lock, [this] { return state_ != State::starting; });
    while (state_ == State::running) {
        if (!queue_->messages.empty()) {
            ProcessNext(lock);
            continue;
        }
        lock.unlock();
        Guard([this] { OnIdle(); });
        lock.lock();
        wake_.wait(lock, [this] { return state_ != State::running || !queue_->messages.empty(); });
    }
}

void AS_ThreadHandler::ProcessNext(std::unique_lock<std::mutex>& lock) {
    std::unique_ptr<AS_Message> message = queue_->TakeFirst();
    current_ = message.get();
    cancelled_ = interrupted_ = false;
    lock.unlock();
    Guard([&] {
        BeforeProcess();
        Run(*message);
    });
    lock.lock();
    current_ = nullptr; // Nobody asks about it any more, so it can go.
    lock.unlock();
    message.reset();
    lock.lock();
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
