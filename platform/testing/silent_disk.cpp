#include "platform/testing/silent_disk.h"

#include <condition_variable>
#include <cstdio>
#include <mutex>
#include <sys/syscall.h>
#include <unistd.h>

namespace platform {
namespace {

std::mutex mutex;
std::condition_variable news;
SilentDisk::Call awaited = SilentDisk::Call::none;
bool is_holding = false;

void HoldUp(SilentDisk::Call call) {
    std::unique_lock lock(mutex);
    if (awaited != call)
        return;
    awaited = SilentDisk::Call::none;
    is_holding = true;
    news.notify_all();
    news.wait(lock, [] { return !is_holding; });
}

} // namespace

SilentDisk::SilentDisk(Call call) {
    const std::lock_guard lock(mutex);
    awaited = call;
}

SilentDisk::~SilentDisk() {
    const std::lock_guard lock(mutex);
    awaited = Call::none;
    is_holding = false;
    news.notify_all();
}

void SilentDisk::AwaitCaller() {
    std::unique_lock lock(mutex);
    news.wait(lock, [] { return is_holding; });
}

} // namespace platform

extern "C" {

[[gnu::visibility("default")]] int fsync(int handle) {
    platform::HoldUp(platform::SilentDisk::Call::flush);
    return static_cast<int>(syscall(SYS_fsync, handle));
}

[[gnu::visibility("default")]] int rename(const char* from, const char* to) noexcept {
    platform::HoldUp(platform::SilentDisk::Call::replace);
    return static_cast<int>(syscall(SYS_rename, from, to));
}
}
