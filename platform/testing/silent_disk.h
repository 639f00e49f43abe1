// A disk that falls silent, as a network drive does whose server is away. The first thread that
// makes a certain call while a SilentDisk lives is held up until the object's end; others get their
// answer. Or every call about a folder is held up, whoever makes it.
//
// A DiskWatch notes the calls about a folder, so that a test can count what a slow disk would make
// somebody wait for.
//
// For both the test's program has its own form of these calls, which all libraries use. Folders are
// in the system's form.
#pragma once

#include <functional>
#include <string>
#include <thread>
#include <vector>

namespace platform {

class SilentDisk {
public:
    enum class Call { none, flush, replace };

    explicit SilentDisk(Call call);
    explicit SilentDisk(const std::string& folder);
    SilentDisk(const SilentDisk&) = delete;
    ~SilentDisk();

    static void AwaitCaller(); // Until a thread is held up.
};

struct DiskCall {
    std::string name; // "stat", "opendir" and so on.
    std::string path;
    std::thread::id thread;
};

class DiskWatch {
public:
    // `hear` is called by whoever makes such a call, before it.
    explicit DiskWatch(const std::string& folder,
                       std::function<void(const DiskCall&)> hear = nullptr);
    DiskWatch(const DiskWatch&) = delete;
    ~DiskWatch();

    static std::vector<DiskCall> calls();
    // Those of the calling thread, which must be one that waits for disks for ever. The others have
    // their questions asked by a thread of their own.
    static std::vector<DiskCall> own_calls();
};

} // namespace platform
