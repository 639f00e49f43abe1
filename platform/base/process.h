// Other programs. They are started with a list of arguments, never through a shell, so whatever an
// argument contains stays one argument.
#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <system_error>
#include <vector>

namespace platform {

class Process {
public:
    // The program comes first, by its path in the system's form or by a name that the system finds.
    // It runs in a session of its own and goes on when this program ends. Its variables are this
    // program's, but for those that are given as "NAME=value".
    static Process Start(std::vector<std::string> command, std::error_code& error,
                         std::vector<std::string> variables = {});

    explicit operator bool() const { return state_ != nullptr; }
    bool ended() const { return WaitWithin({}).has_value(); }
    // The exit code, -1 when the program was killed; nothing when it still runs after this time.
    std::optional<int> WaitWithin(std::chrono::milliseconds time) const;

private:
    struct State;
    std::shared_ptr<State> state_;
};

} // namespace platform
