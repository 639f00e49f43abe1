// While this lives, no thread can begin, as on a machine that is at its limits.
#pragma once

#include <cstddef>
#include <pthread.h>

namespace platform {

class NoNewThreads {
public:
    NoNewThreads() {
        pthread_getattr_default_np(&usual_);
        pthread_attr_t impossible;
        pthread_attr_init(&impossible);
        pthread_attr_setstacksize(&impossible, size_t{1} << 50);
        pthread_setattr_default_np(&impossible);
        pthread_attr_destroy(&impossible);
    }
    NoNewThreads(const NoNewThreads&) = delete;
    ~NoNewThreads() {
        pthread_setattr_default_np(&usual_);
        pthread_attr_destroy(&usual_);
    }

private:
    pthread_attr_t usual_;
};

} // namespace platform
