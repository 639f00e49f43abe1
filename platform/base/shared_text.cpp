#include "platform/base/shared_text.h"

#include "platform/base/lock.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"

namespace platform {

std::optional<std::string> SharedText::Changed() {
    std::optional<FileInfo> now = GetFileInfo(path_);
    bool same = now ? seen_ && now->identity == seen_->identity && now->size == seen_->size &&
                          now->modified == seen_->modified
                    : !seen_;
    if (read_ && same)
        return std::nullopt;
    read_ = true;
    seen_ = now;
    std::error_code error;
    return ReadFile(path_, error).value_or("");
}

bool SharedText::Update(const std::function<void(std::string&)>& change, std::error_code& error) {
    // Its owner may have been stopped, or wait for a disk that never answers.
    NamedMutex lock("file " + GetFullPathName(path_));
    if (!(WaitsForDisksForEver() ? lock.Lock() : lock.LockWithin(GetDiskPatience()))) {
        error = std::make_error_code(std::errc::no_lock_available);
        return false;
    }
    std::optional<std::string> contents = ReadFile(path_, error);
    if (!contents && error != std::errc::no_such_file_or_directory)
        return false; // What cannot be read must not be written over.
    std::string text = contents.value_or("");
    change(text);
    std::string_view folder = PathRemoveFileSpec(path_);
    return (folder.empty() || CreateDirectories(folder, error)) && WriteFile(path_, text, error);
}

} // namespace platform
