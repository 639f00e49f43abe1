// Objects belong to the thread that gave them out, and all calls from elsewhere run there, between
// its messages or while it waits for an answer itself.
//
// A module that is linked with a copy of this library must use the threads of the program that
// loaded it, not its own idea of them; so everything goes through this table.
#pragma once

#include <functional>
#include <thread>

namespace platform {

struct ThreadServices {
    void (*join)(); // Makes the calling thread one that can be called.
    bool (*run)(std::thread::id thread, std::function<void()> work); // False when it has ended.
    void (*wait_until)(const std::function<bool()>& done);           // Goes on serving calls.
};

const ThreadServices& Threads();
void UseThreads(const ThreadServices& services);

// Does something slow on another thread while the calling one goes on serving calls.
void DoAside(const std::function<void()>& work);

} // namespace platform
