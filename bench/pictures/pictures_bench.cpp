// An album page with six photos of 24 megapixels, from their files to finished pixels, beside the
// same page with the system's JPEG library and Cairo. Each run has a process of its own, so that
// nothing is left from the last one and its memory can be told.
#include "bench/pictures/camera_photo.h"
#include "rxapi11/rxapi11.h"

#include <benchmark/benchmark.h>

#include <cairo.h>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <jpeglib.h>
#include <numbers>
#include <string>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace {

constexpr int photo_width = 6000, photo_height = 4000;
constexpr double dots = 300 / 25.4; // a millimetre
constexpr double page_width = 210, page_height = 297;
const int width = int(page_width * dots), height = int(page_height * dots);

const std::string& photo() {
    static const struct Photo {
        std::string name = std::filesystem::temp_directory_path() / "pictures_bench.jpg";
        Photo() { write_photo(name, photo_width, photo_height); }
        ~Photo() { std::filesystem::remove(name); }
    } file;
    return file.name;
}

struct Place {
    double x, y, angle; // of the middle, in millimetres from the bottom left
};
constexpr double shown_width = 90, shown_height = 60;
std::vector<Place> places(double angle) {
    std::vector<Place> all;
    for (int i = 0; i < 6; i++)
        all.push_back({55.0 + i % 2 * 100, 60.0 + i / 2 * 88, (i % 2 ? angle : -angle)});
    return all;
}

int save_nothing(RX_RasterInfo* info, void*, double, double, double, double) {
    info->width = width;
    info->height = height;
    info->x_resolution = info->y_resolution = float(dots);
    const float matrix[] = {float(dots), 0, 0, -float(dots), 0, float(height)};
    std::copy_n(matrix, 6, info->matrix);
    return 1;
}
std::vector<uint32_t>* page_pixels = nullptr;
int next_row = 0;
int keep_row(const void* row) {
    std::copy_n(static_cast<const uint32_t*>(row), width,
                &(*page_pixels)[size_t(next_row++) * size_t(width)]);
    return 1;
}
int nothing() {
    return 1;
}

bool draw_here(double angle) {
    std::vector<uint32_t> pixels(size_t(width) * size_t(height));
    page_pixels = &pixels;
    RX_init(0);
    RX_register_raster_output_device("page", "screen", save_nothing, nothing, keep_row, nothing,
                                     nothing);
    RX_device("page", nullptr, 0, 0, page_width, page_height);
    RX_set_render_color_space("device");
    RX_gc_color_flat(1, 1, 1);
    RX_Gob* page = RX_page_fill();
    for (const Place& place : places(angle)) {
        RX_ImageInfo info;
        RX_image_file_info(photo().c_str(), &info);
        RX_save_matrix();
        RX_translate(place.x, place.y);
        RX_rotate(place.angle);
        RX_translate(-shown_width / 2, -shown_height / 2);
        RX_scale(shown_width / info.width_mm, shown_height / info.height_mm);
        page = RX_over(RX_draw(RX_image(photo().c_str())), page);
        RX_restore_matrix();
    }
    const bool complete = RX_render(page) && RX_close_device();
    RX_exit();
    return complete;
}

cairo_surface_t* decode_whole(const std::string& name) {
    FILE* file = std::fopen(name.c_str(), "rb");
    jpeg_decompress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&jpeg);
    jpeg_stdio_src(&jpeg, file);
    jpeg_read_header(&jpeg, TRUE);
    jpeg.out_color_space = JCS_EXT_BGRX;
    jpeg_start_decompress(&jpeg);
    cairo_surface_t* surface =
        cairo_image_surface_create(CAIRO_FORMAT_RGB24, photo_width, photo_height);
    while (jpeg.output_scanline < jpeg.output_height) {
        JSAMPROW rows[] = {cairo_image_surface_get_data(surface) +
                           ptrdiff_t(jpeg.output_scanline) *
                               cairo_image_surface_get_stride(surface)};
        jpeg_read_scanlines(&jpeg, rows, 1);
    }
    jpeg_finish_decompress(&jpeg);
    jpeg_destroy_decompress(&jpeg);
    std::fclose(file);
    cairo_surface_mark_dirty(surface);
    return surface;
}

bool draw_with_cairo(double angle) {
    cairo_surface_t* page = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    cairo_t* cairo = cairo_create(page);
    cairo_set_source_rgb(cairo, 1, 1, 1);
    cairo_paint(cairo);
    for (const Place& place : places(angle)) {
        cairo_surface_t* picture = decode_whole(photo());
        cairo_save(cairo);
        cairo_translate(cairo, place.x * dots, (page_height - place.y) * dots);
        cairo_rotate(cairo, -place.angle);
        cairo_scale(cairo, shown_width * dots / photo_width, shown_height * dots / photo_height);
        cairo_set_source_surface(cairo, picture, -photo_width / 2, -photo_height / 2);
        cairo_paint(cairo);
        cairo_restore(cairo);
        cairo_surface_destroy(picture);
    }
    cairo_destroy(cairo);
    cairo_surface_destroy(page);
    return true;
}

void run(benchmark::State& state, bool (*draw)(double angle), double angle) {
    photo();
    long memory = 0;
    for (auto _ : state) {
        const pid_t child = fork();
        if (child == 0)
            _exit(draw(angle) ? 0 : 1);
        int result = 1;
        rusage usage{};
        wait4(child, &result, 0, &usage);
        const auto seconds = [](const timeval& time) {
            return double(time.tv_sec) + double(time.tv_usec) * 1e-6;
        };
        state.SetIterationTime(seconds(usage.ru_utime) + seconds(usage.ru_stime));
        memory = std::max(memory, usage.ru_maxrss);
        if (result)
            state.SkipWithError("the page was not drawn");
    }
    state.counters["MB"] = double(memory) / 1024;
}

constexpr double turned = 4 * std::numbers::pi / 180;
BENCHMARK_CAPTURE(run, upright_here, draw_here, 0)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(run, upright_cairo, draw_with_cairo, 0)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(run, turned_here, draw_here, turned)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(run, turned_cairo, draw_with_cairo, turned)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
