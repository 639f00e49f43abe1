// Ends the process when its own end takes too long: somebody in it may be waiting for a disk that
// will never answer. By then all that a person made is stored.
#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

namespace platform {

class LastResort {
public:
    // Before what may take too long. That must be over when this object goes.
    explicit LastResort(int exit_code);
    LastResort(const LastResort&) = delete;
    ~LastResort();

private:
    std::mutex mutex_;
    std::condition_variable ended_;
    bool has_ended_ = false;
    std::thread thread_;
};

} // namespace platform
