// The machine's memory: how much there is, and whole pages of it for those who manage their own.
#pragma once

#include <cstddef>
#include <cstdint>

namespace platform {

struct MemoryStatus {
    uint64_t total = 0;
    uint64_t available = 0; // Without pushing other programs out.
    uint64_t total_swap = 0;
    uint64_t available_swap = 0;
};
MemoryStatus GlobalMemoryStatus();

// Requests for pages are best made in multiples of this.
constexpr size_t page_granularity = 65536;

// Fresh memory that reads as zeros, or null; it goes back whole, with the size it was asked for.
void* AllocatePages(size_t bytes);
void ReleasePages(void* pages, size_t bytes);

} // namespace platform
