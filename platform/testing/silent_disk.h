// A disk that falls silent, as a network drive does whose server is away. The first thread that
// makes a certain call while a SilentDisk lives is held up until the object's end; others get their
// answer.
//
// For that the test's program has its own form of the two calls, which all libraries use.
#pragma once

namespace platform {

class SilentDisk {
public:
    enum class Call { none, flush, replace };

    explicit SilentDisk(Call call);
    SilentDisk(const SilentDisk&) = delete;
    ~SilentDisk();

    static void AwaitCaller(); // Until a thread is held up.
};

} // namespace platform
