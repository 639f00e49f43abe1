#include "albumist/document/safe_write.h"

#include <atomic>
#include <cstdio>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "platform/base/file.h"

namespace {

// The file is not emptied first, so the room for its old bytes is never given up.
bool Overwrite(std::string_view path, std::string_view contents, std::error_code& error) {
    platform::File file(path, platform::Open::writing, error);
    return file && file.Write(contents.data(), contents.size(), error) && file.Flush(error) &&
           file.Resize(contents.size(), error) && file.Flush(error) && file.Close(error);
}

WriteResult WriteInPlace(std::string_view path, std::string_view contents, std::error_code& error) {
    const std::optional<std::string> old = platform::ReadFile(path, error);
    if (!old || !platform::File(path, platform::Open::writing, error))
        return WriteResult::cannot_open;
    if (Overwrite(path, contents, error))
        return WriteResult::written;
    std::error_code later_error;
    Overwrite(path, *old, later_error);
    return WriteResult::failed;
}

// Whoever changes a file holds its lock. So one that was left behind in the middle of that ends
// before a later one begins. It lives as long as the process, as such threads may.
std::mutex& LockOf(const std::string& path) {
    static std::mutex mutex;
    static auto& locks = *new std::map<std::string, std::mutex>;
    const std::lock_guard lock(mutex);
    return locks[path];
}

WriteResult Write(const std::string& path, const std::string& contents,
                  const std::atomic<bool>& is_left, std::error_code& error) {
    platform::FileReplacement replacement(path, error);
    if (replacement.file()) {
        if (!replacement.file().Write(contents.data(), contents.size(), error) ||
            !replacement.Finish(error))
            return WriteResult::failed;
        const std::lock_guard lock(LockOf(path));
        return !is_left && replacement.Commit(error) ? WriteResult::written : WriteResult::failed;
    }
    const bool is_no_plain_file = error == std::errc::operation_not_supported;
    if (is_no_plain_file || !platform::PathFileExists(path))
        return WriteResult::cannot_open;
    const std::lock_guard lock(LockOf(path));
    return is_left ? WriteResult::failed : WriteInPlace(path, contents, error);
}

} // namespace

WriteResult WriteWholeOrNotAtAll(std::string_view path, std::string_view contents,
                                 std::error_code& error, const DiskWorker& worker) {
    // Shared with a worker that may be left behind.
    struct Job {
        std::string path;
        std::string contents;
        std::atomic<bool> is_left = false;
        WriteResult result = WriteResult::failed;
        std::error_code error;
    };
    const auto job = std::make_shared<Job>();
    job->path = path;
    job->contents = contents;
    if (worker(
            [job] { job->result = Write(job->path, job->contents, job->is_left, job->error); })) {
        error = job->error;
        return job->result;
    }
    job->is_left = true;
    error = std::make_error_code(std::errc::operation_canceled);
    return WriteResult::failed;
}
