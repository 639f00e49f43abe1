#include "platform/windows/idle_work.h"

#include <utility>

#include "platform/windows/host.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/messages.h"

namespace platform {

IdleWork::IdleWork(std::function<bool(int)> work)
    : work_(std::move(work)), busy_since_(GetHost().Now()) {}

bool IdleWork::TakeTurn() {
    constexpr uint64_t longest_without_work = 200;
    const auto is_overdue = [&] {
        return count_ == 0 && GetHost().Now() - busy_since_ >= longest_without_work;
    };
    Message message;
    if (!wanted_ || (!is_overdue() && PeekMessage(message, false)))
        return false;
    wanted_ = work_ && work_(count_++);
    busy_since_ = GetHost().Now();
    return true;
}

void IdleWork::Renew(const Message& message) {
    if (!wanted_) // The loop was at rest.
        busy_since_ = GetHost().Now();
    if (MayChangeSomething(message)) {
        wanted_ = true;
        count_ = 0;
    }
}

bool IdleWork::MayChangeSomething(const Message& message) {
    if (message.message == WM_PAINT || message.message == WM_TIMER)
        return false;
    if (message.message != WM_MOUSEMOVE && message.message != WM_NCMOUSEMOVE)
        return true;
    const bool same = last_move_.message == message.message && last_move_.point == message.point;
    last_move_ = message;
    return !same;
}

} // namespace platform
