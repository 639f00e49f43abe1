// The scene without drawing it: thousands of leaves, areas and images. Areas stand beside pixman's
// regions, copies and pyramids beside memcpy of the same pixels.

#include <benchmark/benchmark.h>
#include <pixman.h>

#include <cstring>
#include <random>

#include "albumist/screen/vwd_int.h"

namespace {

constexpr int leaf_count = 10000;

// Small squares all over a large window.
struct Scene {
    Scene() {
        const vwd_rect output = {0, 0, 2560, 1440};
        context =
            vwd_create_callback_context(1, &output, nullptr, nullptr, nullptr, nullptr, nullptr);
        const vwd_real_rect square = {0, 0, 40, 30};
        vwd_region* clip = vwd_create_region(context, 1, &square);
        std::mt19937 random(1);
        for (int i = 0; i < leaf_count; ++i) {
            vwd_node* leaf = vwd_create_fill_node(context);
            const int x = static_cast<int>(random() % 2500);
            const int y = static_cast<int>(random() % 1400);
            const vwd_matrix place = {1, 0, 0, 1, static_cast<double>(x), static_cast<double>(y)};
            vwd_set_transform_levels(context, leaf, 1);
            vwd_set_transform(context, leaf, 0, &place);
            vwd_set_clip(context, leaf, clip, nullptr);
            leaves.push_back(leaf);
            boxes.push_back({x, y, x + 40, y + 30});
        }
        vwd_destroy_region(context, clip);
        root = vwd_create_group_va(context, VWD_GROUP_OVER, false, leaves);
    }
    ~Scene() {
        vwd_destroy_node(context, root);
        vwd_destroy_context(context);
    }

    vwd_context* context;
    vwd_node* root;
    std::vector<vwd_node*> leaves;
    std::vector<vwd_rect> boxes;
};

void MoveLeaves(benchmark::State& state) {
    Scene scene;
    const vwd_matrix step = {1, 0, 0, 1, 1, 0};
    for (auto _ : state)
        for (vwd_node* leaf : scene.leaves)
            vwd_append_transform(scene.context, leaf, 0, &step);
}
BENCHMARK(MoveLeaves)->Unit(benchmark::kMillisecond);

void HitTest(benchmark::State& state) {
    Scene scene;
    int count = 0;
    for (auto _ : state) {
        vwd_node** hits = nullptr;
        vwd_hit_test(scene.context, scene.root, 1000, 700, &count, &hits);
        vwd_free(scene.context, hits);
    }
    state.counters["hits"] = count;
}
BENCHMARK(HitTest)->Unit(benchmark::kMillisecond);

void UniteAreas(benchmark::State& state) {
    Scene scene;
    size_t words = 0;
    for (auto _ : state)
        words = vwd_area_from_rects(*scene.context, scene.boxes).bands.size();
    state.counters["words"] = static_cast<double>(words);
}
BENCHMARK(UniteAreas)->Unit(benchmark::kMillisecond);

void UniteAreasWithPixman(benchmark::State& state) {
    Scene scene;
    std::vector<pixman_box32_t> boxes;
    for (const vwd_rect& box : scene.boxes)
        boxes.push_back({box.x0, box.y0, box.x1, box.y1});
    for (auto _ : state) {
        pixman_region32_t region;
        pixman_region32_init_rects(&region, boxes.data(), leaf_count);
        pixman_region32_fini(&region);
    }
}
BENCHMARK(UniteAreasWithPixman)->Unit(benchmark::kMillisecond);

constexpr int photo_width = 4000;
constexpr int photo_height = 3000;

void BuildPyramid(benchmark::State& state) {
    Scene scene;
    std::vector<uint32_t> pixels(photo_width * photo_height, 0xFF808080);
    const vwd_image_ref image =
        vwd_img_wrap_pixels(pixels.data(), photo_width, photo_height, photo_width * 4);
    for (auto _ : state)
        benchmark::DoNotOptimize(vwd_img_prepare(*scene.context, *image, true));
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * pixels.size() * 4));
}
BENCHMARK(BuildPyramid)->Unit(benchmark::kMillisecond);

// A frame of a large window, by each of the writers.
template <int format>
void CopyRows(benchmark::State& state) {
    Scene scene;
    const auto image = vwd_surface_create(*scene.context, 0, 0, 2560, 1440, false);
    vwd_area area;
    vwd_area_set_rect(area, {0, 0, 2560, 1440});
    std::vector<uint8_t> frame(2560 * 1440 * 4);
    vwd_pixel_target target = {frame.data(), 2560 * 4};
    const vwd_surface_guard guard(*image);
    std::fill_n(image->at(0, 0), 2560 * 1440, 0xFF336699);
    for (auto _ : state)
        vwd_put_surface(vwd_get_pixel_functions(*scene.context, format), *image, area, 0, 0,
                        &target);
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * frame.size()));
}
BENCHMARK(CopyRows<VWD_FORMAT_BGRA>)->Unit(benchmark::kMillisecond);
BENCHMARK(CopyRows<VWD_FORMAT_RGBA>)->Unit(benchmark::kMillisecond);
BENCHMARK(CopyRows<VWD_FORMAT_PALETTE>)->Unit(benchmark::kMillisecond);

void Memcpy(benchmark::State& state) {
    const size_t size = static_cast<size_t>(state.range(0)) * 4;
    const std::vector<uint8_t> from(size, 5);
    std::vector<uint8_t> to(size);
    for (auto _ : state) {
        std::memcpy(to.data(), from.data(), size);
        benchmark::ClobberMemory();
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * size));
}
BENCHMARK(Memcpy)->Arg(2560 * 1440)->Arg(photo_width* photo_height)->Unit(benchmark::kMillisecond);

} // namespace
