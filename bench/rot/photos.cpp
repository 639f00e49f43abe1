// How long it takes to draw a photo of 24 megapixels, beside pixman and ImageMagick on one core.
#include "rxapi11/general/matrix.h"
#include "rxapi11/rot/transformer.h"
#include "rxapi11/trials/memory_source.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <memory>
#include <numbers>
#include <pixman.h>
#include <vector>
#include <wand/MagickWand.h>

namespace {

constexpr int photo_width = 6000, photo_height = 4000;

// Slow waves of colour with some noise.
const img_buffer& photo() {
    static const img_buffer picture = [] {
        img_buffer pixels(photo_width, photo_height);
        uint32_t noise = 1;
        for (int y = 0; y < photo_height; y++) {
            for (int x = 0; x < photo_width; x++) {
                noise = noise * 1664525 + 1013904223;
                const auto channel = [&](double wave) {
                    return uint32_t(120 + 100 * std::sin(wave)) + (noise >> 28);
                };
                pixels.row(y)[x] = channel(x * 0.01) | channel(y * 0.013) << 8 |
                                   channel((x + y) * 0.004) << 16 | 0xFF000000;
            }
        }
        return pixels;
    }();
    return picture;
}

struct Scene {
    int width, height; // of the page
    double scale;
    double degrees;

    // Pixels of the photo to pixels of the page, the middle on the middle.
    rip_matrix matrix() const {
        const rip_matrix turned =
            rip_concat(rip_scaling(scale, scale), rip_rotation(degrees * std::numbers::pi / 180));
        return rip_concat(rip_concat(rip_translation(-photo_width / 2, -photo_height / 2), turned),
                          rip_translation(width / 2.0, height / 2.0));
    }
};

constexpr double print_scale = 1772.0 / photo_width; // 15 cm at 300 dots an inch
constexpr Scene print = {1772, 1181, print_scale, 0};
constexpr Scene print_turned = {1772, 1181, print_scale, 7};
constexpr Scene print_quarter = {1181, 1772, print_scale, 90};
constexpr Scene enlarged = {3000, 2000, 2, 0};
constexpr Scene enlarged_turned = {3000, 2000, 2, 7};

using Page = std::vector<uint32_t>;

void draw_here(const Scene& scene, Page& page) {
    Core& core = current_core();
    // Units of the picture go up, its rows go down.
    const rip_matrix matrix = rip_concat({1, 0, 0, -1, 0, photo_height}, scene.matrix());
    const auto image = rot_new(core, make_counted<img_memory_source>(photo(), 1, 1), matrix, {});
    rot_prepare_band(*image, {0, 0, scene.width, scene.height}, true, 75);
    for (int y = 0; y < scene.height; y++) {
        rot_span span;
        rot_next_scanline(*image, y, 0, scene.width, span);
        if (span.count)
            std::copy_n(span.pixels, span.count, &page[size_t(y * scene.width + span.x)]);
    }
}

using PixmanImage = std::unique_ptr<pixman_image_t, decltype(&pixman_image_unref)>;

PixmanImage wrap(const uint32_t* pixels, int width, int height) {
    return {pixman_image_create_bits(PIXMAN_a8b8g8r8, width, height, const_cast<uint32_t*>(pixels),
                                     width * 4),
            pixman_image_unref};
}

// `good` averages all pixels of a reduced photo, as Cairo has pixman do it.
void draw_with_pixman(const Scene& scene, Page& page, bool good) {
    const PixmanImage source = wrap(photo().row(0), photo_width, photo_height);
    const PixmanImage target = wrap(page.data(), scene.width, scene.height);
    const rip_matrix m = *rip_inverse(scene.matrix());
    const pixman_f_transform exact = {{{m.a, m.c, m.e}, {m.b, m.d, m.f}, {0, 0, 1}}};
    pixman_transform transform;
    pixman_transform_from_pixman_f_transform(&transform, &exact);
    pixman_image_set_transform(source.get(), &transform);
    pixman_image_set_filter(source.get(), PIXMAN_FILTER_BILINEAR, nullptr, 0);
    if (good && scene.scale < 1) {
        int count;
        const pixman_fixed_t width = pixman_double_to_fixed(1 / scene.scale);
        std::unique_ptr<pixman_fixed_t, decltype(&free)> filter(
            pixman_filter_create_separable_convolution(&count, width, width, PIXMAN_KERNEL_BOX,
                                                       PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX,
                                                       PIXMAN_KERNEL_BOX, 4, 4),
            free);
        pixman_image_set_filter(source.get(), PIXMAN_FILTER_SEPARABLE_CONVOLUTION, filter.get(),
                                count);
    }
    pixman_image_composite32(PIXMAN_OP_SRC, source.get(), nullptr, target.get(), 0, 0, 0, 0, 0, 0,
                             scene.width, scene.height);
}

// The mean difference of the middles of two pages, where all methods should agree.
double difference(const Scene& scene, const Page& a, const Page& b) {
    double sum = 0, count = 0;
    for (int y = scene.height / 3; y < scene.height * 2 / 3; y++) {
        for (int x = scene.width / 3; x < scene.width * 2 / 3; x++, count += 4) {
            const size_t i = size_t(y * scene.width + x);
            for (int shift = 0; shift < 32; shift += 8)
                sum += std::abs(int(a[i] >> shift & 255) - int(b[i] >> shift & 255));
        }
    }
    return sum / count;
}

void here(benchmark::State& state, const Scene& scene) {
    Page page(size_t(scene.width) * size_t(scene.height)), other = page;
    draw_here(scene, page);
    draw_with_pixman(scene, other, false);
    state.counters["difference"] = difference(scene, page, other);
    for (auto _ : state)
        draw_here(scene, page);
}

void pixman(benchmark::State& state, const Scene& scene, bool good) {
    Page page(size_t(scene.width) * size_t(scene.height));
    photo();
    for (auto _ : state)
        draw_with_pixman(scene, page, good);
}

void magick(benchmark::State& state, const Scene& scene) {
    MagickWandGenesis();
    MagickSetResourceLimit(ThreadResource, 1);
    std::unique_ptr<MagickWand, decltype(&DestroyMagickWand)> source(NewMagickWand(),
                                                                     DestroyMagickWand);
    MagickConstituteImage(source.get(), photo_width, photo_height, "RGBA", CharPixel,
                          photo().row(0));
    for (auto _ : state) {
        std::unique_ptr<MagickWand, decltype(&DestroyMagickWand)> copy(
            CloneMagickWand(source.get()), DestroyMagickWand);
        MagickResizeImage(copy.get(), size_t(scene.width), size_t(scene.height), TriangleFilter, 1);
    }
}

} // namespace

BENCHMARK_CAPTURE(here, print, print)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(pixman, print_bilinear, print, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(pixman, print_good, print, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(magick, print, print)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(here, print_turned, print_turned)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(pixman, print_turned_bilinear, print_turned, false)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(pixman, print_turned_good, print_turned, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(here, print_quarter, print_quarter)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(pixman, print_quarter, print_quarter, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(here, enlarged, enlarged)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(pixman, enlarged, enlarged, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(here, enlarged_turned, enlarged_turned)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(pixman, enlarged_turned, enlarged_turned, false)->Unit(benchmark::kMillisecond);
