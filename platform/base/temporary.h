// Folders and files of the program's own that nobody else can read or touch: each folder belongs to
// the user and has mode 0700.
#pragma once

#include <string>
#include <string_view>
#include <system_error>
#include <utility>

#include "platform/base/file.h"

namespace platform {

// The folder for temporary files, with a backslash at its end: `C:\tmp\albumist-1000\`. All
// processes of one user share it. Empty when none can be made.
std::string GetTempPath();

// Makes an empty file with a new name in that folder and answers its path; empty on failure.
std::string GetTempFileName(std::string_view prefix, std::error_code& error);

// A file that is deleted with this object, unless somebody keeps it. Work on a disk that can fall
// silent shares one with whoever waits for it, so that nothing stays of what was left behind.
class ProvisionalFile {
public:
    ProvisionalFile() = default;
    ProvisionalFile(const ProvisionalFile&) = delete;
    ~ProvisionalFile();

    std::string Keep() { return std::exchange(path, {}); }

    std::string path; // Empty until somebody has made the file.
};

// A new file for reading and writing that is gone as soon as it is closed.
File CreateTemporaryFile(std::error_code& error);

// A new file for reading and writing in memory, for whoever wants a path but no disk. The path is
// good for this process, for as long as the file is open.
File CreateFileInMemory(std::string& path, std::error_code& error);

// The folder for sockets and locks, which ends with the user's session, with a backslash at its
// end.
std::string GetRuntimePath();

// For the name of a lock or a folder there that each display has of its own: what one session
// offers is of no use to people in front of another. `NAME-wayland-0`, or just the name without a
// display.
std::string OnThisDisplay(std::string_view name);

// The folder of the user's settings, with a backslash at its end: `C:\home\me\.config\albumist\`.
std::string GetSettingsPath();

} // namespace platform
