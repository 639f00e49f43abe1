#include "platform/windows/thread_queue.h"

#include <algorithm>
#include <cassert>
#include <map>
#include <utility>

#include "platform/windows/input_state.h"
#include "platform/windows/paint_queue.h"
#include "platform/windows/window_record.h"

namespace platform {
namespace {

constexpr size_t most_posted = 1 << 22; // A thread that never looks must not eat all memory.

struct QueueList {
    std::mutex mutex;
    std::map<std::thread::id, std::weak_ptr<ThreadQueue>> queues;
};
QueueList& Queues() {
    static QueueList& list = *new QueueList; // Threads may outlive static objects.
    return list;
}

// Lives as long as its thread.
struct OwnQueue {
    std::shared_ptr<ThreadQueue> queue = std::make_shared<ThreadQueue>();
    OwnQueue() {
        QueueList& list = Queues();
        const std::lock_guard lock(list.mutex);
        list.queues[queue->thread()] = queue;
    }
    ~OwnQueue() {
        queue->Close();
        ForgetThreadWindows(*queue);
        QueueList& list = Queues();
        const std::lock_guard lock(list.mutex);
        list.queues.erase(queue->thread());
    }
};

} // namespace

ThreadQueue& ThreadQueue::Current() {
    thread_local OwnQueue own;
    return *own.queue;
}

std::shared_ptr<ThreadQueue> ThreadQueue::Of(std::thread::id thread) {
    QueueList& list = Queues();
    const std::lock_guard lock(list.mutex);
    const auto found = list.queues.find(thread);
    return found != list.queues.end() ? found->second.lock() : nullptr;
}

std::shared_ptr<ThreadQueue> ThreadQueue::Of(WindowHandle window) {
    const TreeLock tree;
    const WindowRecord* record = tree.Find(window);
    return record ? record->queue : nullptr;
}

// ---- From any thread

void ThreadQueue::Arrive() {
    arrivals_++;
    wake_.notify_all();
}

bool ThreadQueue::Post(const Message& message, Messages& messages) {
    const std::lock_guard lock(mutex_);
    if (closed_ || messages.size() >= most_posted)
        return false;
    messages.push_back(message);
    Arrive();
    return true;
}

void ThreadQueue::PostInput(RawInput input) {
    const std::lock_guard lock(mutex_);
    if (closed_)
        return;
    // Of several moves in a row only the last one counts.
    if (input.kind == RawInput::Kind::move && !input_.empty() &&
        input_.back().kind == RawInput::Kind::move && input_.back().window == input.window)
        input_.back() = std::move(input);
    else
        input_.push_back(std::move(input));
    Arrive();
}

bool ThreadQueue::Run(std::function<void()> call) {
    const std::lock_guard lock(mutex_);
    if (closed_)
        return false;
    sent_.push_back(std::move(call));
    has_sent_ = true;
    Arrive();
    return true;
}

bool ThreadQueue::RunAndWait(const std::function<void()>& call) {
    if (IsCurrent()) {
        call();
        return true;
    }
    // Ends when the call has run, or is dropped because the other thread ended.
    struct Ending {
        std::shared_ptr<ThreadQueue> sender;
        std::atomic<bool>& ended;
        ~Ending() {
            const std::shared_ptr<ThreadQueue> queue = sender;
            ended = true; // The sender may be gone from here on.
            queue->Wake();
        }
    };
    ThreadQueue& own = Current();
    std::atomic<bool> ended = false;
    bool called = false;
    auto ending = std::shared_ptr<Ending>(new Ending{own.shared_from_this(), ended});
    Run([&, ending = std::move(ending)] {
        called = true;
        call();
    });
    own.WaitUntil([&] { return ended.load(); });
    return called;
}

void ThreadQueue::RequestPaint() {
    if (!paint_.exchange(true))
        Wake();
}

void ThreadQueue::Wake() {
    const std::lock_guard lock(mutex_);
    Arrive();
}

void ThreadQueue::Forget(WindowHandle window) {
    const std::lock_guard lock(mutex_);
    for (Messages* messages : {&posted_, &patient_})
        std::erase_if(*messages, [&](const Message& message) { return message.window == window; });
    std::erase_if(timers_, [&](const Timer& timer) { return timer.window == window; });
}

void ThreadQueue::SetTimer(WindowHandle window, uintptr_t id, uint32_t period) {
    period = std::max(period, 1u);
    const uint64_t due = GetHost().Now() + period;
    const std::lock_guard lock(mutex_);
    const auto same = [&](const Timer& timer) { return timer.window == window && timer.id == id; };
    std::erase_if(timers_, same);
    timers_.push_back({window, id, period, due});
    Arrive();
}

bool ThreadQueue::KillTimer(WindowHandle window, uintptr_t id) {
    const std::lock_guard lock(mutex_);
    return std::erase_if(
        timers_, [&](const Timer& timer) { return timer.window == window && timer.id == id; });
}

void ThreadQueue::Quit(int exit_code) {
    const std::lock_guard lock(mutex_);
    quit_ = true;
    exit_code_ = exit_code;
    Arrive();
}

void ThreadQueue::Close() {
    std::deque<std::function<void()>> dropped; // Their senders are waiting for the end of these.
    const std::lock_guard lock(mutex_);
    closed_ = true;
    dropped.swap(sent_);
    posted_.clear();
    patient_.clear();
    input_.clear();
    timers_.clear();
}

// ---- From its own thread

uint64_t ThreadQueue::Arrivals() {
    const std::lock_guard lock(mutex_);
    return arrivals_;
}

bool ThreadQueue::WaitForArrival(uint64_t seen, int milliseconds) {
    std::unique_lock lock(mutex_);
    const auto arrived = [&] { return arrivals_ != seen; };
    wait_in_vain_ = {};
    if (milliseconds < 0) {
        wake_.wait(lock, arrived);
        return true;
    }
    const std::chrono::milliseconds limit(milliseconds);
    if (wake_.wait_for(lock, limit, arrived))
        return true;
    wait_in_vain_ = limit;
    return false;
}

std::chrono::milliseconds ThreadQueue::TakeWaitInVain() {
    return std::exchange(wait_in_vain_, {});
}

void ThreadQueue::AnswerSent() {
    assert(IsCurrent());
    while (has_sent_) {
        std::function<void()> call;
        {
            const std::lock_guard lock(mutex_);
            if (sent_.empty()) {
                has_sent_ = false;
                return;
            }
            call = std::move(sent_.front());
            sent_.pop_front();
        }
        call();
    }
}

void ThreadQueue::WaitUntil(const std::function<bool()>& done) {
    for (;;) {
        const uint64_t seen = Arrivals();
        AnswerSent();
        if (done())
            return;
        WaitForArrival(seen, -1);
    }
}

bool MessageRange::IncludesWindow(WindowHandle candidate) const {
    return window == 0 || window == candidate || IsChild(window, candidate);
}

bool ThreadQueue::Fetch(Message& message, const MessageRange& range, bool remove) {
    AnswerSent();
    const bool found = FetchPosted(message, range, remove) ||
                       FetchByTurns(message, range, remove) || FetchTimer(message, range, remove);
    if (found && remove)
        newest = message;
    return found;
}

// Input and painting come first. Then patient messages have a while for themselves, however much
// input there is.
bool ThreadQueue::FetchByTurns(Message& message, const MessageRange& range, bool remove) {
    constexpr uint64_t turn = 5;
    const uint64_t now = GetHost().Now();
    if (std::exchange(others_were_served_, false))
        patient_until_ = now + turn;
    if (now < patient_until_ && Find(patient_, message, range, remove))
        return true;
    if (FetchInput(message, range, remove) || FetchPaint(message, range)) {
        others_were_served_ = remove;
        return true;
    }
    return Find(patient_, message, range, remove);
}

bool ThreadQueue::FetchPosted(Message& message, const MessageRange& range, bool remove) {
    if (Find(posted_, message, range, remove))
        return true;
    const std::lock_guard lock(mutex_);
    if (!quit_ || !posted_.empty())
        return false;
    message = {.message = WM_QUIT, .wparam = static_cast<WParam>(exit_code_)};
    quit_ = !remove;
    return true;
}

bool ThreadQueue::Find(Messages& messages, Message& message, const MessageRange& range,
                       bool remove) {
    std::unique_lock lock(mutex_);
    auto at = messages.begin();
    if (range.window != 0) {
        // Whose child a window is only the tree knows, which must not be asked under this lock.
        const Messages copy = messages;
        lock.unlock();
        const auto found = std::find_if(copy.begin(), copy.end(),
                                        [&](const Message& m) { return range.Includes(m); });
        lock.lock();
        // Only this thread takes messages out, and new ones come behind them.
        at = messages.begin() + (found - copy.begin());
        if (found == copy.end())
            return false;
    } else if (range.first != 0 || range.last != 0) {
        at = std::find_if(messages.begin(), messages.end(),
                          [&](const Message& m) { return range.Includes(m.message); });
    }
    if (at == messages.end())
        return false;
    message = *at;
    if (remove)
        messages.erase(at);
    return true;
}

bool ThreadQueue::FetchInput(Message& message, const MessageRange& range, bool remove) {
    for (;;) {
        const auto found =
            std::find_if(ready_.begin(), ready_.end(),
                         [&](const InputMessage& input) { return range.Includes(input.message); });
        if (found != ready_.end()) {
            message = found->message;
            if (!remove)
                return true;
            const InputMessage input = std::move(*found);
            ready_.erase(found);
            key_text_ = input.text;
            composition_ = input.composition;
            if (!IsWindow(message.window) || !PrepareInput(input))
                continue;
            return true;
        }
        RawInput input;
        {
            const std::lock_guard lock(mutex_);
            if (input_.empty())
                return false;
            input = std::move(input_.front());
            input_.pop_front();
        }
        TranslateInput(input, ready_);
        // What the work has posted still comes before the next input.
        if (input.kind == RawInput::Kind::work && FetchPosted(message, range, remove))
            return true;
    }
}

bool ThreadQueue::FetchPaint(Message& message, const MessageRange& range) {
    if (!range.Includes(WM_PAINT) || !paint_.exchange(false))
        return false;
    const WindowHandle window = FindWindowToPaint(*this, range);
    // A window counts until it was painted, and others may wait behind it.
    if (window != 0 || range.window != 0)
        paint_ = true;
    if (window == 0)
        return false;
    message = {.window = window,
               .message = WM_PAINT,
               .time = static_cast<uint32_t>(GetHost().Now()),
               .point = GetCursorPos()};
    return true;
}

bool ThreadQueue::FetchTimer(Message& message, const MessageRange& range, bool remove) {
    if (!range.Includes(WM_TIMER))
        return false;
    std::vector<Timer> due;
    const uint64_t now = GetHost().Now();
    {
        const std::lock_guard lock(mutex_);
        for (const Timer& timer : timers_)
            if (timer.due <= now)
                due.push_back(timer);
    }
    std::stable_sort(due.begin(), due.end(),
                     [](const Timer& a, const Timer& b) { return a.due < b.due; });
    for (const Timer& timer : due) {
        if (!range.IncludesWindow(timer.window))
            continue;
        message = {.window = timer.window,
                   .message = WM_TIMER,
                   .wparam = timer.id,
                   .time = static_cast<uint32_t>(now),
                   .point = GetCursorPos()};
        const std::lock_guard lock(mutex_);
        for (Timer& kept : timers_)
            if (remove && kept.window == timer.window && kept.id == timer.id)
                kept.due = now + kept.period;
        return true;
    }
    return false;
}

int ThreadQueue::TimeToNextTimer() {
    const uint64_t now = GetHost().Now();
    const std::lock_guard lock(mutex_);
    uint64_t next = UINT64_MAX;
    for (const Timer& timer : timers_)
        next = std::min(next, timer.due);
    if (next == UINT64_MAX)
        return -1;
    return next <= now ? 0 : static_cast<int>(std::min<uint64_t>(next - now, 1 << 30));
}

void ThreadQueue::PostKeyText() {
    const std::string text = std::exchange(key_text_, {});
    std::vector<Message> letters;
    const bool alt = newest.message == WM_SYSKEYDOWN;
    for (size_t at = 0; at < text.size();) {
        Message letter = newest;
        letter.message = alt ? WM_SYSCHAR : WM_CHAR;
        letter.wparam = NextCharacter(text, at);
        letters.push_back(letter);
    }
    const std::lock_guard lock(mutex_);
    posted_.insert(posted_.begin(), letters.begin(), letters.end());
    Arrive();
}

} // namespace platform
