// The window layer: messages through a queue, and pictures into a window. Each stands beside the
// plainest thing that could do the same, so that the ratio means something on any machine.

#include <benchmark/benchmark.h>
#include <cstring>
#include <deque>
#include <functional>
#include <mutex>
#include <vector>

#include "platform/windows/memory_host.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

WindowHandle MakeWindow(int width, int height) {
    MemoryHost::Install({width, height});
    RegisterClass({.name = "Bench", .procedure = DefWindowProc});
    return CreateWindow(
        {.class_name = "Bench", .style = WS_POPUP | WS_VISIBLE, .width = width, .height = height});
}

constexpr int messages_a_round = 1000;

void PostedMessages(benchmark::State& state) {
    const WindowHandle window = MakeWindow(100, 100);
    Message message;
    while (PeekMessage(message))
        DispatchMessage(message);
    for (auto _ : state) {
        for (int i = 0; i < messages_a_round; i++)
            PostMessage(window, WM_USER);
        while (PeekMessage(message))
            DispatchMessage(message);
    }
    state.SetItemsProcessed(state.iterations() * messages_a_round);
    DestroyWindow(window);
}
BENCHMARK(PostedMessages);

// A locked queue of calls, without windows, order, clock or filters.
void PlainQueue(benchmark::State& state) {
    std::mutex mutex;
    std::deque<std::function<void()>> queue;
    int count = 0;
    for (auto _ : state) {
        for (int i = 0; i < messages_a_round; i++) {
            const std::lock_guard lock(mutex);
            queue.push_back([&] { count++; });
        }
        while (!queue.empty()) {
            std::function<void()> call;
            {
                const std::lock_guard lock(mutex);
                call = std::move(queue.front());
                queue.pop_front();
            }
            call();
        }
    }
    benchmark::DoNotOptimize(count);
    state.SetItemsProcessed(state.iterations() * messages_a_round);
}
BENCHMARK(PlainQueue);

constexpr int width = 2560;
constexpr int height = 1440;

void PresentedPicture(benchmark::State& state) {
    const WindowHandle window = MakeWindow(width, height);
    const std::vector<uint32_t> pixels(size_t{width} * height, 0x123456);
    for (auto _ : state)
        GetWindowDC(window)->SetDIBitsToDevice(0, 0, width, height, 0, 0,
                                               {.width = width, .height = -height}, pixels.data());
    DestroyWindow(window);
}
BENCHMARK(PresentedPicture)->Unit(benchmark::kMillisecond);

void CopiedMemory(benchmark::State& state) {
    const std::vector<uint32_t> pixels(size_t{width} * height, 0x123456);
    std::vector<uint32_t> copy(pixels.size());
    for (auto _ : state) {
        std::memcpy(copy.data(), pixels.data(), pixels.size() * 4);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CopiedMemory)->Unit(benchmark::kMillisecond);

} // namespace
