// A small text file of settings that several processes read and change. It is read again only when
// it changed on disk, and a change is made under a lock on the newest contents and replaces the
// file in one step.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <system_error>

#include "platform/base/file.h"

namespace platform {

class SharedText {
public:
    explicit SharedText(std::string path) : path_(std::move(path)) {}

    const std::string& path() const { return path_; }

    // The contents when they are new since the last call; a missing file is empty.
    std::optional<std::string> Changed();

    // Hands the newest contents to `change` and writes what it leaves there.
    bool Update(const std::function<void(std::string&)>& change, std::error_code& error);

private:
    std::string path_;
    std::optional<FileInfo> seen_;
    bool read_ = false;
};

} // namespace platform
