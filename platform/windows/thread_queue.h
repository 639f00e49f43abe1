// The messages of one thread, and everything that can become one: input, paint requests, timers.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/windows/host.h"
#include "platform/windows/message_queue.h"

namespace platform {

// What the host reported, before it is known which window gets it.
struct RawInput {
    enum class Kind { move, leave, button, wheel, key, text, composing, work };
    Kind kind = Kind::work;
    WindowHandle window = 0; // The top-level window that the host named.
    Point point;
    uint32_t time = 0;
    uint32_t keys = 0; // MouseKeys, and
    bool alt = false;  // whether Alt was held.
    host_event::Button pressed_button = host_event::Button::left;
    bool pressed = false;
    bool repeated = false;
    int turn = 0;
    uint32_t key = 0;
    std::string text;
    size_t cursor = 0;
    std::function<void()> call;
};

// Input that has found its window.
struct InputMessage {
    Message message;
    int hit_code = 0; // Of mouse messages that no capture took.
    bool captured = false;
    std::string text = {};                               // What a key types.
    std::shared_ptr<const Composition> composition = {}; // What its message points to.
};

struct MessageRange {
    WindowHandle window = 0;
    uint32_t first = 0;
    uint32_t last = 0;

    bool Includes(const Message& message) const {
        return Includes(message.message) && IncludesWindow(message.window);
    }
    bool Includes(uint32_t message) const {
        return (first == 0 && last == 0) || (message >= first && message <= last);
    }
    bool IncludesWindow(WindowHandle candidate) const;
};

class ThreadQueue : public std::enable_shared_from_this<ThreadQueue> {
public:
    // That of the calling thread, made on first use.
    static ThreadQueue& Current();
    static std::shared_ptr<ThreadQueue> Of(std::thread::id thread);
    static std::shared_ptr<ThreadQueue> Of(WindowHandle window); // None when the window has gone.
    bool IsCurrent() const { return thread_ == std::this_thread::get_id(); }
    std::thread::id thread() const { return thread_; }

    // ---- From any thread
    bool Post(const Message& message) { return Post(message, posted_); }
    bool PostPatient(const Message& message) { return Post(message, patient_); }
    void PostInput(RawInput input);
    // Runs `call` on this queue's thread the next time it looks for messages. False when it ended.
    bool Run(std::function<void()> call);
    // Like Run, but waits; the calling thread goes on answering what is sent to it. On this queue's
    // own thread it calls at once.
    bool RunAndWait(const std::function<void()>& call);
    void RequestPaint(); // A window of this thread has something to paint.
    void Wake();
    void Forget(WindowHandle window);
    void SetTimer(WindowHandle window, uintptr_t id, uint32_t period);
    bool KillTimer(WindowHandle window, uintptr_t id);
    void Quit(int exit_code);
    void Close(); // The thread has ended.

    // ---- Only from its own thread
    bool Fetch(Message& message, const MessageRange& range, bool remove);
    // Answers what others send until `done` is true.
    void WaitUntil(const std::function<bool()>& done);
    // Everything that arrives is counted: whoever found nothing to do waits for the next arrival.
    uint64_t Arrivals();
    bool WaitForArrival(uint64_t seen, int milliseconds);
    // How long the newest wait lasted if nothing came, else zero. It is told only once.
    std::chrono::milliseconds TakeWaitInVain();
    void AnswerSent();
    void PostKeyText();
    int TimeToNextTimer(); // -1 when there is none.

    Message newest; // Fetched by this thread.

private:
    struct Timer {
        WindowHandle window = 0;
        uintptr_t id = 0;
        uint32_t period = 0;
        uint64_t due = 0;
    };

    using Messages = std::deque<Message>;
    bool Post(const Message& message, Messages& messages);
    bool Find(Messages& messages, Message& message, const MessageRange& range, bool remove);
    bool FetchPosted(Message& message, const MessageRange& range, bool remove);
    bool FetchByTurns(Message& message, const MessageRange& range, bool remove);
    bool FetchInput(Message& message, const MessageRange& range, bool remove);
    bool FetchPaint(Message& message, const MessageRange& range);
    bool FetchTimer(Message& message, const MessageRange& range, bool remove);
    void Arrive(); // Under the lock.

    const std::thread::id thread_ = std::this_thread::get_id();
    std::mutex mutex_;
    std::condition_variable wake_;
    uint64_t arrivals_ = 0;
    bool closed_ = false;
    Messages posted_;
    Messages patient_;
    std::deque<RawInput> input_;
    std::deque<std::function<void()>> sent_;
    std::atomic<bool> has_sent_ = false;
    std::atomic<bool> paint_ = false;
    std::vector<Timer> timers_;
    bool quit_ = false;
    int exit_code_ = 0;

    std::deque<InputMessage> ready_;  // Only its own thread's, like the next ones.
    bool others_were_served_ = false; // Than patient messages,
    uint64_t patient_until_ = 0;      // which now come first until then.
    std::chrono::milliseconds wait_in_vain_{0};
    std::string key_text_;
    std::shared_ptr<const Composition> composition_;
};

} // namespace platform
