// Analysis of a photo's small rendering, the corrected lattice, and a whole picture through it. The
// copy of the picture is there to compare with.
#include "lumafix/lumafix.h"

#include <benchmark/benchmark.h>

#include <cstring>
#include <memory>
#include <vector>

namespace {

constexpr int32_t rgb = TonixPixelsEightBit | TonixPixelsRGB;
constexpr int sides = 18;

// Soft shapes with some noise on them, like a photo in the blue light of a shade.
std::vector<uint8_t> makeScene(uint32_t width, uint32_t height) {
    std::vector<uint8_t> pixels;
    pixels.reserve(size_t(3) * width * height);
    uint32_t noise = 1;
    for (uint32_t y = 0; y < height; ++y)
        for (uint32_t x = 0; x < width; ++x) {
            noise = noise * 1664525 + 1013904223;
            const uint32_t level = 20 + (x * 97 / width + y * 61 / height) + (noise >> 28);
            pixels.insert(pixels.end(),
                          {uint8_t(level), uint8_t(level + 6 + (x * 8 / width % 2) * 9),
                           uint8_t(level + 18)});
        }
    return pixels;
}

struct Lattice {
    int16_t nodes[sides];
    std::vector<uint8_t> identity;
    std::vector<uint8_t> corrected = std::vector<uint8_t>(3 * sides * sides * sides);
    TonixParam param{};

    Lattice() {
        for (int i = 0; i < sides; ++i)
            nodes[i] = static_cast<int16_t>(15 * i);
        for (int r = 0; r < sides; ++r)
            for (int g = 0; g < sides; ++g)
                for (int b = 0; b < sides; ++b)
                    identity.insert(identity.end(),
                                    {uint8_t(15 * r), uint8_t(15 * g), uint8_t(15 * b)});
        const TonixExifInfo exif{1, 100, 1, 0, 0, 0, 0, 0};
        SetPZParamAlbumist(&param, &exif, 0);
        param.applyCurve = 1;
        param.lut = {TonixNodesRGB | TonixEntriesRGB,
                     8,
                     8,
                     3,
                     {sides, sides, sides},
                     128,
                     {nodes, nodes, nodes},
                     corrected.data(),
                     nullptr};
    }
};

struct FreePhoto {
    void operator()(TonixHandle* photo) const { TonixFree(photo); }
};
using Photo = std::unique_ptr<TonixHandle, FreePhoto>;

Photo analyse(Lattice& lattice, const std::vector<uint8_t>& pixels, uint32_t width,
              uint32_t height) {
    TonixHandle* photo = nullptr;
    TonixAlloc(&photo);
    TonixHistogram(photo, pixels.data(), width, height, int32_t(3 * width), 3, rgb,
                   lattice.param.flags, 0);
    TonixCalculate(photo, lattice.param);
    return Photo(photo);
}

void analyseAndCorrectLattice(benchmark::State& state) {
    const std::vector<uint8_t> scene = makeScene(230, 172);
    Lattice lattice;
    constexpr int count = sides * sides * sides;
    for (auto _ : state) {
        const Photo photo = analyse(lattice, scene, 230, 172);
        TonixCorrection(photo.get(), lattice.identity.data(), lattice.corrected.data(), count, 1,
                        3 * count, 3 * count, 3, 3, rgb, rgb);
        benchmark::DoNotOptimize(lattice.corrected.data());
    }
}
BENCHMARK(analyseAndCorrectLattice)->Unit(benchmark::kMicrosecond);

constexpr uint32_t width = 4000, height = 3000;

void correctTwelveMegapixels(benchmark::State& state) {
    const std::vector<uint8_t> picture = makeScene(width, height);
    std::vector<uint8_t> corrected(picture.size());
    Lattice lattice;
    const Photo photo = analyse(lattice, picture, width, height);
    for (auto _ : state)
        TonixCorrection(photo.get(), picture.data(), corrected.data(), width, height, 3 * width,
                        3 * width, 3, 3, rgb, rgb);
}
BENCHMARK(correctTwelveMegapixels)->Unit(benchmark::kMillisecond);

void copyTwelveMegapixels(benchmark::State& state) {
    const std::vector<uint8_t> picture = makeScene(width, height);
    std::vector<uint8_t> copy(picture.size());
    for (auto _ : state) {
        std::memcpy(copy.data(), picture.data(), picture.size());
        benchmark::DoNotOptimize(copy.data());
    }
}
BENCHMARK(copyTwelveMegapixels)->Unit(benchmark::kMillisecond);

} // namespace
