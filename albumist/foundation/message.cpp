#include "albumist/foundation/message.h"

#include "platform/classes/thread.h"

void AS_ReportException(std::exception_ptr exception) {
    platform::CWinThread& thread = platform::CWinThread::Current();
    const platform::Message reply = {.message = platform::WM_USER};
    try {
        std::rethrow_exception(exception);
    } catch (platform::CException& error) {
        thread.ProcessWndProcException(error, reply);
    } catch (const std::bad_alloc&) {
        platform::CMemoryException error;
        thread.ProcessWndProcException(error, reply);
    } catch (const std::exception& other) {
        platform::CInternalException error(other.what());
        thread.ProcessWndProcException(error, reply);
    }
}

void AS_Queue::Post(std::unique_ptr<AS_Message> message) {
    const std::lock_guard lock(mutex);
    if (!arrived)
        return;
    const AS_Message& posted = *message;
    messages.emplace(posted.priority(), std::move(message));
    arrived(posted);
}

std::unique_ptr<AS_Message> AS_Queue::TakeFirst() {
    if (messages.empty())
        return nullptr;
    return std::move(messages.extract(messages.begin()).mapped());
}

void AS_Address::Post(std::unique_ptr<AS_Message> message) const {
    if (const std::shared_ptr<AS_Queue> queue = queue_.lock())
        queue->Post(std::move(message));
}

AS_Message::~AS_Message() {
    if (completion_)
        completion_->set_value(false);
}

std::future<bool> AS_Message::Completion() {
    return completion_.emplace().get_future();
}

AS_Handler::~AS_Handler() {
    Close();
}

bool AS_Handler::CancelIf(const AS_Predicate& test) {
    std::unique_ptr<AS_Message> cancelled; // Deleted after the lock is gone.
    const std::lock_guard lock(queue_->mutex);
    auto& messages = queue_->messages;
    for (auto entry = messages.begin(); entry != messages.end(); ++entry)
        if (test(*entry->second)) {
            cancelled = std::move(messages.extract(entry).mapped());
            return true;
        }
    return false;
}

void AS_Handler::Close() {
    decltype(AS_Queue::messages) dropped;
    const std::lock_guard lock(queue_->mutex);
    queue_->arrived = nullptr;
    dropped.swap(queue_->messages);
}

void AS_Handler::Run(AS_Message& message) {
    // The message may delete this handler, so nothing of it is touched afterwards.
    message.Process(*this);
    if (message.completion_) {
        message.completion_->set_value(true);
        message.completion_.reset();
    }
}
