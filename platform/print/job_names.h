// The names of print jobs for a person. An album's pages are "Lake - 1", "Lake - 2" and so on.
#pragma once

#include <string>
#include <vector>

namespace platform {

// Such as "Lake - 2, 4–7, Hut - 1".
std::string ListJobNames(const std::vector<std::string>& names);

} // namespace platform
