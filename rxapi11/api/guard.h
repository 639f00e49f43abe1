// What every exported function does around its work: it looks up the core of its thread, starts it
// when it is new, and turns exceptions into pending errors. A function that fails answers 0 or
// null.
//
//     int RX_something(const char* name) {
//         return exported([&](Core& core) { return something(core, name); });
//     }
#pragma once

#include "rxapi11/api/start.h"
#include "rxapi11/rxapi11.h"

#include <concepts>
#include <exception>
#include <type_traits>

// Bool answers become int, the way the public header has them.
template <std::invocable<Core&> Work>
auto exported(Work&& work) {
    using Answer = std::invoke_result_t<Work, Core&>;
    using Result = std::conditional_t<std::is_same_v<Answer, bool>, int, Answer>;
    Core& core = current_core();
    try {
        return static_cast<Result>(work(started_core()));
    } catch (const std::exception& failure) {
        error_of_exception(core, failure);
    }
    return Result();
}
