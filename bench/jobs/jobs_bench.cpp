// Pages as decorative effects write them: very many short drawing calls, read and run once. Beside
// it the same calls come from a client, ready made, which is the least that they can cost.
#include "rxapi11/rxapi11.h"

#include <benchmark/benchmark.h>

#include <cstring>
#include <string>

namespace {

constexpr int calls = 100000;

struct Job {
    std::string text;
    size_t read = 0;
};

int read_job(void* buffer, int item_size, int item_count, void* user) {
    Job& job = *static_cast<Job*>(user);
    const size_t count =
        std::min(size_t(item_size) * size_t(item_count), job.text.size() - job.read);
    std::memcpy(buffer, job.text.data() + job.read, count);
    job.read += count;
    return int(count) / item_size;
}

std::string drawing_calls() {
    std::string text;
    for (int i = 0; i < calls / 4; i++) {
        const std::string x = std::to_string(i % 200) + ".5", y = std::to_string(i % 150);
        text += "m(" + x + "," + y + ");l(" + y + "," + x + ");rl(" + y + ",-" + x + ");ce();\n";
    }
    return text;
}

void run(benchmark::State& state, const std::string& script) {
    RX_init(0);
    Job job{"#[device null\n#]device\n#[document 0 0 210 297\n#[page\n" + script +
            "\n#]page\n#]document\n"};
    for (auto _ : state) {
        job.read = 0;
        if (!RX_parse(read_job, nullptr, &job, 0))
            state.SkipWithError(RX_error());
        RX_clear_error();
    }
    state.SetItemsProcessed(state.iterations() * calls);
    state.SetBytesProcessed(state.iterations() * int64_t(job.text.size()));
}

void calls_of_a_page(benchmark::State& state) {
    run(state, drawing_calls());
}

void calls_in_a_loop(benchmark::State& state) {
    run(state, "auto i; for (i = 0; i < 25000; ++i) { m(i, 1); l(i, 2); rl(3, 4); ce(); }");
}

void calls_of_a_client(benchmark::State& state) {
    RX_init(0);
    RX_device("null", nullptr, 0, 0, 210, 297);
    for (auto _ : state) {
        for (int i = 0; i < calls / 4; i++) {
            const double x = i % 200 + 0.5, y = i % 150;
            RX_move(x, y);
            RX_line(y, x);
            RX_rline(y, -x);
            RX_end_edge(0);
        }
        RX_dec_ref_gob(RX_path());
    }
    state.SetItemsProcessed(state.iterations() * calls);
    RX_close_device();
}

BENCHMARK(calls_of_a_page)->Unit(benchmark::kMillisecond);
BENCHMARK(calls_in_a_loop)->Unit(benchmark::kMillisecond);
BENCHMARK(calls_of_a_client)->Unit(benchmark::kMillisecond);

} // namespace
