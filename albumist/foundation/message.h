// Work that is handed to somebody else, and the answers to it.
//
//     class Picture : public AS_Message {
//         void Process(AS_Handler&) override { ... } // On the program's thread.
//     };
//     class Render : public AS_Message {
//         void Process(AS_Handler&) override { // On the worker.
//             requester().Post(std::make_unique<Picture>(...));
//         }
//     };
//     worker.Post(std::make_unique<Render>(3, view.address()));
//
// A handler owns the messages in its queue. It takes them by priority, the highest first, and those
// of one priority in the order they came. Its two kinds are AS_ThreadHandler, a worker thread, and
// AS_MessageRequester, whose messages are replies and run on the program's thread.
#pragma once

#include <functional>
#include <future>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <unordered_map>

class AS_Handler;
class AS_Message;

using AS_Predicate = std::function<bool(const AS_Message&)>;

// The queue of a handler. It outlives the handler for as long as somebody knows the address.
struct AS_Queue {
    using Messages = std::multimap<int, std::unique_ptr<AS_Message>, std::greater<>>;

    std::mutex mutex;
    Messages messages; // They come through Post and go through the functions below.
    // Under the lock: tells the handler of a message that has just been added. None when the
    // handler is gone.
    std::function<void(const AS_Message&)> arrived;

    void Post(std::unique_ptr<AS_Message> message);
    // Under the lock. These two answer none when there is no such message.
    std::unique_ptr<AS_Message> TakeFirst();
    std::unique_ptr<AS_Message> TakeAbout(const void* subject);
    std::unique_ptr<AS_Message> Take(Messages::iterator message);
    Messages TakeAll();

private:
    std::unordered_multimap<const void*, Messages::iterator> by_subject_;
};

// Where a handler can be reached, from any thread. What is posted to one that has died is dropped.
class AS_Address {
public:
    AS_Address() = default;
    explicit AS_Address(const std::shared_ptr<AS_Queue>& queue) : queue_(queue) {}
    void Post(std::unique_ptr<AS_Message> message) const;

private:
    std::weak_ptr<AS_Queue> queue_;
};

class AS_Message {
public:
    explicit AS_Message(int priority, AS_Address requester = {})
        : priority_(priority), requester_(std::move(requester)) {}
    virtual ~AS_Message();
    AS_Message(const AS_Message&) = delete;
    AS_Message& operator=(const AS_Message&) = delete;

    // Runs on the handler's thread; afterwards the message is deleted.
    virtual void Process(AS_Handler& handler) = 0;
    // Whether one of higher priority may ask this one to make room while it runs.
    virtual bool CanInterrupt() const { return true; }
    // Thousands may wait, and one that names what it is about is found among them at once.
    virtual const void* subject() const { return nullptr; }
    // On a worker with several threads, those that answer false still run one after the other.
    virtual bool RunsSideBySide() const { return false; }

    int priority() const { return priority_; }
    const AS_Address& requester() const { return requester_; }

    // For somebody who waits: true when the message was processed, false when it was deleted
    // without. To be asked for before the message is posted.
    std::future<bool> Completion();

private:
    friend class AS_Handler;
    int priority_;
    AS_Address requester_;
    std::optional<std::promise<bool>> completion_;
};

class AS_Handler {
public:
    AS_Handler() = default;
    AS_Handler(const AS_Handler&) = delete;
    AS_Handler& operator=(const AS_Handler&) = delete;
    virtual ~AS_Handler();

    void Post(std::unique_ptr<AS_Message> message) { queue_->Post(std::move(message)); }
    AS_Address address() const { return AS_Address(queue_); }

    // Deletes the first queued message that it is about. False when there was none.
    virtual bool CancelIf(const AS_Predicate& test);
    bool Cancel(const AS_Message* message) {
        return CancelIf([message](const AS_Message& other) { return &other == message; });
    }

protected:
    // From now on nothing more arrives, and what is queued is deleted.
    void Close();
    void Run(AS_Message& message);

    const std::shared_ptr<AS_Queue> queue_ = std::make_shared<AS_Queue>();
};

// For what escapes from a message: on the program's thread this ends where the exceptions of its
// windows do, in CWinThread::ProcessWndProcException.
void AS_ReportException(std::exception_ptr exception);
