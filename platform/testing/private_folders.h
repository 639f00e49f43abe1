// An empty home, temporary and run-time folder, which this process and those that it starts use for
// as long as the object lives. So a test meets neither the person's files, settings and running
// program, nor those of another test.
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace platform {

class PrivateFolders {
public:
    PrivateFolders();
    PrivateFolders(const PrivateFolders&) = delete;
    ~PrivateFolders();

    std::string home() const;        // "C:\tmp\...\home\"
    std::string system_home() const; // "/tmp/.../home"

private:
    void Set(const char* variable, const std::string& folder);

    std::string top_;
    std::vector<std::pair<const char*, std::optional<std::string>>> before_;
};

} // namespace platform
