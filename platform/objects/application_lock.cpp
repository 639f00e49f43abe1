#include <mutex>

#include "platform/objects/class_table.h"
#include "platform/objects/object.h"
#include "platform/objects/threads.h"

namespace platform {
namespace {

struct LockCount {
    std::mutex mutex;
    int count = 0;
    std::function<bool()> handler;
    std::thread::id thread;
};
LockCount& Locks() {
    static LockCount& locks = *new LockCount; // Threads may outlive static objects.
    return locks;
}

void TellUnused() {
    std::function<bool()> handler;
    {
        LockCount& locks = Locks();
        const std::lock_guard lock(locks.mutex);
        if (locks.count == 0) // Somebody may have come in the meantime.
            handler = locks.handler;
    }
    if (handler && handler())
        StopOfferingClasses();
}

} // namespace

ApplicationLock::ApplicationLock() {
    LockCount& locks = Locks();
    const std::lock_guard lock(locks.mutex);
    locks.count++;
}

ApplicationLock::~ApplicationLock() {
    LockCount& locks = Locks();
    std::unique_lock lock(locks.mutex);
    if (--locks.count > 0 || !locks.handler)
        return;
    const std::thread::id thread = locks.thread;
    lock.unlock();
    RunOnThread(thread, TellUnused);
}

int ApplicationLock::count() {
    LockCount& locks = Locks();
    const std::lock_guard lock(locks.mutex);
    return locks.count;
}

void ApplicationLock::WhenUnused(std::function<bool()> end) {
    MakeThreadCallable();
    LockCount& locks = Locks();
    const std::lock_guard lock(locks.mutex);
    locks.thread = std::this_thread::get_id();
    locks.handler = std::move(end);
}

} // namespace platform
