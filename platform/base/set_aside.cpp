#include "platform/base/set_aside.h"

#include <algorithm>
#include <map>
#include <random>
#include <set>

#include "platform/base/file.h"
#include "platform/base/path.h"

namespace platform {
namespace {

constexpr std::string_view beginning = ".albumist-"; // Of each ending.
constexpr std::string_view mark_name = ".replaced";

bool HasOwner(std::string_view ending) {
    const NamedMutex lives(ending);
    return !lives || lives.existed();
}

struct Leftover {
    std::string name;
    std::string ending;
};

std::optional<Leftover> ReadLeftover(std::string_view name) {
    const size_t end = std::min(name.rfind(beginning), name.size());
    const std::string_view ending = name.substr(end);
    if (ending.size() <= beginning.size() ||
        ending.find_first_not_of("0123456789", beginning.size()) != ending.npos || HasOwner(ending))
        return std::nullopt;
    return Leftover{std::string(name.substr(0, end)), std::string(ending)};
}

bool MakeGone(const std::string& path) {
    std::error_code error;
    return DeleteFile(path, error) || error == std::errc::no_such_file_or_directory;
}

} // namespace

// The system gives the numbers of processes again, so this is one of the owner's own.
OwnEnding::OwnEnding()
    : text_(std::string(beginning) + std::to_string(std::random_device()() % 1'000'000'000)),
      lives_(text_) {}

std::optional<std::string> LeftoverName(std::string_view name) {
    const std::optional<Leftover> leftover = ReadLeftover(name);
    return leftover ? std::optional(leftover->name) : std::nullopt;
}

bool SetAside::Take(std::string_view path, std::error_code& error) {
    if (!ending_)
        ending_.emplace();
    const std::string aside = std::string(path) + ending_->text();
    if (!MoveFile(path, aside, error))
        return false;
    files_.emplace_back(path, aside);
    return true;
}

std::vector<std::string> SetAside::BringBack() {
    std::vector<std::string> stuck;
    for (auto file = files_.rbegin(); file != files_.rend(); ++file)
        if (std::error_code error; !MoveFile(file->second, file->first, error))
            stuck.push_back(file->second);
    files_.clear();
    ending_.reset();
    return stuck;
}

void SetAside::Drop(std::string_view folder) {
    if (files_.empty())
        return;
    std::error_code ignored; // What stays now is settled later.
    // One of the old files becomes the mark: that is a single step, and needs no room.
    const std::string mark = PathAppend(folder, std::string(mark_name) + ending_->text());
    if (MoveFile(files_.back().second, mark, ignored))
        files_.back().second = mark;
    FlushFolder(folder, ignored);
    for (const auto& [path, aside] : files_)
        if (!MakeGone(aside))
            break; // And the mark, which is the last, stays with it.
    files_.clear();
    ending_.reset();
}

void SettleLeftovers(std::string_view folder, const std::vector<std::string>& more_folders) {
    std::vector<std::string> folders = {std::string(folder)};
    folders.insert(folders.end(), more_folders.begin(), more_folders.end());
    std::vector<Leftover> files;
    std::map<std::string, std::string> marks; // By their endings.
    std::error_code ignored;                  // Whoever settles next tries again.
    for (const std::string& place : folders)
        for (const FolderEntry& entry :
             ListFolder(place, "*" + std::string(beginning) + "*", ignored)) {
            const auto leftover = entry.info.is_folder ? std::nullopt : ReadLeftover(entry.name);
            const std::string path = PathAppend(place, entry.name);
            if (leftover && leftover->name == mark_name)
                marks[leftover->ending] = path;
            else if (leftover)
                files.push_back({PathAppend(place, leftover->name), leftover->ending});
        }

    std::set<std::string> unfinished;
    for (const Leftover& file : files)
        if (!marks.contains(file.ending))
            MoveFile(file.name + file.ending, file.name, ignored);
        else if (!MakeGone(file.name + file.ending))
            unfinished.insert(file.ending);
    for (const auto& [ending, mark] : marks)
        if (!unfinished.contains(ending))
            MakeGone(mark);
}

} // namespace platform
