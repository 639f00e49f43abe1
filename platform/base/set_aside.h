// Files that make room for new ones until it is known whether these stand.
//
//     SetAside earlier;
//     earlier.Take(path, error); // It now lies beside its place, under another name.
//     ...                        // The new files are written.
//     earlier.Drop();            // They stand. Otherwise the old ones come back.
//
// A process that was killed can do neither. Whoever works in the folder next asks
// `BringBackLeftovers` to put back what it has left there.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>
#include <vector>

namespace platform {

class SetAside {
public:
    SetAside() = default;
    SetAside(const SetAside&) = delete;
    SetAside& operator=(const SetAside&) = delete;
    ~SetAside() { BringBack(); }

    bool Take(std::string_view path, std::error_code& error);
    void BringBack(); // Over whatever has taken their places.
    void Drop();
    bool empty() const { return files_.empty(); }

private:
    std::vector<std::pair<std::string, std::string>> files_; // Where each was, and where it lies.
};

void BringBackLeftovers(std::string_view folder);

// The ending of names in any folder that are this process's own for as long as it runs.
std::string ProcessEnding();
// The name without such an ending, when the process that gave it is gone.
std::optional<std::string> LeftoverName(std::string_view name);

} // namespace platform
