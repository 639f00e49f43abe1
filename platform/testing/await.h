// Waiting for what another process does. Not all of that sends a message, so it is looked for.
#pragma once

#include <chrono>
#include <functional>
#include <gtest/gtest.h>
#include <thread>

#include "platform/windows/memory_host.h"

namespace platform {

// Handles messages until `done` is true; fails the test when that takes minutes.
inline void Await(MemoryHost& host, const std::function<bool()>& done) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(2);
    for (host.RunUntilIdle(); !done(); host.RunUntilIdle()) {
        ASSERT_LT(std::chrono::steady_clock::now(), end);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

} // namespace platform
