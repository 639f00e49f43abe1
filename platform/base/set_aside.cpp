#include "platform/base/set_aside.h"

#include <random>

#include "platform/base/file.h"
#include "platform/base/lock.h"
#include "platform/base/path.h"

namespace platform {
namespace {

constexpr std::string_view mark = ".albumist-";

// A process goes by a number of its own choice, since the system gives its numbers again. It holds
// a lock of that name while it runs.
const std::string& ThisProcess() {
    static const std::string number = std::to_string(std::random_device()() % 100'000'000);
    static const NamedMutex runs("process-" + number);
    return number;
}

bool IsRunning(std::string_view process) {
    if (process == ThisProcess())
        return true;
    const NamedMutex runs("process-" + std::string(process));
    return !runs || runs.existed();
}

} // namespace

std::string ProcessEnding() {
    return std::string(mark) + ThisProcess();
}

std::optional<std::string> LeftoverName(std::string_view name) {
    const size_t end = name.rfind(mark);
    const std::string_view process =
        end == name.npos ? std::string_view() : name.substr(end + mark.size());
    if (process.empty() || process.find_first_not_of("0123456789") != process.npos ||
        IsRunning(process))
        return std::nullopt;
    return std::string(name.substr(0, end));
}

void BringBackLeftovers(std::string_view folder) {
    std::error_code ignored;
    for (const FolderEntry& entry : ListFolder(folder, "*" + std::string(mark) + "*", ignored))
        if (const auto name = LeftoverName(entry.name); name && !entry.info.is_folder)
            MoveFile(PathAppend(folder, entry.name), PathAppend(folder, *name), ignored);
}

bool SetAside::Take(std::string_view path, std::error_code& error) {
    const std::string aside = std::string(path) + ProcessEnding();
    if (!MoveFile(path, aside, error))
        return false;
    files_.emplace_back(path, aside);
    return true;
}

void SetAside::BringBack() {
    std::error_code ignored;
    for (auto file = files_.rbegin(); file != files_.rend(); ++file)
        MoveFile(file->second, file->first, ignored);
    files_.clear();
}

void SetAside::Drop() {
    std::error_code ignored;
    for (const auto& [path, aside] : files_)
        DeleteFile(aside, ignored);
    files_.clear();
}

} // namespace platform
