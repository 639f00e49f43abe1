#include "rxapi11/general/core.h"

#include "rxapi11/sqm/pool.h"

std::atomic<uint32_t> abort_requests = 0;

// A plain pointer, so that looking it up costs nothing and ends nothing.
static constinit thread_local Core* thread_core = nullptr;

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
    states[slot] = state.get();
    owners.push_back(std::move(state));
    return states[slot];
}

Core& current_core() {
    if (!thread_core) {
        // What is made first ends last: the core's states free their memory into the pool.
        sqm_thread_pool();
        static thread_local struct EndOfThread {
            ~EndOfThread() { end_current_core(); }
        } end;
        (void)end;
        thread_core = new Core;
    }
    return *thread_core;
}

bool has_current_core() {
    return thread_core != nullptr;
}

void end_current_core() {
    delete thread_core;
    thread_core = nullptr;
}
