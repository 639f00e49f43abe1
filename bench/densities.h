// Works that are measured on a plain and on a dense screen: the density is their argument.
#pragma once

#include <benchmark/benchmark.h>

inline void BothDensities(benchmark::internal::Benchmark* work) {
    work->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);
}
