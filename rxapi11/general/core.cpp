#include "rxapi11/general/core.h"

#include "rxapi11/sqm/pool.h"

#include <cstddef>
#include <new>

std::atomic<uint32_t> abort_requests = 0;

// A plain pointer, so that looking it up costs nothing and ends nothing. The core has its place in
// the thread's own storage: without any memory left it can still say so.
static constinit thread_local Core* thread_core = nullptr;
alignas(Core) static constinit thread_local std::byte place_of_core[sizeof(Core)] = {};

Core::Core() {
    forget_aborts();
}

Core::~Core() {
    // Later states may use earlier ones, so they end in reverse order.
    while (!owners.empty())
        owners.pop_back();
}

size_t Core::new_slot() {
    static std::atomic<size_t> slots = 0;
    return slots++;
}

void* Core::keep(size_t slot, std::shared_ptr<void> state) {
    if (slot >= states.size())
        states.resize(slot + 1);
    owners.push_back(std::move(state)); // may run out of memory, so it comes first
    return states[slot] = owners.back().get();
}

Core& current_core() noexcept {
    if (!thread_core) {
        // What is made first ends last: the core's states free their memory into the pool. A pool
        // that gets no memory now is tried again with the first request.
        try {
            sqm_thread_pool();
        } catch (const std::bad_alloc&) {
        }
        static thread_local struct EndOfThread {
            ~EndOfThread() { end_current_core(); }
        } end;
        (void)end;
        thread_core = new (place_of_core) Core;
    }
    return *thread_core;
}

bool has_current_core() {
    return thread_core != nullptr;
}

void end_current_core() {
    if (thread_core)
        thread_core->~Core();
    thread_core = nullptr;
}
