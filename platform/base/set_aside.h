// Files that make room for new ones until it is known whether these stand.
//
//     SetAside earlier;
//     earlier.Take(path, error); // It now lies beside its place, under another name.
//     ...                        // The new files are written, and FlushDisk waits for them.
//     earlier.Drop(folder);      // They stand. Otherwise the old ones come back.
//
// A process that was killed can finish neither. Whoever works in the folder next does it with
// `SettleLeftovers`: either all old files come back, or all go. What decides is a mark in `folder`,
// which `Drop` makes in one step before it deletes the first of them.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>
#include <vector>

#include "platform/base/lock.h"

namespace platform {

// An ending for names in any folder. They are its owner's for as long as this object lives, which
// is a NamedMutex of that text.
class OwnEnding {
public:
    OwnEnding();
    const std::string& text() const { return text_; }

private:
    const std::string text_;
    const NamedMutex lives_;
};

// The name without such an ending, when its owner is gone.
std::optional<std::string> LeftoverName(std::string_view name);

class SetAside {
public:
    SetAside() = default;
    SetAside(const SetAside&) = delete;
    SetAside& operator=(const SetAside&) = delete;
    ~SetAside() { BringBack(); }

    bool Take(std::string_view path, std::error_code& error);
    // Over whatever has taken their places. Answers where those lie that could not be moved.
    std::vector<std::string> BringBack();
    void Drop(std::string_view folder);
    bool empty() const { return files_.empty(); }

private:
    std::optional<OwnEnding> ending_;                        // While there are files.
    std::vector<std::pair<std::string, std::string>> files_; // Where each was, and where it lies.
};

// `folder` is the one that was given to `Drop`; the files may lie in it and in `more_folders`.
void SettleLeftovers(std::string_view folder, const std::vector<std::string>& more_folders);

} // namespace platform
