// The whole program on a display of its own, with boxes of photos beside it.
// It runs its own loop by the real clock; a benchmark sits in front of it on another thread, as a
// person would, and asks the program's thread whenever it wants to see or do more than the mouse
// can.
#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <semaphore>
#include <string>
#include <thread>
#include <vector>

#include "platform/windows/types.h"

class AB_AlbumDoc;
class AB_AlbumView;

class Stopwatch {
public:
    double Seconds() const { return std::chrono::duration<double>(Clock::now() - start_).count(); }

private:
    using Clock = std::chrono::steady_clock;
    const Clock::time_point start_ = Clock::now();
};

class Desk {
public:
    static constexpr size_t photo_count = 500;

    // On the process's first thread. Starts the program, and ends it when `person` returns.
    static int Run(int argc, char** argv, const std::function<void()>& person);
    static Desk& Get();

    const std::string& home() const { return home_; }
    // Files that the program has never seen, so that it remembers nothing of them.
    std::vector<std::string> NewPhotos() { return NewBox(photo_count, ""); }
    std::vector<std::string> NewSmallPhotos(size_t count) { return NewBox(count, "small "); }

    // On the program's thread, as a command would be; returns when it is done.
    void Do(const std::function<void()>& work);
    // The same for a look, which the program does not take for work.
    template <class Look>
    auto Ask(Look look);
    void WaitUntil(const std::function<bool()>& holds);
    // Returns when the program has handled all input and all replies that have come so far.
    void WaitForAnswer();
    // What the program's thread has used so far. It says more than the clock on a busy machine.
    double ProcessorSeconds();

    // ---- Only on the program's thread
    static AB_AlbumDoc& document();
    static AB_AlbumView& view();
    static bool IsSharp(); // All that is in sight.
    static bool IsImporting();

private:
    explicit Desk(std::string home);
    std::vector<std::string> NewBox(size_t count, const std::string& kind);
    int RunProgram(const std::function<void()>& person);
    void MakeProbe();
    void RunOnProgramThread(std::function<void()> work);

    const std::string home_;
    int boxes_ = 0;
    std::thread::id program_thread_;
    platform::WindowHandle probe_ = 0; // Is painted when nothing else waits.
    std::counting_semaphore<> painted_{0};
};

template <class Look>
auto Desk::Ask(Look look) {
    std::packaged_task<decltype(look())()> task(look);
    auto answer = task.get_future();
    // The thread may still be leaving the task when the answer is here.
    RunOnProgramThread([kept = std::make_shared<decltype(task)>(std::move(task))] { (*kept)(); });
    return answer.get();
}

// Knocks at the window for as long as it lives.
class SilenceMeter {
public:
    SilenceMeter();
    double Stop(); // The longest time without an answer, in seconds.

private:
    double longest_ = 0;
    std::jthread thread_;
};
