// Objects belong to the thread that gave them out, and all calls from elsewhere run there, between
// its messages or while it waits for an answer itself.
#pragma once

#include <functional>

#include "platform/base/scoped_value.h"
#include "platform/windows/message_queue.h"

namespace platform {

// Makes the calling thread one that can be called.
void MakeThreadCallable();

// Does something slow on another thread while the calling one goes on serving calls. What it throws
// is passed on. False when nobody waits for it any more (see below): then the work goes on, so it
// must own all that it uses.
bool DoAside(const std::function<void()>& work);

// While one of these lives, `run` does the calling thread's work aside. So it can show that it
// takes long, and leave behind what a person does not want to wait for.
class RunsWorkAside {
public:
    using Run = std::function<bool(const std::function<void()>& work)>;

    explicit RunsWorkAside(Run run);

private:
    const ScopedValue<Run> run_;
};

// A thread that waits for an answer, or for work aside, leaves its messages alone. While one of
// these lives it calls `handle_messages` instead, which is safe only under a modal dialog.
class WhileWaiting {
public:
    explicit WhileWaiting(std::function<void()> handle_messages);

    static void HandleMessages(); // For those who wait.

private:
    const ScopedValue<std::function<void()>> handle_messages_;
};

} // namespace platform
