#include "albumist/foundation/message.h"

#include <algorithm>
#include <utility>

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
    const auto place = messages.emplace(posted.priority(), std::move(message));
    if (posted.subject())
        by_subject_.emplace(posted.subject(), place);
    arrived(posted);
}

std::unique_ptr<AS_Message> AS_Queue::TakeFirst() {
    return messages.empty() ? nullptr : Take(messages.begin());
}

std::unique_ptr<AS_Message> AS_Queue::TakeAbout(const void* subject) {
    const auto found = by_subject_.find(subject);
    return found == by_subject_.end() ? nullptr : Take(found->second);
}

std::unique_ptr<AS_Message> AS_Queue::Take(Messages::iterator message) {
    const auto [first, last] = by_subject_.equal_range(message->second->subject());
    const auto named =
        std::find_if(first, last, [&](const auto& entry) { return entry.second == message; });
    if (named != last)
        by_subject_.erase(named);
    return std::move(messages.extract(message).mapped());
}

AS_Queue::Messages AS_Queue::TakeAll() {
    by_subject_.clear();
    return std::exchange(messages, {});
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
            cancelled = queue_->Take(entry);
            return true;
        }
    return false;
}

void AS_Handler::Close() {
    AS_Queue::Messages dropped;
    const std::lock_guard lock(queue_->mutex);
    queue_->arrived = nullptr;
    dropped = queue_->TakeAll();
}

void AS_Handler::Run(AS_Message& message) {
    // The message may delete this handler, so nothing of it is touched afterwards.
    message.Process(*this);
    if (message.completion_) {
        message.completion_->set_value(true);
        message.completion_.reset();
    }
}
