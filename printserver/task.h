// What the print server's queue holds.
#pragma once

#include <cstdint>
#include <string>

#include "platform/objects/object.h"

class RXPS_TaskQueue;

// The server stays for as long as a task does, also when its client has gone.
class RXPS_BackgroundTask {
public:
    explicit RXPS_BackgroundTask(int32_t client) : client_(client) {}
    virtual ~RXPS_BackgroundTask() = default;

    int32_t id() const { return id_; }
    int32_t client() const { return client_; }
    bool finished() const { return finished_; }
    virtual std::string Description() const { return "Background task"; }

    virtual void Run(RXPS_TaskQueue& queue) = 0;

protected:
    bool finished_ = false;

private:
    static inline int32_t last_id_ = 0;

    const platform::ApplicationLock lock_;
    const int32_t id_ = last_id_ = last_id_ % INT32_MAX + 1;
    const int32_t client_;
};
