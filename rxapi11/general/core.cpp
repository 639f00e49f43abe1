#include "rxapi11/general/core.h"

#include "rxapi11/sqm/pool.h"

#include <cassert>
#include <cstddef>
#include <new>

std::atomic<uint32_t> abort_requests = 0;

// A plain pointer, so that looking it up costs nothing and ends nothing. The core has its place in
// the thread's own storage: without any memory left it can still say so.
constinit thread_local Core* core_of_thread = nullptr;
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
    // None is 0, which a state that is asked for too early would have.
    static constinit size_t slots = 0;
    assert(slots + 1 < std::tuple_size_v<decltype(states)>);
    return ++slots;
}

void* Core::keep(size_t slot, std::shared_ptr<void> state) {
    assert(slot > 0);
    owners.push_back(std::move(state)); // may run out of memory, so it comes first
    return states[slot] = owners.back().get();
}

Core& make_core() noexcept {
    // What is made first ends last: the core's states free their memory into the pool. A pool that
    // gets no memory now is tried again with the first request.
    try {
        sqm_thread_pool();
    } catch (const std::bad_alloc&) {
    }
    static thread_local struct EndOfThread {
        ~EndOfThread() { end_current_core(); }
    } end;
    (void)end;
    return *(core_of_thread = new (place_of_core) Core);
}

bool has_current_core() {
    return core_of_thread != nullptr;
}

void end_current_core() {
    if (core_of_thread)
        core_of_thread->~Core();
    core_of_thread = nullptr;
}
