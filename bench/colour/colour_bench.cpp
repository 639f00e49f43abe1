// A picture of 12 megapixels from sRGB to a printer's inks and through a photo correction, beside
// Little CMS 2 with the same tables, 8 bits a channel on one core.
#include "rxapi11/csc/build.h"
#include "rxapi11/general/core.h"
#include "rxapi11/general/memory_files.h"
#include "rxapi11/icc/load.h"

#include <benchmark/benchmark.h>
#include <lcms2.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr int width = 4000, height = 3000;

// Soft shapes, edges and the noise of a sensor: about as many different colours as a photo has.
const std::vector<uint8_t>& photo() {
    static const std::vector<uint8_t> pixels = [] {
        std::vector<uint8_t> made;
        made.reserve(size_t(3) * width * height);
        uint32_t random = 1;
        for (int y = 0; y < height; y++) {
            for (int x = 0; x < width; x++) {
                const double light = 0.55 + 0.35 * std::sin(x / 700.0) * std::cos(y / 500.0);
                const bool edge = (x / 370 + y / 290) % 3 == 0;
                const double color[] = {light, light * (edge ? 0.6 : 0.9),
                                        light * (edge ? 0.4 : 1.05)};
                for (const double channel : color) {
                    random = random * 1664525 + 1013904223;
                    const double noise =
                        (double(random >> 24) + double(random >> 16 & 255)) / 64 - 4;
                    made.push_back(uint8_t(std::clamp(channel * 255 + noise, 0.0, 255.0)));
                }
            }
        }
        return made;
    }();
    return pixels;
}

int inks_of_lab(const cmsUInt16Number* in, cmsUInt16Number* out, void*) {
    const double light = in[0] / 65280.0, a = in[1] / 32768.0 - 1, b = in[2] / 32768.0 - 1;
    const double black = std::pow(std::max(0.0, 1 - light), 3);
    const double inks[] = {1 - light - a - b / 2, 1 - light + a, 1 - light + b, black};
    for (int i = 0; i < 4; i++)
        out[i] =
            cmsUInt16Number(std::clamp(inks[i] * (i < 3 ? 1 - black / 2 : 1), 0.0, 1.0) * 65535);
    return 1;
}

int correction(const cmsUInt16Number* in, cmsUInt16Number* out, void*) {
    for (int i = 0; i < 3; i++)
        out[i] = cmsUInt16Number(std::pow(in[i] / 65535.0, 0.8 + 0.05 * i) * 65535);
    return 1;
}

// A profile with one table of the given size.
std::string make_profile(cmsProfileClassSignature device_class, cmsColorSpaceSignature space,
                         cmsColorSpaceSignature connection, cmsTagSignature tag, uint32_t nodes,
                         uint32_t outputs, cmsSAMPLER16 sample) {
    const cmsHPROFILE profile = cmsCreateProfilePlaceholder(nullptr);
    cmsSetProfileVersion(profile, 2.1);
    cmsSetDeviceClass(profile, device_class);
    cmsSetColorSpace(profile, space);
    cmsSetPCS(profile, connection);
    cmsPipeline* pipeline = cmsPipelineAlloc(nullptr, 3, outputs);
    cmsStage* grid = cmsStageAllocCLut16bit(nullptr, nodes, 3, outputs, nullptr);
    cmsStageSampleCLut16bit(grid, sample, nullptr, 0);
    cmsPipelineInsertStage(pipeline, cmsAT_END, grid);
    cmsWriteTag(profile, tag, pipeline);
    cmsUInt32Number size = 0;
    cmsSaveProfileToMem(profile, nullptr, &size);
    std::string bytes(size, '\0');
    cmsSaveProfileToMem(profile, bytes.data(), &size);
    cmsPipelineFree(pipeline);
    cmsCloseProfile(profile);
    return bytes;
}

std::string printer() {
    return make_profile(cmsSigOutputClass, cmsSigCmykData, cmsSigLabData, cmsSigBToA0Tag, 33, 4,
                        inks_of_lab);
}

void run(benchmark::State& state, Core& core, csc_map& map) {
    const auto& pixels = photo();
    const int channels = csc_map_output_count(map);
    std::vector<uint8_t> result(size_t(channels) * width * height);
    for (auto _ : state) {
        for (size_t row = 0; row < height; row++) {
            const uint8_t* in = &pixels[row * 3 * width];
            uint8_t* out = &result[row * size_t(channels) * width];
            const std::array inputs = {in, in + 1, in + 2};
            const std::array outputs = {out, out + 1, out + 2, out + 3};
            csc_convert_8bit_runs(core, map, width, inputs.data(), outputs.data(), 3, channels);
        }
        benchmark::DoNotOptimize(result.data());
    }
    state.SetItemsProcessed(state.iterations() * width * height);
}

void run(benchmark::State& state, cmsHTRANSFORM transform, int channels) {
    const auto& pixels = photo();
    std::vector<uint8_t> result(size_t(channels) * width * height);
    for (auto _ : state) {
        for (size_t row = 0; row < height; row++)
            cmsDoTransform(transform, &pixels[row * 3 * width],
                           &result[row * size_t(channels) * width], width);
        benchmark::DoNotOptimize(result.data());
    }
    cmsDeleteTransform(transform);
    state.SetItemsProcessed(state.iterations() * width * height);
}

void to_printer(benchmark::State& state) {
    Core& core = current_core();
    const std::string bytes = printer();
    const std::array pieces = {std::as_bytes(std::span(bytes))};
    const std::string name = register_memory_file(core, pieces);
    icc_outcome outcome;
    auto map = icc_load_profile(core, name, 0, 0, outcome);
    remove_memory_file(core, name);
    map = csc_map_from_standard(core, *map, csc_srgb);
    run(state, core, *map);
}

void to_printer_lcms(benchmark::State& state) {
    const std::string bytes = printer();
    const cmsHPROFILE from = cmsCreate_sRGBProfile();
    const cmsHPROFILE to = cmsOpenProfileFromMem(bytes.data(), cmsUInt32Number(bytes.size()));
    run(state, cmsCreateTransform(from, TYPE_RGB_8, to, TYPE_CMYK_8, INTENT_PERCEPTUAL, 0), 4);
    cmsCloseProfile(from);
    cmsCloseProfile(to);
}

void through_correction(benchmark::State& state) {
    constexpr int nodes = 18;
    Core& core = current_core();
    std::vector<int16_t> grid;
    for (int node = 0; node < nodes * nodes * nodes; node++) {
        cmsUInt16Number in[3] = {cmsUInt16Number(node / (nodes * nodes) * 3855),
                                 cmsUInt16Number(node / nodes % nodes * 3855),
                                 cmsUInt16Number(node % nodes * 3855)};
        cmsUInt16Number out[3];
        correction(in, out, nullptr);
        for (const int value : out)
            grid.push_back(int16_t(value / 257 * 16));
    }
    const std::array channels = {0, 1, 2};
    auto map = csc_new_map(core, 3, 3);
    csc_add_grid_step(*map, channels, channels, nodes, grid, 4, {}, 8);
    csc_finish_map(core, *map);
    run(state, core, *map);
}

void through_correction_lcms(benchmark::State& state) {
    const std::string bytes = make_profile(cmsSigLinkClass, cmsSigRgbData, cmsSigRgbData,
                                           cmsSigAToB0Tag, 18, 3, correction);
    cmsHPROFILE link = cmsOpenProfileFromMem(bytes.data(), cmsUInt32Number(bytes.size()));
    run(state,
        cmsCreateMultiprofileTransform(&link, 1, TYPE_RGB_8, TYPE_RGB_8, INTENT_PERCEPTUAL, 0), 3);
    cmsCloseProfile(link);
}

BENCHMARK(to_printer)->Unit(benchmark::kMillisecond);
BENCHMARK(to_printer_lcms)->Unit(benchmark::kMillisecond);
BENCHMARK(through_correction)->Unit(benchmark::kMillisecond);
BENCHMARK(through_correction_lcms)->Unit(benchmark::kMillisecond);

} // namespace
