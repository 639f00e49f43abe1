#include "rxapi11/general/errors.h"

#include "platform/base/number.h"
#include "rxapi11/general/core.h"

#include <algorithm>
#include <cstdio>
#include <new>
#include <utility>

ErrorArgument::ErrorArgument(float value) : text(platform::NumberF(double(value))) {}
ErrorArgument::ErrorArgument(double value) : text(platform::NumberG(value)) {}
ErrorArgument::ErrorArgument(Hex value) {
    char digits[16];
    std::snprintf(digits, sizeof digits, "%04x", value.value);
    text = digits;
}

bool error_raise(Core& core, int32_t number, std::span<const ErrorArgument> arguments) {
    if (number == 0 || core.errors.number != 0)
        return false;
    if (core.refused) {
        core.errors.number = error_refused;
        return false;
    }
    core.errors.number = number;
    try {
        for (const ErrorArgument& argument :
             arguments.first(std::min<size_t>(arguments.size(), 10)))
            core.errors.arguments.push_back(argument.text);
    } catch (const std::bad_alloc&) {
        // The number tells enough.
    }
    return false;
}

bool error_of_exception(Core& core, const std::exception& failure) {
    return dynamic_cast<const std::bad_alloc*>(&failure)
               ? error_no_memory(core)
               : error_issue(core, 200003, failure.what());
}

bool error_pending(const Core& core) {
    return core.errors.number != 0;
}

int error_clear(Core& core) {
    int count = int(core.errors.arguments.size());
    core.errors.number = 0;
    core.errors.arguments.clear();
    return count;
}

ErrorsAside::ErrorsAside(Core& core) : core(core), kept(std::exchange(core.errors, {})) {}

ErrorsAside::~ErrorsAside() {
    core.errors = std::move(kept);
}
