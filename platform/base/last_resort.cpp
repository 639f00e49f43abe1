#include "platform/base/last_resort.h"

#include <chrono>
#include <cstdlib>

namespace platform {

LastResort::LastResort(int exit_code)
    : thread_([this, exit_code] {
          constexpr std::chrono::seconds patience(5);
          std::unique_lock lock(mutex_);
          if (!ended_.wait_for(lock, patience, [this] { return has_ended_; }))
              std::_Exit(exit_code);
      }) {}

LastResort::~LastResort() {
    {
        const std::lock_guard lock(mutex_);
        has_ended_ = true;
    }
    ended_.notify_one();
    thread_.join();
}

} // namespace platform
