// Whole pages of A4 at 300 dots per inch, beside clearing the same memory.

#include "rxapi11/compositor/page.h"
#include "rxapi11/general/core.h"

#include <benchmark/benchmark.h>

#include <algorithm>

namespace {

struct NullDevice final : pri_device {
    NullDevice() {
        width = 2480;
        height = 3508;
        rows_per_band = 64;
    }
    bool begin_page(bool, std::string_view) override { return true; }
    bool write_band(img_buffer band) override {
        benchmark::DoNotOptimize(band.row(0));
        return true;
    }
    bool end_page(bool&) override { return true; }
    bool abort_page() override { return true; }
};

} // namespace

static void white_page(benchmark::State& state) {
    NullDevice device;
    sur_object object;
    object.opaque = true;
    lr_object fill;
    fill.object = &object;
    fill.width = device.width;
    fill.colour = {255, 255, 255};
    for (auto _ : state) {
        swdil_page page(current_core());
        page.begin_page(device, false, "");
        page.prepare_object(fill);
        for (int32_t row = 0; row < device.height; ++row) {
            fill.draw(fill);
            page.end_scanline();
        }
        bool again;
        page.end_page(again);
    }
}
BENCHMARK(white_page)->Unit(benchmark::kMillisecond);

static void clearing_a_page(benchmark::State& state) {
    NullDevice device;
    for (auto _ : state)
        for (int32_t row = 0; row < device.height; row += 64) {
            img_buffer band(device.width, std::min(64, device.height - row));
            std::fill(band.row(0), band.row(band.rows()), ~0u);
            device.write_band(band);
        }
}
BENCHMARK(clearing_a_page)->Unit(benchmark::kMillisecond);
