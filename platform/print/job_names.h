// Print jobs in the words of a message. An album's pages are "Lake - 1", "Lake - 2" and so on.
#pragma once

#include <string>
#include <vector>

namespace platform {

// Such as "Lake - 2, 4–7, Hut - 1".
std::string ListJobNames(const std::vector<std::string>& names);

// Those of which one message tells.
struct LostJobs {
    void Add(const std::string& name, std::string_view reason);
    std::string ListReasons() const; // One on a line. Of many, as of lost photos, the first few.

    std::vector<std::string> names;
    std::vector<std::string> reasons; // Each once.
};

} // namespace platform
