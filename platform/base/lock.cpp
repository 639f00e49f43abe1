#include "platform/base/lock.h"

#include <cerrno>
#include <fcntl.h>
#include <thread>

#include "platform/base/path.h"
#include "platform/base/temporary.h"

namespace platform {
namespace {

// The first byte of the lock's file is read-locked by everybody who holds an object of the name,
// the second one is write-locked by the owner.
constexpr off_t holders = 0;
constexpr off_t owner = 1;

// Locks that belong to the open file: they tell two objects of one process apart, and a change of
// kind is one step.
bool ChangeLock(int handle, off_t byte, short kind, bool wait) {
    struct flock lock = {};
    lock.l_type = kind;
    lock.l_whence = SEEK_SET;
    lock.l_start = byte;
    lock.l_len = 1;
    int result;
    do {
        result = fcntl(handle, wait ? F_OFD_SETLKW : F_OFD_SETLK, &lock);
    } while (result != 0 && errno == EINTR);
    return result == 0;
}

constexpr std::string_view file_ending = ".lock";

std::string LockPath(std::string_view name, std::string_view ending = file_ending) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string path = GetRuntimePath();
    for (char c : name) {
        bool plain = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
        if (plain || c == '_' || c == '-') {
            path += c;
        } else {
            path += '%';
            path += digits[static_cast<unsigned char>(c) >> 4];
            path += digits[c & 15];
        }
    }
    return path.append(ending);
}

} // namespace

int CountHeldNames(std::string_view beginning) {
    const std::string start = LockPath(beginning, "");
    const std::string pattern = std::string(PathStripPath(start)) + "*" + std::string(file_ending);
    int count = 0;
    std::error_code ignored; // Without locks nobody knows of anybody.
    for (const FolderEntry& entry : ListFolder(PathRemoveFileSpec(start), pattern, ignored)) {
        const File file(PathCombine(GetRuntimePath(), entry.name), Open::reading, ignored);
        struct flock lock = {};
        lock.l_type = F_WRLCK;
        lock.l_start = holders;
        lock.l_len = 1;
        count += file && fcntl(file.handle(), F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
    }
    return count;
}

NamedMutex::NamedMutex(std::string_view name) {
    std::error_code error;
    file_ = File(LockPath(name), Open::reading | Open::writing | Open::create, error);
    if (file_) {
        existed_ = !ChangeLock(file_.handle(), holders, F_WRLCK, false);
        ChangeLock(file_.handle(), holders, F_RDLCK, true);
    }
}

NamedMutex::~NamedMutex() {
    while (depth_ > 0)
        Unlock();
}

bool NamedMutex::TryLock() {
    if (!threads_.try_lock())
        return false;
    if (depth_ > 0 || ChangeLock(file_.handle(), owner, F_WRLCK, false)) {
        ++depth_;
        return true;
    }
    threads_.unlock();
    return false;
}

bool NamedMutex::Lock() {
    threads_.lock();
    if (depth_ > 0 || ChangeLock(file_.handle(), owner, F_WRLCK, true)) {
        ++depth_;
        return true;
    }
    threads_.unlock();
    return false;
}

bool NamedMutex::LockWithin(std::chrono::milliseconds time) {
    auto end = std::chrono::steady_clock::now() + time;
    while (!TryLock()) {
        if (!file_ || std::chrono::steady_clock::now() >= end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return true;
}

void NamedMutex::Unlock() {
    if (--depth_ == 0)
        ChangeLock(file_.handle(), owner, F_UNLCK, false);
    threads_.unlock();
}

} // namespace platform
