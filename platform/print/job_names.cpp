#include "platform/print/job_names.h"

#include <algorithm>

#include "platform/base/number.h"

namespace platform {
namespace {

struct JobName {
    std::string title;
    long long number = -1; // Without one.
};

JobName TakeApart(const std::string& name) {
    const size_t end = name.rfind(" - ");
    if (end == name.npos)
        return {name};
    const std::string digits = name.substr(end + 3);
    size_t used = 0;
    const auto number = ReadInteger(digits, 10, &used);
    const bool numbered = number && *number >= 0 && used == digits.size();
    return numbered ? JobName{name.substr(0, end), *number} : JobName{name};
}

} // namespace

std::string ListJobNames(const std::vector<std::string>& names) {
    std::string list;
    JobName last;
    long long first = 0; // Of the numbers in a row that end with the last one.
    const auto end_row = [&] {
        if (last.number > first)
            list += (last.number > first + 1 ? "–" : ", ") + std::to_string(last.number);
    };
    for (const std::string& name : names) {
        JobName next = TakeApart(name);
        const bool same_title = next.number >= 0 && next.title == last.title;
        if (!same_title || next.number != last.number + 1) {
            end_row();
            list += list.empty() ? "" : ", ";
            list += same_title ? std::to_string(next.number) : name;
            first = next.number;
        }
        last = std::move(next);
    }
    end_row();
    return list;
}

void LostJobs::Add(const std::string& name, std::string_view reason) {
    names.push_back(name);
    if (std::ranges::find(reasons, reason) == reasons.end())
        reasons.emplace_back(reason);
}

std::string LostJobs::ListReasons() const {
    constexpr size_t most = 5;
    std::string list;
    for (size_t i = 0; i < std::min(reasons.size(), most); i++)
        list += (i == 0 ? "" : "\n") + reasons[i];
    return reasons.size() > most ? list + "\n…" : list;
}

} // namespace platform
