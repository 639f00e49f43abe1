#include "platform/base/file.h"

#include <algorithm>
#include <cerrno>
#include <ctime>
#include <dirent.h>
#include <fcntl.h>
#include <new>
#include <random>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/system_error.h"

namespace platform {
namespace {

int OpenFlags(Open how) {
    int flags = O_CLOEXEC | O_NOCTTY;
    bool reads = how & Open::reading;
    bool writes = how & Open::writing;
    flags |= writes ? (reads ? O_RDWR : O_WRONLY) : O_RDONLY;
    flags |= how & Open::create ? O_CREAT : 0;
    flags |= how & Open::truncate ? O_TRUNC : 0;
    flags |= how & Open::fresh ? O_CREAT | O_EXCL : 0;
    flags |= how & Open::appending ? O_APPEND : 0;
    return flags;
}

constexpr std::string_view temporary_prefix = ".albumist-unfinished-";

std::string FolderOf(const std::string& system_path) {
    return system_path.substr(0, system_path.rfind('/') + 1);
}

// Under a name of its own, since the target's may be as long as a name can be. `path` stays empty
// when that fails.
File CreateTemporaryBeside(const std::string& target, mode_t mode, std::string& path) {
    std::random_device random;
    while (true) {
        char number[9];
        snprintf(number, sizeof number, "%08x", random());
        const std::string name = FolderOf(target) + std::string(temporary_prefix) + number;
        const int handle = open(name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
        if (handle >= 0)
            path = name;
        if (handle >= 0 || (errno != EEXIST && errno != EINTR))
            return File(handle, true);
    }
}

// What was being written when a process or the machine came to a sudden end. A younger one may
// still be wanted.
void RemoveAbandoned(const std::string& folder) {
    constexpr time_t a_day = 24 * 60 * 60;
    const std::unique_ptr<DIR, int (*)(DIR*)> dir(opendir(folder.empty() ? "." : folder.c_str()),
                                                  closedir);
    while (const dirent* entry = dir ? readdir(dir.get()) : nullptr) {
        struct stat info;
        if (std::string_view(entry->d_name).starts_with(temporary_prefix) &&
            fstatat(dirfd(dir.get()), entry->d_name, &info, AT_SYMLINK_NOFOLLOW) == 0 &&
            S_ISREG(info.st_mode) && info.st_mtime < time(nullptr) - a_day)
            unlinkat(dirfd(dir.get()), entry->d_name, 0);
    }
}

} // namespace

File::File(std::string_view path, Open how, std::error_code& error) {
    std::string system = SystemPath(path);
    struct stat info;
    if (!(how & Open::writing) && stat(system.c_str(), &info) == 0 && !S_ISREG(info.st_mode)) {
        // The system opens folders for reading; as files they hold nothing that a caller could use.
        // And a pipe called a.jpg would hold up its reader for as long as nobody writes.
        error = std::make_error_code(S_ISDIR(info.st_mode) ? std::errc::permission_denied
                                                           : std::errc::operation_not_supported);
        return;
    }
    do {
        handle_ = open(system.c_str(), OpenFlags(how), 0666);
    } while (handle_ < 0 && errno == EINTR);
    SetError(error, handle_ >= 0);
}

File::File(File&& other) noexcept
    : handle_(std::exchange(other.handle_, -1)), owned_(other.owned_) {}

File& File::operator=(File&& other) noexcept {
    std::swap(handle_, other.handle_);
    std::swap(owned_, other.owned_);
    return *this;
}

File::~File() {
    if (handle_ >= 0 && owned_)
        close(handle_);
}

size_t File::Read(void* buffer, size_t bytes, std::error_code& error) {
    error.clear();
    size_t done = 0;
    while (done < bytes) {
        ssize_t count = read(handle_, static_cast<char*>(buffer) + done, bytes - done);
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0) {
            SetError(error, count == 0);
            break;
        }
        done += static_cast<size_t>(count);
    }
    return done;
}

bool File::Write(const void* data, size_t bytes, std::error_code& error) {
    error.clear();
    size_t done = 0;
    while (done < bytes) {
        ssize_t count = write(handle_, static_cast<const char*>(data) + done, bytes - done);
        if (count < 0 && errno != EINTR)
            return SetError(error, false);
        done += count > 0 ? static_cast<size_t>(count) : 0;
    }
    return true;
}

int64_t File::Seek(int64_t offset, int origin, std::error_code& error) {
    int64_t position = lseek(handle_, offset, origin);
    SetError(error, position >= 0);
    return position;
}

int64_t File::Tell() const {
    return lseek(handle_, 0, SEEK_CUR);
}

bool File::Resize(uint64_t size, std::error_code& error) {
    return SetError(error, ftruncate(handle_, static_cast<off_t>(size)) == 0);
}

bool File::Flush(std::error_code& error) {
    // A pipe or a terminal has no medium behind it, and nothing is lost by that.
    return SetError(error, fsync(handle_) == 0 || errno == EINVAL || errno == EROFS);
}

bool File::Close(std::error_code& error) {
    int handle = std::exchange(handle_, -1);
    return SetError(error, handle < 0 || !owned_ || close(handle) == 0 || errno == EINTR);
}

StdioFile OpenStdio(std::string_view path, const char* mode, std::error_code& error) {
    StdioFile file(fopen(SystemPath(path).c_str(), mode));
    SetError(error, file != nullptr);
    return file;
}

static std::optional<std::string> ReadWhole(const std::string& path, std::error_code& error) {
    constexpr size_t largest_part = 1 << 20; // A large file on a slow drive is no silence.
    File file(path, Open::reading, error);
    if (!file)
        return std::nullopt;
    // The size is only a hint: the system's own files tell none, and others may grow meanwhile.
    std::optional<FileInfo> info = file.Info();
    std::string contents(info ? info->size + 1 : 4096, '\0');
    size_t used = 0;
    while (true) {
        size_t wanted = std::min(contents.size() - used, largest_part);
        size_t count = file.Read(contents.data() + used, wanted, error);
        used += count;
        if (error)
            return std::nullopt;
        if (count < wanted)
            break;
        NoteDiskAnswer();
        if (used == contents.size())
            contents.resize(contents.size() * 2);
    }
    contents.resize(used);
    return contents;
}

std::optional<std::string> ReadFile(std::string_view path, std::error_code& error) {
    const auto read = [path = std::string(path)] {
        std::error_code failure;
        std::optional<std::string> contents;
        try {
            contents = ReadWhole(path, failure);
        } catch (const std::bad_alloc&) { // Perhaps on a thread that nobody guards.
            failure = std::make_error_code(std::errc::not_enough_memory);
        }
        return std::pair(std::move(contents), failure);
    };
    auto answer = AskDisk(path, read);
    error = answer ? answer->second : std::make_error_code(std::errc::timed_out);
    return answer ? std::move(answer->first) : std::nullopt;
}

bool WriteFile(std::string_view path, std::string_view contents, std::error_code& error) {
    FileReplacement replacement(path, error);
    return !error && replacement.file().Write(contents.data(), contents.size(), error) &&
           replacement.Commit(error);
}

FileReplacement::FileReplacement(std::string_view path, std::error_code& error)
    : target_(SystemPath(path)) {
    if (target_.empty()) {
        error = std::make_error_code(std::errc::no_such_file_or_directory);
        return;
    }
    // A link keeps pointing at the file that it names.
    std::unique_ptr<char, void (*)(void*)> real(realpath(target_.c_str(), nullptr), free);
    if (real)
        target_ = real.get();
    struct stat old;
    bool replaces = stat(target_.c_str(), &old) == 0;
    if (replaces && !S_ISREG(old.st_mode)) {
        // A device such as /dev/null must not give way to a file.
        error = std::make_error_code(std::errc::operation_not_supported);
        return;
    }
    if (replaces && access(target_.c_str(), W_OK) != 0) {
        SetError(error, false);
        return;
    }
    // What others may not read must not be open to them for a moment either. A new file gets the
    // rights that the person's other new files have.
    file_ = CreateTemporaryBeside(target_, replaces ? 0600 : 0666, temporary_);
    if (!SetError(error, static_cast<bool>(file_)) || !replaces)
        return;
    if (old.st_uid != geteuid() && fchown(file_.handle(), old.st_uid, old.st_gid) != 0) {
        // Only the administrator can keep another owner; for everybody else the file becomes
        // theirs.
    }
    fchmod(file_.handle(), old.st_mode & 07777);
}

FileReplacement::~FileReplacement() {
    if (!temporary_.empty())
        unlink(temporary_.c_str());
}

bool FileReplacement::Finish(std::error_code& error) {
    return file_.Flush(error) && file_.Close(error);
}

bool FileReplacement::Commit(std::error_code& error) {
    if ((file_ && !Finish(error)) ||
        !SetError(error, rename(temporary_.c_str(), target_.c_str()) == 0))
        return false;
    temporary_.clear();
    RemoveAbandoned(FolderOf(target_));
    return true;
}

} // namespace platform
