// Effects over whole pages of A4 at 300 dots per inch: a blur beside that of ImageMagick, and a
// mesh of shades beside that of Cairo. All of them work on one thread.
#include "rxapi11/rxapi11.h"

#include <benchmark/benchmark.h>

#include <cairo.h>
#include <cmath>
#include <vector>
#include <wand/MagickWand.h>

namespace {

constexpr double dots = 300 / 25.4; // a millimetre
constexpr int width = 2480, height = 3508;
constexpr double page_width = width / dots, page_height = height / dots;

// A device that takes the rows and does nothing with them.
int open_device(RX_RasterInfo* info, void*, double, double, double, double) {
    info->width = width;
    info->height = height;
    info->x_resolution = info->y_resolution = float(dots);
    info->matrix[0] = info->matrix[3] = float(dots);
    return 1;
}
int step() {
    return 1;
}
int take_row(const void* row) {
    benchmark::DoNotOptimize(row);
    return 1;
}

template <typename Draw>
void render(benchmark::State& state, const Draw& draw) {
    RX_init(0);
    RX_register_raster_output_device("bench", "screen", open_device, step, take_row, step, step);
    RX_device("bench", nullptr, 0, 0, page_width, page_height);
    RX_set_render_color_space("RGB");
    for (auto _ : state)
        if (!RX_render(draw()))
            state.SkipWithError(RX_error());
    RX_close_device();
}

const std::vector<unsigned char>& picture() {
    static const std::vector<unsigned char> pixels = [] {
        std::vector<unsigned char> made;
        made.reserve(size_t(width) * height * 3);
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                for (int channel = 0; channel < 3; channel++)
                    made.push_back((unsigned char)(128 + 100 * std::sin(x * 0.05 * (channel + 1)) *
                                                             std::sin(y * 0.07)));
        return made;
    }();
    return pixels;
}

RX_Gob* draw_picture() {
    static RX_MemoryImage image = {
        width, height,    float(dots), float(dots), 3,
        8,     width * 3, 0,           "RGB",       const_cast<unsigned char*>(picture().data())};
    return RX_load_image(&image);
}

int gaussian(double x, double y, void* user, double* weight) {
    const double deviation = *static_cast<double*>(user) / 3;
    *weight = std::exp(-(x * x + y * y) / (2 * deviation * deviation));
    return 1;
}

// The argument is the radius in tenths of a millimetre, 0 for the picture alone.
void blur(benchmark::State& state) {
    double radius = double(state.range(0)) / 10;
    render(state, [&] {
        RX_Gob* gob = draw_picture();
        return radius > 0 ? RX_convolve_func(gob, gaussian, &radius, 0, radius, 1, 15, 1) : gob;
    });
}
BENCHMARK(blur)->Arg(0)->Arg(10)->Arg(30)->Unit(benchmark::kMillisecond)->UseRealTime();

void sharpen(benchmark::State& state) {
    const double radius = double(state.range(0)) / 100;
    render(state, [&] { return RX_unsharp_mask(draw_picture(), 0, radius, 1, 0, 0, 15, 1); });
}
BENCHMARK(sharpen)->Arg(10)->Arg(20)->Arg(85)->Unit(benchmark::kMillisecond)->UseRealTime();

void blur_with_magick(benchmark::State& state) {
    const double radius = double(state.range(0)) / 10 * dots;
    MagickWandGenesis();
    MagickSetResourceLimit(ThreadResource, 1);
    MagickWand* original = NewMagickWand();
    MagickConstituteImage(original, width, height, "RGB", CharPixel, picture().data());
    for (auto _ : state) {
        MagickWand* copy = CloneMagickWand(original);
        MagickBlurImage(copy, std::ceil(radius), radius / 3);
        DestroyMagickWand(copy);
    }
    DestroyMagickWand(original);
    MagickWandTerminus();
}
BENCHMARK(blur_with_magick)->Arg(10)->Arg(30)->Unit(benchmark::kMillisecond)->UseRealTime();

// A hundred leaning cells that cover the page, each shaded from its left side to its right one.
// Either library makes two triangles or more of each.
template <typename Cell>
void for_each_cell(const Cell& cell) {
    const auto lean = [](int row) { return row % 2 * 5.0; };
    for (int row = 0; row < 10; row++)
        for (int column = 0; column < 10; column++) {
            const double x = column * page_width / 9.5 - 5, right = x + page_width / 9.5;
            const double y = row * page_height / 10, bottom = y + page_height / 10;
            cell(x + lean(row), right + lean(row), y, x + lean(row + 1), right + lean(row + 1),
                 bottom);
        }
}

void mesh(benchmark::State& state) {
    render(state, [] {
        RX_gc_color_edge_blend(1, 0.5, 0, 0, 0.5, 1);
        for_each_cell(
            [](double x, double right, double y, double low_x, double low_right, double bottom) {
                RX_move(x, y);
                RX_line(low_x, bottom);
                RX_end_edge(1);
                RX_move(right, y);
                RX_line(low_right, bottom);
                RX_end_edge(1);
            });
        return RX_path();
    });
}
BENCHMARK(mesh)->Unit(benchmark::kMillisecond)->UseRealTime();

void mesh_with_cairo(benchmark::State& state) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
    for (auto _ : state) {
        cairo_t* context = cairo_create(surface);
        cairo_scale(context, dots, dots);
        cairo_pattern_t* pattern = cairo_pattern_create_mesh();
        for_each_cell(
            [&](double x, double right, double y, double low_x, double low_right, double bottom) {
                cairo_mesh_pattern_begin_patch(pattern);
                cairo_mesh_pattern_move_to(pattern, x, y);
                cairo_mesh_pattern_line_to(pattern, right, y);
                cairo_mesh_pattern_line_to(pattern, low_right, bottom);
                cairo_mesh_pattern_line_to(pattern, low_x, bottom);
                for (unsigned corner : {0u, 3u})
                    cairo_mesh_pattern_set_corner_color_rgb(pattern, corner, 1, 0.5, 0);
                for (unsigned corner : {1u, 2u})
                    cairo_mesh_pattern_set_corner_color_rgb(pattern, corner, 0, 0.5, 1);
                cairo_mesh_pattern_end_patch(pattern);
            });
        cairo_set_source(context, pattern);
        cairo_paint(context);
        cairo_pattern_destroy(pattern);
        cairo_destroy(context);
    }
    cairo_surface_destroy(surface);
}
BENCHMARK(mesh_with_cairo)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
