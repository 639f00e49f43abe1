// For the few places where artwork goes on without a part that fails.
#pragma once

#include <optional>

#include "platform/classes/exception.h"

// What `work` answers, or nothing when it fails. Memory that runs out is never passed over.
template <class Work>
auto O_Attempt(Work work) -> std::optional<decltype(work())> {
    try {
        return work();
    } catch (const platform::CMemoryException&) {
        throw;
    } catch (const platform::CException&) {
        return {};
    }
}
