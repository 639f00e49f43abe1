// Print jobs in the words of a message. An album's sheets are "Lake - 1", "Lake - 2" and so on, or
// "Lake - 1, 2" with two pages on the first.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace platform {

// What a person knows a page by, if it is no number. "Lake - 1" can be the front cover.
using PageNames = std::map<std::string, std::string>;

// Each page once, such as "Lake - Front cover, 2, 4–7, Hut - 1".
std::string ListJobNames(const std::vector<std::string>& names, const PageNames& page_names = {});

// Those of which one message tells.
struct LostJobs {
    void Add(const std::string& name, std::string_view reason);
    std::string ListReasons() const; // One on a line. Of many, as of lost photos, the first few.

    std::vector<std::string> names;
    std::vector<std::string> reasons; // Each once.
};

} // namespace platform
