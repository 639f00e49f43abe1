// How long it takes to turn paths into 8-bit coverage pictures, beside Cairo's image surface.
#include "bench/paths/scenes.h"
#include "rxapi11/ssc/scanner.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cairo.h>
#include <cstring>
#include <memory>

namespace {

constexpr float flatness = 0.1f; // Cairo's own

using Picture = std::vector<uint8_t>;

// Paints over what is there, as Cairo does.
void paint(uint8_t* row, const ssc_run& run) {
    const int coverage = int(run.coverage * 255 + 0.5f);
    if (coverage == 255) {
        std::memset(row + run.x, 255, size_t(run.count));
        return;
    }
    for (int x = run.x; x < run.x + run.count; x++) {
        const int rest = (255 - row[x]) * coverage + 128;
        row[x] = uint8_t(row[x] + ((rest + (rest >> 8)) >> 8));
    }
}

// As pages are drawn: an upright rectangle needs no outline.
void draw_here(Core& core, const Scene& scene, Picture& picture) {
    constexpr int samples = 4;
    const auto extent = float(ssc_stroke_extent(scene.stroke.get()));
    for (const auto& path : scene.paths) {
        const rip_box box = rip_path_bbox(*path);
        const int first_row = std::max(int(box.y0 - extent) - 1, 0);
        const int end_row = std::min(int(box.y1 + extent) + 1, scene.height);
        const auto paint_row = [&](int y, std::span<const ssc_run> runs) {
            uint8_t* const row = &picture[size_t(y) * size_t(scene.width)];
            for (const ssc_run& run : runs)
                paint(row, run);
        };
        if (const auto upright = rip_path_as_rect(*path); upright && !scene.stroke) {
            const auto scanner = ssc_box_scanner_new(core, *upright, samples, first_row);
            for (int y = first_row; y < end_row; y++)
                paint_row(y, ssc_scanner_next_in_range(*scanner));
            continue;
        }

        const ssc_edge_table edges = ssc_cull_edges(*path, extent);
        ssc_path_shape shape;
        shape.edges = &edges;
        if (scene.stroke) {
            shape.draw_style = rip_draw_style::stroked;
            shape.stroke = scene.stroke.get();
        }
        shape.flatness = flatness;
        shape.start_row = first_row;
        const int first_column = std::max(int(box.x0 - extent) - 1, 0);
        const int end_column = std::min(int(box.x1 + extent) + 1, scene.width);
        const auto scanner =
            ssc_aa_path_scanner_new(core, shape, {first_column, end_column, end_row});
        for (int y = first_row; y < end_row; y++)
            if (ssc_path_scanner_next(*scanner) > 0)
                paint_row(y, ssc_row_runs(*scanner, 0));
    }
}

struct CairoRelease {
    void operator()(cairo_path_t* path) const { cairo_path_destroy(path); }
    void operator()(cairo_t* context) const { cairo_destroy(context); }
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
};
using CairoPath = std::unique_ptr<cairo_path_t, CairoRelease>;

class CairoScene {
public:
    explicit CairoScene(const Scene& scene)
        : surface(cairo_image_surface_create(CAIRO_FORMAT_A8, scene.width, scene.height)),
          context(cairo_create(surface.get())), stroked(bool(scene.stroke)) {
        if (stroked)
            cairo_set_line_width(context.get(), scene.stroke->width);
        for (const auto& path : scene.paths) {
            for (const auto& edge : path->edges)
                add(*edge);
            paths.emplace_back(cairo_copy_path(context.get()));
            cairo_new_path(context.get());
        }
    }

    void draw() {
        for (const CairoPath& path : paths) {
            cairo_append_path(context.get(), path.get());
            if (stroked)
                cairo_stroke(context.get());
            else
                cairo_fill(context.get());
        }
    }

    Picture picture(const Scene& scene) {
        cairo_surface_flush(surface.get());
        Picture result;
        const uint8_t* data = cairo_image_surface_get_data(surface.get());
        const int stride = cairo_image_surface_get_stride(surface.get());
        for (int y = 0; y < scene.height; y++)
            result.insert(result.end(), data + y * stride, data + y * stride + scene.width);
        return result;
    }

private:
    void add(const rip_edge& edge) {
        const auto p = edge.points();
        size_t i = 0;
        cairo_move_to(context.get(), p[0].x, p[0].y);
        const size_t segments = edge.segments().size() - (edge.open && edge.added_line);
        for (const rip_segment segment : edge.segments().first(segments)) {
            if (segment == rip_segment::line)
                cairo_line_to(context.get(), p[i + 1].x, p[i + 1].y);
            else
                cairo_curve_to(context.get(), p[i + 1].x, p[i + 1].y, p[i + 2].x, p[i + 2].y,
                               p[i + 3].x, p[i + 3].y);
            i += segment == rip_segment::line ? 1 : 3;
        }
    }

    std::unique_ptr<cairo_surface_t, CairoRelease> surface;
    std::unique_ptr<cairo_t, CairoRelease> context;
    std::vector<CairoPath> paths;
    bool stroked;
};

// The mean difference of two pictures, in 256ths of full coverage.
double difference(const Picture& a, const Picture& b) {
    double sum = 0;
    for (size_t i = 0; i < a.size(); i++)
        sum += std::abs(a[i] - b[i]);
    return sum / double(a.size());
}

void here(benchmark::State& state, Scene (*make)()) {
    const Scene scene = make();
    Core core;
    Picture picture(size_t(scene.width) * size_t(scene.height));
    draw_here(core, scene, picture);
    CairoScene other(scene);
    other.draw();
    state.counters["difference"] = difference(picture, other.picture(scene));
    for (auto _ : state)
        draw_here(core, scene, picture);
}

void cairo(benchmark::State& state, Scene (*make)()) {
    const Scene scene = make();
    CairoScene other(scene);
    for (auto _ : state)
        other.draw();
}

} // namespace

BENCHMARK_CAPTURE(here, blob, blob)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(cairo, blob, blob)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(here, small_shapes, small_shapes)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(cairo, small_shapes, small_shapes)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(here, glyphs, glyphs)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(cairo, glyphs, glyphs)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(here, hairlines, hairlines)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(cairo, hairlines, hairlines)->Unit(benchmark::kMicrosecond);
