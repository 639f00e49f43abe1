// A lock with a name that all processes of one user share. It can be used in two ways: `Lock` gives
// it to one owner at a time, and `existed` tells whether somebody else held an object of this name
// when this one was made, which is how a program notices that it runs already. The system lets go
// of both when a process dies.
#pragma once

#include <chrono>
#include <mutex>
#include <string_view>

#include "platform/base/file.h"

namespace platform {

class NamedMutex {
public:
    explicit NamedMutex(std::string_view name);
    ~NamedMutex();
    NamedMutex(const NamedMutex&) = delete;
    NamedMutex& operator=(const NamedMutex&) = delete;

    // False when the lock's file cannot be made; then nothing below works.
    explicit operator bool() const { return static_cast<bool>(file_); }
    bool existed() const { return existed_; }

    // The owner may lock again and unlocks as often as it locked. The thread that locked unlocks.
    bool Lock();
    bool LockWithin(std::chrono::milliseconds time);
    void Unlock();

private:
    bool TryLock();

    File file_;
    bool existed_ = false;
    std::recursive_mutex threads_; // The system's lock does not tell this object's threads apart.
    int depth_ = 0;
};

// How many names with this beginning somebody holds an object of.
int CountHeldNames(std::string_view beginning);

} // namespace platform
