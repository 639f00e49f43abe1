// One page of 50 photos in each of the layouts that compute their own places.
#include "albumist/document/layout/layout.h"

#include <benchmark/benchmark.h>

namespace {

void layOutFiftyPhotos(benchmark::State& state) {
    AL_PageArea area;
    area.width = 200;
    area.height = 150;
    area.sizeFactor = 0.5;
    area.layoutType = static_cast<int>(state.range(0));
    area.useAssisted = true;
    std::vector<AL_Rect> photos(50);
    for (size_t i = 0; i < photos.size(); ++i) {
        photos[i].width = i % 3 == 0 ? 60 : 80;
        photos[i].height = i % 3 == 0 ? 80 : 60;
        photos[i].x = double(i * 37 % 200);
        photos[i].y = double(i * 53 % 150);
        photos[i].locked = state.range(1) != 0; // keeps the arrangement
    }
    for (auto _ : state) {
        std::vector<AL_Rect> placed = photos;
        benchmark::DoNotOptimize(AL_layout_page(area, CameraTurn::clockwise, placed));
    }
}
BENCHMARK(layOutFiftyPhotos)
    ->ArgNames({"type", "kept"})
    ->ArgsProduct({benchmark::CreateDenseRange(2, 8, 1), {0, 1}});

} // namespace
