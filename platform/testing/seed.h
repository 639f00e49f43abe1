// Random tests do the same each time. `ALBUMIST_SEED=7 ./test` has them try something else.
#pragma once

#include <cstdlib>

namespace platform {

inline unsigned TestSeed() {
    const char* chosen = std::getenv("ALBUMIST_SEED");
    return chosen ? static_cast<unsigned>(std::strtoul(chosen, nullptr, 10)) : 1;
}

} // namespace platform
