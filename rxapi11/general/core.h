// The library's state for one thread.
//
// Each thread that calls the library has a `Core` of its own, made on first use, so threads render
// side by side without disturbing each other. Functions inside the library take the core that they
// work on; only the functions of the public header look it up.
//
// What a module must remember between calls is a plain struct of its own, which it finds with
// `core.state<T>()`: made on first use (with the core, when its constructor wants it), destroyed
// with the core in reverse order.
#pragma once

#include "rxapi11/general/errors.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <type_traits>
#include <vector>

// Raised by each request to stop; a core works on while it equals the value at its own start.
extern std::atomic<uint32_t> abort_requests;

struct Core {
    Core();
    ~Core();
    Core(const Core&) = delete;
    Core& operator=(const Core&) = delete;

    ErrorState errors;

    // A new job or device forgets earlier requests to stop.
    void forget_aborts() {
        aborts_seen = abort_requests.load(std::memory_order_relaxed);
        refused = false;
    }
    // Whatever may take long asks this often; now and then it asks the client in turn.
    bool aborted() {
        return abort_requests.load(std::memory_order_relaxed) != aborts_seen || refused ||
               (client_goes_on && !client_goes_on(*this));
    }
    bool (*client_goes_on)(Core& core) = nullptr;
    // The client's callback has said no. Until the client has cleared that error, all work on this
    // thread stops, and whatever fails has failed for that reason.
    bool refused = false;

    template <typename T>
    T& state() {
        void* const made = states[slot<T>];
        return *static_cast<T*>(made ? made : make_state<T>());
    }

private:
    template <typename T>
    [[gnu::noinline]] void* make_state() {
        if constexpr (std::is_constructible_v<T, Core&>)
            return keep(slot<T>, std::make_shared<T>(*this));
        else
            return keep(slot<T>, std::make_shared<T>());
    }
    void* keep(size_t slot, std::shared_ptr<void> state);

    // Each kind of state gets its place when the program starts, before there is any core.
    static size_t new_slot();
    template <typename T>
    static inline const size_t slot = new_slot();

    uint32_t aborts_seen = 0;
    std::array<void*, 64> states{};            // by slot
    std::vector<std::shared_ptr<void>> owners; // in the order of making
};

extern constinit thread_local Core* core_of_thread;
Core& make_core() noexcept;

// The core of the calling thread.
inline Core& current_core() noexcept {
    return core_of_thread ? *core_of_thread : make_core();
}
bool has_current_core();
// Ends it; the next call of the library on this thread starts anew.
void end_current_core();
