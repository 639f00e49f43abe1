// While a FullDisk lives, no file of this process or of its children grows beyond a given size: a
// write that would make it larger fails. It needs no library, so the tests of any room can use it.
#pragma once

#include <csignal>
#include <sys/resource.h>

namespace platform {

class FullDisk {
public:
    explicit FullDisk(rlim_t bytes_a_file) {
        getrlimit(RLIMIT_FSIZE, &usual_limit_);
        const rlimit limit = {bytes_a_file, usual_limit_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &usual_limit_);
        std::signal(SIGXFSZ, usual_handler_);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    rlimit usual_limit_ = {};
    // The signal would end the process before the write could fail.
    const sighandler_t usual_handler_ = std::signal(SIGXFSZ, SIG_IGN);
};

} // namespace platform
