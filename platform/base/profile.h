// Profile files: `[section]` lines with `key=value` lines below them. Names have no case. Comments,
// order and everything else that a person wrote into such a file survive a change.
//
// The user's own profile is `win.ini` in the settings folder; several programs share it.
#pragma once

#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include "platform/base/shared_text.h"

namespace platform {

class ProfileFile {
public:
    explicit ProfileFile(std::string path) : text_(std::move(path)) {}

    std::optional<std::string> Read(std::string_view section, std::string_view key);
    std::vector<std::string> Sections();
    std::vector<std::string> Keys(std::string_view section);

    // Nothing as a value removes the key.
    bool Write(std::string_view section, std::string_view key,
               std::optional<std::string_view> value, std::error_code& error);

private:
    void Refresh();

    std::mutex mutex_;
    SharedText text_;
    std::vector<std::string> lines_;
};

// A key of the user's win.ini, or `otherwise` when it is not there.
std::string GetProfileString(std::string_view section, std::string_view key,
                             std::string_view otherwise);
bool WriteProfileString(std::string_view section, std::string_view key,
                        std::optional<std::string_view> value, std::error_code& error);

} // namespace platform
