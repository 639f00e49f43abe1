// Other programs, as tests need them.
#pragma once

#include <optional>
#include <string>
#include <sys/types.h>
#include <vector>

namespace platform {

// Starts a program that ends with this process at the latest. `output` becomes its standard output.
pid_t StartCommand(const std::vector<std::string>& command, int output = -1);
// What a program writes to its standard output; nothing when it fails.
std::optional<std::string> RunCommand(const std::vector<std::string>& command);

} // namespace platform
