// For tests with real windows: an X server with a window manager of their own.
#pragma once

#include "platform/testing/commands/command.h"

namespace platform {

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
