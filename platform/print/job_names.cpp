#include "platform/print/job_names.h"

#include <algorithm>
#include <set>
#include <sstream>

#include "platform/base/number.h"

namespace platform {
namespace {

struct JobName {
    std::string title;
    std::set<long long> pages = {}; // Without any the title is the whole name.
};

JobName TakeApart(const std::string& name) {
    const size_t end = name.rfind(" - ");
    if (end == name.npos)
        return {name};
    JobName parts{name.substr(0, end)};
    std::istringstream list(name.substr(end + 3));
    for (std::string text; std::getline(list, text, ',');) {
        size_t used = 0;
        const auto page = ReadInteger(text, 10, &used);
        if (!page || *page < 0 || used != text.size())
            return {name};
        parts.pages.insert(*page);
    }
    return parts;
}

std::string ListPages(const JobName& album, const PageNames& page_names) {
    const auto has_name = [&](long long page) {
        return page_names.contains(album.title + " - " + std::to_string(page));
    };
    std::string list;
    for (auto page = album.pages.begin(); page != album.pages.end(); ++page) {
        list += list.empty() ? "" : ", ";
        if (has_name(*page)) {
            list += page_names.at(album.title + " - " + std::to_string(*page));
            continue;
        }
        const long long first = *page;
        while (album.pages.contains(*page + 1) && !has_name(*page + 1))
            ++page;
        list += std::to_string(first);
        if (*page > first)
            list += (*page > first + 1 ? "–" : ", ") + std::to_string(*page);
    }
    return list;
}

} // namespace

std::string ListJobNames(const std::vector<std::string>& names, const PageNames& page_names) {
    std::vector<JobName> albums;
    for (const std::string& name : names) {
        JobName next = TakeApart(name);
        const auto known = std::ranges::find_if(albums, [&](const JobName& album) {
            return album.title == next.title && !album.pages.empty() && !next.pages.empty();
        });
        if (known == albums.end())
            albums.push_back(std::move(next));
        else
            known->pages.merge(next.pages);
    }
    std::string list;
    for (const JobName& album : albums) {
        list += (list.empty() ? "" : ", ") + album.title;
        list += (album.pages.empty() ? "" : " - ") + ListPages(album, page_names);
    }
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
