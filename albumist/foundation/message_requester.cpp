#include "albumist/foundation/message_requester.h"

#include "platform/windows/message_queue.h"
#include "platform/windows/window.h"

// The hidden window that all requesters of a thread share. A message to it carries the number of
// the requester whose reply has come, which may have been deleted since.
class AS_ReplyWindow {
public:
    static std::shared_ptr<AS_ReplyWindow> OfThisThread() {
        thread_local std::weak_ptr<AS_ReplyWindow> shared;
        std::shared_ptr<AS_ReplyWindow> window = shared.lock();
        if (!window || !platform::IsWindow(window->handle_))
            shared = window = std::make_shared<AS_ReplyWindow>();
        return window;
    }

    AS_ReplyWindow() {
        constexpr const char* name = "AS_MessageRequester";
        if (!platform::IsClassRegistered(name))
            platform::RegisterClass({.name = name});
        handle_ = platform::CreateWindow(
            {.class_name = name, .style = platform::WS_POPUP, .procedure = [this](auto... message) {
                 return OnMessage(message...);
             }});
    }
    ~AS_ReplyWindow() { platform::DestroyWindow(handle_); }

    uintptr_t Add(AS_MessageRequester& requester) {
        requesters_[++newest_] = &requester;
        return newest_;
    }
    void Remove(uintptr_t number) { requesters_.erase(number); }
    // From any thread.
    void Announce(uintptr_t number) const {
        platform::PostPatientMessage(handle_, platform::WM_USER, number);
    }

private:
    platform::LResult OnMessage(platform::WindowHandle window, uint32_t message,
                                platform::WParam wparam, platform::LParam lparam) {
        if (message != platform::WM_USER)
            return platform::CallNextProcedure(window, message, wparam, lparam);
        const auto found = requesters_.find(wparam);
        if (found == requesters_.end())
            return 0;
        try {
            found->second->ProcessOne();
        } catch (...) {
            AS_ReportException(std::current_exception());
        }
        return 0;
    }

    platform::WindowHandle handle_ = 0;
    std::map<uintptr_t, AS_MessageRequester*> requesters_;
    uintptr_t newest_ = 0;
};

AS_MessageRequester::AS_MessageRequester()
    : window_(AS_ReplyWindow::OfThisThread()), number_(window_->Add(*this)) {
    const std::lock_guard lock(queue_->mutex);
    queue_->arrived = [this](const AS_Message&) {
        // One announcement is enough for all that wait: each reply announces the next.
        if (queue_->messages.size() == 1)
            window_->Announce(number_);
    };
}

AS_MessageRequester::~AS_MessageRequester() {
    window_->Remove(number_);
    Close();
}

void AS_MessageRequester::ProcessOne() {
    std::unique_ptr<AS_Message> reply;
    {
        const std::lock_guard lock(queue_->mutex);
        reply = queue_->TakeFirst();
        if (!queue_->messages.empty())
            window_->Announce(number_);
    }
    if (reply)
        Run(*reply);
}
