// Turns the result of a system call into an error code, while errno still holds its reason.
#pragma once

#include <cerrno>
#include <system_error>

namespace platform {

inline bool SetError(std::error_code& error, bool succeeded) {
    error = succeeded ? std::error_code() : std::error_code(errno, std::system_category());
    return succeeded;
}

} // namespace platform
