#include "platform/testing/silent_disk.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <cstdarg>
#include <cstdio>
#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <mutex>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace platform {
namespace {

struct Disks {
    std::mutex mutex;
    std::condition_variable news;
    SilentDisk::Call awaited = SilentDisk::Call::none;
    std::string silent_folder;
    bool is_holding = false;

    std::string watched_folder;
    std::function<void(const DiskCall&)> hear;
    std::vector<DiskCall> calls;
};
Disks& All() {
    static Disks& disks = *new Disks; // Threads may outlive static objects.
    return disks;
}

// Libraries make such calls before this program begins.
std::atomic<int> folders_in_use = 0;

bool IsIn(const std::string& path, const std::string& folder) {
    return !folder.empty() && path.starts_with(folder) &&
           (path.size() == folder.size() || path[folder.size()] == '/' || folder.ends_with('/'));
}

std::string WholePath(int folder, const char* path) {
    if (path[0] == '/')
        return path;
    const std::string link =
        folder == AT_FDCWD ? "/proc/self/cwd" : "/proc/self/fd/" + std::to_string(folder);
    char start[4096];
    const long length = syscall(SYS_readlinkat, AT_FDCWD, link.c_str(), start, sizeof start);
    return std::string(start, static_cast<size_t>(std::max(length, 0L))) + "/" + path;
}

void HoldUp(SilentDisk::Call call) {
    Disks& disks = All();
    std::unique_lock lock(disks.mutex);
    if (disks.awaited != call)
        return;
    disks.awaited = SilentDisk::Call::none;
    disks.is_holding = true;
    disks.news.notify_all();
    disks.news.wait(lock, [&] { return !disks.is_holding; });
}

void Note(const char* call, const char* path, int folder = AT_FDCWD) {
    if (folders_in_use == 0 || !path)
        return;
    const int error = errno;
    const std::string whole = WholePath(folder, path);
    Disks& disks = All();
    std::unique_lock lock(disks.mutex);
    if (IsIn(whole, disks.watched_folder)) {
        disks.calls.push_back({call, whole, std::this_thread::get_id()});
        if (disks.hear)
            disks.hear(disks.calls.back());
    }
    const auto is_silent = [&] { return IsIn(whole, disks.silent_folder); };
    if (is_silent()) {
        disks.is_holding = true;
        disks.news.notify_all();
        disks.news.wait(lock, [&] { return !is_silent(); });
    }
    errno = error;
}

// The system's own form of a call.
template <class Function>
Function* Real(const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

} // namespace

SilentDisk::SilentDisk(Call call) {
    const std::lock_guard lock(All().mutex);
    All().awaited = call;
}

SilentDisk::SilentDisk(const std::string& folder) {
    const std::lock_guard lock(All().mutex);
    All().silent_folder = folder;
    ++folders_in_use;
}

SilentDisk::~SilentDisk() {
    Disks& disks = All();
    const std::lock_guard lock(disks.mutex);
    disks.awaited = Call::none;
    folders_in_use -= !disks.silent_folder.empty();
    disks.silent_folder.clear();
    disks.is_holding = false;
    disks.news.notify_all();
}

void SilentDisk::AwaitCaller() {
    std::unique_lock lock(All().mutex);
    All().news.wait(lock, [] { return All().is_holding; });
}

DiskWatch::DiskWatch(const std::string& folder, std::function<void(const DiskCall&)> hear) {
    const std::lock_guard lock(All().mutex);
    All().watched_folder = folder;
    All().hear = std::move(hear);
    All().calls.clear();
    ++folders_in_use;
}

DiskWatch::~DiskWatch() {
    const std::lock_guard lock(All().mutex);
    All().watched_folder.clear();
    All().hear = nullptr;
    --folders_in_use;
}

std::vector<DiskCall> DiskWatch::calls() {
    const std::lock_guard lock(All().mutex);
    return All().calls;
}

std::vector<DiskCall> DiskWatch::own_calls() {
    std::vector<DiskCall> own = calls();
    std::erase_if(own,
                  [](const DiskCall& call) { return call.thread != std::this_thread::get_id(); });
    return own;
}

} // namespace platform

using platform::Note;
using platform::Real;

extern "C" {
#pragma GCC visibility push(default)

int fsync(int handle) {
    platform::HoldUp(platform::SilentDisk::Call::flush);
    return static_cast<int>(syscall(SYS_fsync, handle));
}

int rename(const char* from, const char* to) noexcept {
    platform::HoldUp(platform::SilentDisk::Call::replace);
    Note("rename", to);
    return static_cast<int>(syscall(SYS_renameat, AT_FDCWD, from, AT_FDCWD, to));
}

// The mode counts only for a new file, and is a random number otherwise.
int openat(int folder, const char* path, int flags, ...) {
    va_list more;
    va_start(more, flags);
    const mode_t mode = va_arg(more, mode_t);
    va_end(more);
    Note("open", path, folder);
    return static_cast<int>(syscall(SYS_openat, folder, path, flags, mode));
}

int open(const char* path, int flags, ...) {
    va_list more;
    va_start(more, flags);
    const mode_t mode = va_arg(more, mode_t);
    va_end(more);
    return openat(AT_FDCWD, path, flags, mode);
}

FILE* fopen(const char* path, const char* mode) {
    Note("open", path);
    return Real<FILE*(const char*, const char*)>("fopen")(path, mode);
}

DIR* opendir(const char* path) {
    Note("opendir", path);
    return Real<DIR*(const char*)>("opendir")(path);
}

int stat(const char* path, struct stat* info) noexcept {
    Note("stat", path);
    return Real<int(const char*, struct stat*)>("stat")(path, info);
}

int lstat(const char* path, struct stat* info) noexcept {
    Note("stat", path);
    return Real<int(const char*, struct stat*)>("lstat")(path, info);
}

int fstatat(int folder, const char* path, struct stat* info, int flags) noexcept {
    Note("stat", path, folder);
    return Real<int(int, const char*, struct stat*, int)>("fstatat")(folder, path, info, flags);
}

int statvfs(const char* path, struct statvfs* info) noexcept {
    Note("statvfs", path);
    return Real<int(const char*, struct statvfs*)>("statvfs")(path, info);
}

int access(const char* path, int mode) noexcept {
    Note("access", path);
    return static_cast<int>(syscall(SYS_faccessat, AT_FDCWD, path, mode));
}

int chdir(const char* path) noexcept {
    Note("chdir", path);
    return static_cast<int>(syscall(SYS_chdir, path));
}

int mkdir(const char* path, mode_t mode) noexcept {
    Note("mkdir", path);
    return static_cast<int>(syscall(SYS_mkdirat, AT_FDCWD, path, mode));
}

int rmdir(const char* path) noexcept {
    Note("rmdir", path);
    return static_cast<int>(syscall(SYS_unlinkat, AT_FDCWD, path, AT_REMOVEDIR));
}

int unlink(const char* path) noexcept {
    Note("unlink", path);
    return static_cast<int>(syscall(SYS_unlinkat, AT_FDCWD, path, 0));
}

#pragma GCC visibility pop
}
