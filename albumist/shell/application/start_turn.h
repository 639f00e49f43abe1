// The turn of this start. Starts of the program on one display come one after the other, so that
// each finds the window of the one before; whoever comes next waits until the turn is passed on.
//
// Each way in which that happens has its function here. Only the first one that comes counts.
#pragma once

#include <string>

#include "albumist/shell/application/handle_guard.h"

class AB_StartTurn {
public:
    static std::string MutexName();

    void WaitForIt();
    bool IsHeld() const { return mutex_.has_value(); }

    // The interface is up, or the start has failed, by the end of this guard's scope.
    [[nodiscard]] AB_MutexGuard PassWhenStarted() { return AB_MutexGuard(mutex_); }
    // A person may take all day to answer, and a printer to print.
    void PassBeforeMessage() { mutex_.reset(); }
    void PassBeforePrinting() { mutex_.reset(); }
    // The client that this start was for has not begun.
    void PassWithoutClient() { mutex_.reset(); }
    void PassAtEnd() { mutex_.reset(); }

private:
    std::optional<platform::NamedMutex> mutex_;
};
