// Lets go of one of the start-up's named locks at the end of a scope, unless it is disarmed. It
// acts on the variable that holds the lock, and leaves that empty.
#pragma once

#include <optional>

#include "platform/base/lock.h"

class AB_HandleGuard {
public:
    explicit AB_HandleGuard(std::optional<platform::NamedMutex>& variable) : variable_(variable) {}
    ~AB_HandleGuard() { Close(); }
    AB_HandleGuard(const AB_HandleGuard&) = delete;

    void Disarm() { disarmed_ = true; }
    void Close() {
        if (!disarmed_)
            variable_.reset();
    }

private:
    std::optional<platform::NamedMutex>& variable_;
    bool disarmed_ = false;
};

// Closing a lock releases it too.
using AB_MutexGuard = AB_HandleGuard;
