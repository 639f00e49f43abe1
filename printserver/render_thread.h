// Runs the composition library for all tasks. It keeps for each thread what it has made ready, such
// as its scripts and colours; to make that anew for each page would take longer than many pages.
#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <thread>

class RXPS_RenderThread {
public:
    // Waits for the end of the work, and passes on what it throws. Work that is no longer wanted
    // ends soon, unless it waits for a disk that may never answer. Then this is false: the work is
    // left behind with its thread, so it must own all that it uses.
    bool Do(const std::function<void()>& work, const std::function<bool()>& is_wanted) {
        constexpr std::chrono::milliseconds between_looks{50}, time_to_end{1000};
        std::packaged_task<void()> task(work);
        std::future<void> outcome = task.get_future();
        {
            const std::lock_guard lock(desk_->mutex);
            desk_->next = std::move(task);
        }
        desk_->news.notify_one();
        const auto is_over_within = [&](std::chrono::milliseconds time) {
            return outcome.wait_for(time) == std::future_status::ready;
        };
        while (!is_over_within(between_looks))
            if (!is_wanted() && !is_over_within(time_to_end)) {
                thread_.request_stop();
                thread_.detach();
                *this = RXPS_RenderThread();
                return false;
            }
        outcome.get();
        return true;
    }

private:
    struct Desk {
        std::mutex mutex;
        std::condition_variable_any news;
        std::packaged_task<void()> next;
    };

    static void Serve(const std::stop_token& end, const std::shared_ptr<Desk>& desk) {
        std::unique_lock lock(desk->mutex);
        while (desk->news.wait(lock, end, [&] { return desk->next.valid(); })) {
            std::packaged_task<void()> task = std::move(desk->next);
            lock.unlock();
            task();
            task = {}; // With what the work owned.
            lock.lock();
        }
    }

    std::shared_ptr<Desk> desk_ = std::make_shared<Desk>();
    std::jthread thread_{Serve, desk_};
};
