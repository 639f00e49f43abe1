#include "albumist/export/earlier_export.h"

#include <algorithm>
#include <filesystem>

#include "albumist/export/traces.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/set_aside.h"
#include "platform/base/text.h"

namespace {

namespace fs = std::filesystem;

// Files and folders by name, as the system tells them without a look at each. A folder that is not
// there, or cannot be read, holds nothing to replace.
struct Contents {
    explicit Contents(const std::string& folder) {
        std::error_code error;
        for (fs::directory_iterator entry(platform::SystemPath(folder), error), end;
             !error && entry != end; entry.increment(error)) {
            std::error_code ignored;
            auto& names = entry->is_directory(ignored) ? folders : files;
            names.push_back(platform::ProgramName(entry->path().filename().string()));
        }
    }
    std::vector<std::string> files;
    std::vector<std::string> folders;
};

// Finishes what an export that was killed has left half done.
void Settle(const std::string& folder) {
    platform::SettleLeftovers(
        folder, {folder + EW_pages_folder, folder + EW_photos_folder, folder + EW_artwork_folder});
}

} // namespace

// Case does not count, because writing "main.html" would replace a "Main.html" too.
EW_EarlierExport::EW_EarlierExport(const std::vector<EW_FilePattern>& files) {
    std::map<std::string, std::string> patterns;
    for (const EW_FilePattern& file : files) {
        std::string& pattern = patterns[file.subfolder];
        pattern += (pattern.empty() ? "" : "|") + file.name;
    }
    for (const auto& [subfolder, pattern] : patterns)
        names_.emplace(subfolder, std::regex(pattern, std::regex::icase | std::regex::optimize));
}

std::vector<std::string> EW_EarlierExport::Find(const std::string& folder) const {
    bool has_leftovers = false;
    std::vector<std::string> found = Search(folder, has_leftovers);
    if (!has_leftovers)
        return found;
    Settle(folder);
    return Search(folder, has_leftovers);
}

std::vector<std::string> EW_EarlierExport::Search(const std::string& folder,
                                                  bool& has_leftovers) const {
    std::vector<std::string> found;
    const Contents contents(folder);
    for (const auto& [subfolder, own] : names_) {
        const std::string_view name = std::string_view(subfolder).substr(0, subfolder.find('/'));
        const bool is_there = std::ranges::any_of(contents.folders, [&](const std::string& other) {
            return platform::EqualNoCase(other, name);
        });
        if (!name.empty() && !is_there)
            continue;
        for (const std::string& file :
             name.empty() ? contents.files : Contents(folder + subfolder).files) {
            has_leftovers |= platform::LeftoverName(file).has_value();
            if (std::regex_match(file, own))
                found.push_back(platform::PathAppend(folder + subfolder, file));
        }
    }
    return found;
}

bool EW_EarlierExport::SetAside(const std::string& folder, EW_Traces& traces) const {
    std::error_code error;
    return std::ranges::all_of(Find(folder), [&](const std::string& path) {
        return !traces.is_left && traces.earlier.Take(path, error);
    });
}

void EW_EarlierExport::Remove(const std::string& folder) const {
    std::error_code error;
    for (const std::string& path : Find(folder))
        if (!platform::DeleteFile(path, error))
            return;
    RemoveEmptySubfolders(folder);
}

void EW_EarlierExport::RemoveEmptySubfolders(const std::string& folder) const {
    std::error_code not_empty;
    for (const auto& [subfolder, own] : names_)
        if (!subfolder.empty())
            platform::RemoveDirectory(folder + subfolder, not_empty);
}
