// Objects belong to the thread that gave them out, and all calls from elsewhere run there, between
// its messages or while it waits for an answer itself.
#pragma once

#include <functional>

#include "platform/windows/message_queue.h"

namespace platform {

// Makes the calling thread one that can be called.
void MakeThreadCallable();

// Does something slow on another thread while the calling one goes on serving calls.
void DoAside(const std::function<void()>& work);

} // namespace platform
