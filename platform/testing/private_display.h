// For tests with real processes: an X server with a window manager of their own, programs that run
// beside the test, and waiting for what those do.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <sys/types.h>

namespace platform {

std::string OutputOf(const std::string& command); // What a shell command writes.
// Other programs take their time; only a failure waits to the end.
bool Soon(const std::function<bool()>& holds);

// A shell command that runs beside the test, and ends with this object or this process.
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

// The display of this process, and of those that it starts from now on. Throws when there is none.
class PrivateDisplay {
public:
    // `folder`, in the system's form, is for two small files.
    PrivateDisplay(const std::string& folder, int width, int height, int density = 1);

private:
    std::optional<Companion> server_;
    std::optional<Companion> manager_;
};

} // namespace platform
