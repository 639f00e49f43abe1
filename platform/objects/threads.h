// Objects belong to the thread that gave them out, and all calls from elsewhere run there, between
// its messages or while it waits for an answer itself.
#pragma once

#include <functional>

#include "platform/windows/message_queue.h"

namespace platform {

// Makes the calling thread one that can be called.
void MakeThreadCallable();

// Does something slow on another thread while the calling one goes on serving calls. What it throws
// is passed on.
void DoAside(const std::function<void()>& work);

// A thread that waits for an answer, or for work aside, leaves its messages alone. While one of
// these lives it calls `handle_messages` instead, which is safe only under a modal dialog.
class WhileWaiting {
public:
    explicit WhileWaiting(std::function<void()> handle_messages);
    ~WhileWaiting();
    WhileWaiting(const WhileWaiting&) = delete;

    static void HandleMessages(); // For those who wait.

private:
    std::function<void()> outer_;
};

} // namespace platform
