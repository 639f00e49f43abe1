// Large pictures are worth several threads.
#pragma once

#include <algorithm>
#include <cstdint>
#include <future>
#include <thread>
#include <vector>

// Calls the action with parts of the rows from `first` up to `last`, all of which are done on
// return. A thread gets no fewer pixels than the given number.
template <typename Action>
void vwd_for_rows(int first, int last, int width, int64_t worth_a_thread, const Action& action) {
    static const int64_t most = std::clamp(std::thread::hardware_concurrency(), 1u, 8u);
    const int64_t rows = last - first;
    const int64_t parts = std::clamp<int64_t>(rows * width / worth_a_thread, 1, most);
    const auto start = [&](int64_t part) { return first + static_cast<int>(rows * part / parts); };
    std::vector<std::future<void>> others; // Where there are no more threads, get() does the work.
    for (int64_t part = 1; part < parts; ++part)
        others.push_back(std::async(std::launch::async | std::launch::deferred, std::cref(action),
                                    start(part), start(part + 1)));
    action(first, start(1));
    for (std::future<void>& each : others)
        each.get();
}
