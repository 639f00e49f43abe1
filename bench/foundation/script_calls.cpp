// What a step between C++ and the album scripts costs, beside the same step inside a script.

#include <benchmark/benchmark.h>

#include "albumist/foundation/script_native.h"

namespace {

double Half(double number) {
    return number / 2;
}
constexpr ici::Native table[] = {script::Native<Half>("half")};

struct Host {
    Host() {
        StartScripting();
        RegisterNatives(table);
        Scripting().run_text(
            "static width(page) { return page.width; }"
            "static half_width(page) { return half(page.width); }"
            "static loop(page, n) { auto i; for (i = 0; i < n; ++i) width(page); }"
            "static page = [struct name = \"one\", width = 210.0, height = 297.0];",
            "bench");
        Scripting().look_up("page", found);
        page = ICI_Hold(found);
    }
    ~Host() {
        page.reset();
        StopScripting();
    }
    ici::Value found;
    ici::Root page;
};

void call_between_scripts(benchmark::State& state) {
    const Host host;
    constexpr int calls = 1000;
    for (auto _ : state)
        script::call("loop", host.page, calls);
    state.SetItemsProcessed(state.iterations() * calls);
}
BENCHMARK(call_between_scripts);

void call_from_cpp(benchmark::State& state) {
    const Host host;
    for (auto _ : state)
        benchmark::DoNotOptimize(script::call<double>("width", host.page));
}
BENCHMARK(call_from_cpp);

void call_by_letters(benchmark::State& state) {
    const Host host;
    double width = 0;
    for (auto _ : state) {
        CallScript("width", "f=o", &width, host.page);
        benchmark::DoNotOptimize(width);
    }
}
BENCHMARK(call_by_letters);

void call_from_cpp_and_back(benchmark::State& state) {
    const Host host;
    for (auto _ : state)
        benchmark::DoNotOptimize(script::call<double>("half_width", host.page));
}
BENCHMARK(call_from_cpp_and_back);

void fetch_by_key(benchmark::State& state) {
    const Host host;
    for (auto _ : state)
        benchmark::DoNotOptimize(ICI_2float(ICI_Fetch(host.page, "width"_key)));
}
BENCHMARK(fetch_by_key);

} // namespace
