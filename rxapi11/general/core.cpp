#include "rxapi11/general/core.h"

#include "rxapi11/sqm/pool.h"

std::atomic<uint32_t> abort_requests = 0;

static thread_local std::unique_ptr<Core> thread_core;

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
        sqm_thread_pool(); // made first, so that it outlives the core
        thread_core = std::make_unique<Core>();
    }
    return *thread_core;
}

void end_current_core() {
    thread_core.reset();
}
