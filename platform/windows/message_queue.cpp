// Fetching, dispatching, sending and posting messages.

#include "platform/windows/message_queue.h"

#include <map>
#include <utility>

#include "platform/windows/host.h"
#include "platform/windows/input_state.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/window_record.h"

namespace platform {
namespace {

// The window's queue, and its procedures when the calling thread may run them.
struct Receiver {
    std::shared_ptr<ThreadQueue> queue;
    std::shared_ptr<const ProcedureChain> procedures;
};
Receiver FindReceiver(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    if (!window)
        return {};
    return {window->queue, window->queue->IsCurrent() ? window->procedures : nullptr};
}

Message Stamp(Message message) {
    message.time = static_cast<uint32_t>(GetHost().Now());
    message.point = GetCursorPos();
    return message;
}

} // namespace

bool GetMessage(Message& message) {
    ThreadQueue& queue = ThreadQueue::Current();
    for (;;) {
        const uint64_t seen = queue.Arrivals();
        if (queue.Fetch(message, {}, true))
            return message.message != WM_QUIT;
        Host& host = GetHost();
        if (!host.Idle())
            queue.WaitForArrival(seen, host.WaitTime(queue.TimeToNextTimer()));
    }
}

bool GetInnerMessage(Message& message) {
    if (GetMessage(message))
        return true;
    PostQuitMessage(static_cast<int>(message.wparam));
    return false;
}

bool PeekMessage(Message& message, bool remove, WindowHandle window, uint32_t first,
                 uint32_t last) {
    return ThreadQueue::Current().Fetch(message, {window, first, last}, remove);
}

bool WaitMessage(int milliseconds) {
    ThreadQueue& queue = ThreadQueue::Current();
    const uint64_t seen = queue.Arrivals();
    Message message;
    if (queue.Fetch(message, {}, false))
        return true;
    Host& host = GetHost();
    if (host.Idle())
        return true;
    const int timer = host.WaitTime(queue.TimeToNextTimer());
    const bool timer_first = timer >= 0 && (milliseconds < 0 || timer < milliseconds);
    return queue.WaitForArrival(seen, timer_first ? timer : milliseconds) || timer_first;
}

bool TranslateMessage(const Message& message) {
    if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN)
        return false;
    ThreadQueue::Current().PostKeyText();
    return true;
}

LResult DispatchMessage(const Message& message) {
    return message.window
               ? SendMessage(message.window, message.message, message.wparam, message.lparam)
               : 0;
}

LResult SendMessage(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    Receiver receiver = FindReceiver(window);
    if (!receiver.queue)
        return 0;
    if (receiver.procedures)
        return CallWindow(window, std::move(receiver.procedures), message, wparam, lparam);
    LResult result = 0;
    receiver.queue->RunAndWait([&] { result = SendMessage(window, message, wparam, lparam); });
    return result;
}

bool PostMessage(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    const auto queue =
        window == 0 ? ThreadQueue::Current().shared_from_this() : ThreadQueue::Of(window);
    return queue && queue->Post(Stamp({window, message, wparam, lparam, 0, {}}));
}

bool PostPatientMessage(WindowHandle window, uint32_t message, WParam wparam) {
    const std::shared_ptr<ThreadQueue> queue = ThreadQueue::Of(window);
    return queue && queue->PostPatient(Stamp({window, message, wparam, 0, 0, {}}));
}

void Notify(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    Receiver receiver = FindReceiver(window);
    if (receiver.procedures)
        CallWindow(window, std::move(receiver.procedures), message, wparam, lparam);
    else if (receiver.queue)
        receiver.queue->Post(Stamp({window, message, wparam, lparam, 0, {}}));
}

bool PostThreadMessage(std::thread::id thread, uint32_t message) {
    const std::shared_ptr<ThreadQueue> queue = ThreadQueue::Of(thread);
    return queue && queue->Post(Stamp({.message = message}));
}

void PostQuitMessage(int exit_code) {
    ThreadQueue::Current().Quit(exit_code);
}

void SendMessageToDescendants(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    for (const WindowHandle descendant : GetDescendants(window))
        SendMessage(descendant, message, wparam, lparam);
}

LResult SendDlgItemMessage(WindowHandle parent, uintptr_t id, uint32_t message, WParam wparam,
                           LParam lparam) {
    return SendMessage(GetDlgItem(parent, id), message, wparam, lparam);
}

uint32_t RegisterWindowMessage(std::string_view name) {
    static std::mutex mutex;
    static std::map<std::string, uint32_t, LessNoCase> numbers;
    const std::lock_guard lock(mutex);
    constexpr uint32_t first = 0xC000;
    return numbers.try_emplace(std::string(name), first + static_cast<uint32_t>(numbers.size()))
        .first->second;
}

uint32_t GetMessageTime() {
    return ThreadQueue::Current().newest.time;
}

Point GetMessagePos() {
    return ThreadQueue::Current().newest.point;
}

uintptr_t SetTimer(WindowHandle window, uintptr_t id, uint32_t milliseconds) {
    const Receiver receiver = FindReceiver(window);
    if (!receiver.queue)
        return 0;
    receiver.queue->SetTimer(window, id, milliseconds);
    return id;
}

bool KillTimer(WindowHandle window, uintptr_t id) {
    const Receiver receiver = FindReceiver(window);
    return receiver.queue && receiver.queue->KillTimer(window, id);
}

bool RunOnThread(std::thread::id thread, std::function<void()> work) {
    const std::shared_ptr<ThreadQueue> queue = ThreadQueue::Of(thread);
    return queue && queue->Run(std::move(work));
}

} // namespace platform
