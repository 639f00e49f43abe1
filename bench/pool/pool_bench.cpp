// The pool beside the system's malloc, on what a page does to memory: small records made and
// dropped in bulk, rows of pixels that come and go, and a mixture of both.
#include "rxapi11/sqm/pool.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <random>

struct Malloc {
    static void* take(size_t size) { return std::malloc(size); }
    static void give(void* block) { std::free(block); }
};
struct OwnPool {
    static void* take(size_t size) { return sqm_alloc(sqm_thread_pool(), size); }
    static void give(void* block) { sqm_free(sqm_thread_pool(), block); }
};

template <typename Memory>
static void Records(benchmark::State& state) {
    std::vector<void*> records(100000);
    std::mt19937 random(1);
    std::vector<size_t> sizes(records.size());
    for (size_t& size : sizes)
        size = 16 + random() % 240;
    for (auto _ : state) {
        for (size_t i = 0; i < records.size(); i++)
            *static_cast<size_t*>(records[i] = Memory::take(sizes[i])) = i;
        for (void* record : records)
            Memory::give(record);
    }
    state.SetItemsProcessed(state.iterations() * int64_t(records.size()));
}

template <typename Memory>
static void Rows(benchmark::State& state) {
    size_t bytes = size_t(state.range(0));
    void* rows[8] = {};
    size_t at = 0;
    for (auto _ : state) {
        Memory::give(rows[at]);
        rows[at] = Memory::take(bytes);
        for (size_t i = 0; i < bytes; i += 4096)
            static_cast<char*>(rows[at])[i] = 1;
        at = (at + 1) % 8;
    }
    for (void* row : rows)
        Memory::give(row);
}

template <typename Memory>
static void Mixture(benchmark::State& state) {
    std::vector<void*> blocks(5000);
    std::mt19937 random(1);
    std::vector<std::pair<size_t, size_t>> steps(100000);
    for (auto& [place, size] : steps) {
        place = random() % blocks.size();
        size = random() % 8 ? 16 + random() % 400 : 500 + random() % 20000;
    }
    for (auto _ : state)
        for (auto [place, size] : steps) {
            Memory::give(blocks[place]);
            *static_cast<size_t*>(blocks[place] = Memory::take(size)) = size;
        }
    for (void* block : blocks)
        Memory::give(block);
    state.SetItemsProcessed(state.iterations() * int64_t(steps.size()));
}

BENCHMARK(Records<Malloc>);
BENCHMARK(Records<OwnPool>);
BENCHMARK(Rows<Malloc>)->Arg(12000)->Arg(200000)->Arg(4000000);
BENCHMARK(Rows<OwnPool>)->Arg(12000)->Arg(200000)->Arg(4000000);
BENCHMARK(Mixture<Malloc>);
BENCHMARK(Mixture<OwnPool>);
