// Runs the composition library for all tasks. It keeps for each thread what it has made ready, such
// as its scripts and colours; to make that anew for each page would take longer than many pages.
#pragma once

#include <condition_variable>
#include <functional>
#include <future>
#include <mutex>
#include <thread>

class RXPS_RenderThread {
public:
    // Waits for the end of the work, and passes on what it throws.
    void Do(const std::function<void()>& work) {
        std::packaged_task<void()> task(work);
        std::future<void> outcome = task.get_future();
        {
            const std::lock_guard lock(mutex_);
            next_ = std::move(task);
        }
        news_.notify_one();
        outcome.get();
    }

private:
    void Serve(const std::stop_token& end) {
        std::unique_lock lock(mutex_);
        while (news_.wait(lock, end, [this] { return next_.valid(); })) {
            std::packaged_task<void()> task = std::move(next_);
            lock.unlock();
            task();
            lock.lock();
        }
    }

    std::mutex mutex_;
    std::condition_variable_any news_;
    std::packaged_task<void()> next_;
    std::jthread thread_{[this](const std::stop_token& end) { Serve(end); }};
};
