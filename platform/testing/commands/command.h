// Other programs, as tests need them. Each ends with this process at the latest.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <sys/types.h>
#include <vector>

namespace platform {

// `output` becomes the program's standard output.
pid_t StartCommand(const std::vector<std::string>& command, int output = -1);
// What a program writes to its standard output; nothing when it fails.
std::optional<std::string> RunCommand(const std::vector<std::string>& command);
// What a line for the shell writes, however it ends.
std::string OutputOf(const std::string& line);

// Other programs take their time; only a failure waits to the end.
bool Soon(const std::function<bool()>& holds);

// A command for the shell that runs beside the test, and ends with this object.
class Companion {
public:
    explicit Companion(const std::string& command);
    Companion(const Companion&) = delete;
    ~Companion();

    pid_t id() const { return id_; }
    // None when it does not end soon; -1 when it was killed.
    std::optional<int> WaitForExitCode();

private:
    pid_t id_ = 0;
    std::optional<int> exit_code_;
};

} // namespace platform
