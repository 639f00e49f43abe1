// The machine's memory: how much there is.
#pragma once

#include <cstdint>

namespace platform {

struct MemoryStatus {
    uint64_t total = 0;
    uint64_t available = 0; // Without pushing other programs out.
    uint64_t total_swap = 0;
    uint64_t available_swap = 0;
};
MemoryStatus GlobalMemoryStatus();

} // namespace platform
