// A worker: one thread that processes its messages one at a time.
//
// A message that takes long looks now and then whether it was cancelled, and gives up. It may do
// the same when it was interrupted, which means that something more urgent waits behind it.
#pragma once

#include <atomic>
#include <condition_variable>
#include <thread>

#include "albumist/foundation/message.h"

enum class AS_ThreadPriority { normal, below_normal };

class AS_ThreadHandler : public AS_Handler {
public:
    AS_ThreadHandler();
    // Cancels the current message and waits. A class that overrides one of the functions below
    // calls Stop in its own destructor, while they can still be called.
    ~AS_ThreadHandler() override;

    // Throws "Thread launch failed", or whatever OnStart throws; then there is no thread.
    void Start(AS_ThreadPriority priority = AS_ThreadPriority::normal);
    // The current message is the last one. Without `wait` the thread ends by itself.
    void Stop(bool cancel_current = true, bool wait = true);

    // Cancels the current message if it is meant, else the first one in the queue.
    bool CancelIf(const AS_Predicate& test) override;
    void CancelCurrent() { cancelled_ = true; }
    void InterruptCurrent() { interrupted_ = true; }

    // For the message that is being processed.
    bool IsCurrentCancelled() const { return cancelled_; }
    bool IsCurrentInterrupted() const { return interrupted_; }

protected:
    virtual void OnStart() {}       // On the thread that calls Start, before the first message.
    virtual void BeforeProcess() {} // These two on the worker.
    virtual void OnIdle() {}        // The queue is empty; the worker is about to wait.

private:
    enum class State { none, starting, running, stopping };
    void Work();
    void ProcessNext(std::unique_lock<std::mutex>& lock);
    template <class Action>
    void Guard(Action action);

    std::thread thread_;
    std::thread::id home_; // Whoever started the worker hears of its failures.
    std::condition_variable wake_;
    State state_ = State::none; // Under the queue's lock, like the next one.
    const AS_Message* current_ = nullptr;
    std::atomic<bool> cancelled_ = false;
    std::atomic<bool> interrupted_ = false;
};
