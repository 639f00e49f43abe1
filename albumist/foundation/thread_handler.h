// A worker: one thread that processes its messages one at a time, or several threads on one queue.
// Messages always start in the queue's order, and only those that say so (RunsSideBySide) start
// while another of their kind is still running.
//
// A message that takes long looks now and then whether it was cancelled, and gives up. It may do
// the same when it was interrupted, which means that something more urgent waits behind it.
#pragma once

#include <atomic>
#include <condition_variable>
#include <list>
#include <thread>
#include <vector>

#include "albumist/foundation/message.h"

enum class AS_ThreadPriority { normal, below_normal };

class AS_ThreadHandler : public AS_Handler {
public:
    AS_ThreadHandler();
    // Cancels the current messages and waits. A class that overrides one of the functions below
    // calls Stop in its own destructor, while they can still be called.
    ~AS_ThreadHandler() override;

    // Throws "Thread launch failed", or whatever OnStart throws; then there is no thread.
    void Start(AS_ThreadPriority priority = AS_ThreadPriority::normal, int threads = 1);
    // The current messages are the last ones. Without `wait` the threads end by themselves.
    void Stop(bool cancel_current = true, bool wait = true);

    // Cancels a current message that is meant and not cancelled yet, else the first one in the
    // queue.
    bool CancelIf(const AS_Predicate& test) override;
    bool CancelAbout(const void* subject); // The same for one that names its subject.
    void CancelCurrent();                  // These two reach the messages of all threads.
    void InterruptCurrent();

    bool IsQuiet() const; // Nothing is queued or running.

    // For the message that is being processed, which asks on its own thread.
    bool IsCurrentCancelled() const;
    bool IsCurrentInterrupted() const;

protected:
    virtual void OnStart() {}       // On the thread that calls Start, before the first message.
    virtual void BeforeProcess() {} // These two on the worker.
    virtual void OnIdle() {}        // Nothing is queued or running; nothing starts meanwhile.

private:
    enum class State { none, starting, running, stopping };
    struct Lane {
        std::thread thread;
        std::condition_variable wake;
        const AS_Message* current = nullptr; // This and the next under the queue's lock.
        bool is_busy = false; // Until the message is gone, which may post its reply only then.
        std::atomic<bool> cancelled = false;
        std::atomic<bool> interrupted = false;
    };
    void Launch(AS_ThreadPriority priority);
    void Work(Lane& lane);
    bool CanStartNext() const;
    bool HasNothingToDo() const;
    void ProcessNext(Lane& lane, std::unique_lock<std::mutex>& lock);
    void Sleep(Lane& lane, std::unique_lock<std::mutex>& lock);
    void WakeOne(); // These two under the queue's lock.
    void WakeAll();
    void Rest(std::unique_lock<std::mutex>& lock);
    template <class Test, class Take>
    bool CancelOne(const Test& is_meant, const Take& take_queued);
    template <class Action>
    void Guard(Action action);

    static thread_local const Lane* own_lane_;

    std::thread::id home_;        // Whoever started the worker hears of its failures.
    std::list<Lane> lanes_;       // Under the queue's lock, like all that follows.
    std::vector<Lane*> sleepers_; // In the order in which they fell asleep.
    State state_ = State::none;
    bool rested_ = false;  // OnIdle was called since the last message.
    bool resting_ = false; // It is being called.
};
