// The program as a person starts it, on a display of its own: how long it takes until its window
// answers, and what it costs while nobody works with it.
#include <benchmark/benchmark.h>

#include <chrono>
#include <ctime>
#include <thread>

#include "albumist/shell/application/supply_interfaces.h"
#include "bench/memory.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/objects/class_table.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_display.h"
#include "platform/testing/private_folders.h"

namespace {

using namespace platform;
using namespace std::chrono_literals;

// A call is answered by the loop that handles the person's input, once the start is over.
void WaitUntilItAnswers() {
    while (FindRunningServers(new_photo_class).empty())
        std::this_thread::sleep_for(1ms);
    ObjectRef photo;
    CreateObject(new_photo_class, photo);
}

double ProcessorMilliseconds(pid_t process) {
    clockid_t clock = 0;
    timespec time = {};
    clock_getcpuclockid(process, &clock);
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

void StartOfTheProgram(benchmark::State& state) {
    const PrivateFolders folders;
    const TestPrinters printers;
    const PrivateDisplay display(folders.system_home(), 1280, 800);
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        const Companion program(SystemPath(GetProgramFolder() + "Albumist"));
        WaitUntilItAnswers();
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        state.SetIterationTime(taken.count());
        state.counters["processor_ms"] = ProcessorMilliseconds(program.id());

        std::this_thread::sleep_for(1s);
        const double before = ProcessorMilliseconds(program.id());
        std::this_thread::sleep_for(1s);
        state.counters["ms_in_a_second_at_rest"] = ProcessorMilliseconds(program.id()) - before;
        state.counters["MB"] = ResidentMegabytes(program.id());
    }
}
BENCHMARK(StartOfTheProgram)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
