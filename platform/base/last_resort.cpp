#include "platform/base/last_resort.h"

#include <chrono>
#include <cstdlib>
#include <system_error>

namespace platform {

LastResort::LastResort(int exit_code) {
    const auto watch = [this, exit_code] {
        constexpr std::chrono::seconds patience(5);
        std::unique_lock lock(mutex_);
        if (!ended_.wait_for(lock, patience, [this] { return has_ended_; }))
            std::_Exit(exit_code);
    };
    try {
        thread_ = std::thread(watch);
    } catch (const std::system_error&) {
        // The system has no room for another thread. Then the end takes as long as it takes.
    }
}

LastResort::~LastResort() {
    {
        const std::lock_guard lock(mutex_);
        has_ended_ = true;
    }
    ended_.notify_one();
    if (thread_.joinable())
        thread_.join();
}

} // namespace platform
