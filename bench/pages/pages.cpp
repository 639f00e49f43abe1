// Whole pages through the public functions of the composition library, beside Cairo drawing the
// same pages: A4 at 300 dots per inch with smooth edges.
#include "rxapi11/rxapi11.h"

#include <benchmark/benchmark.h>
#include <cairo.h>
#include <thread>

#include <cmath>
#include <random>
#include <vector>

namespace {

constexpr double page_width = 210, page_height = 297, scale = 300 / 25.4;
constexpr int columns = int(page_width * scale), rows = int(page_height * scale);

struct Point {
    double x, y;
};

// A wavy ring along the edges of the page, of 400 curves.
std::vector<Point> border() {
    std::vector<Point> points;
    const auto at = [](double t, double wave) {
        return Point{page_width / 2 + (95 + wave) * std::cos(t),
                     page_height / 2 + (138 + wave) * std::sin(t)};
    };
    for (int i = 0; i <= 1200; i++)
        points.push_back(at(i * 2 * 3.14159265358979 / 1200, i % 3 == 0 ? 0 : i % 6 < 3 ? 4 : -4));
    return points;
}

struct Shape {
    Point corners[3];
    double colour[3];
};

const std::vector<Shape>& small_shapes() {
    static const std::vector<Shape> shapes = [] {
        std::mt19937 random(1);
        const auto between = [&](double low, double high) {
            return std::uniform_real_distribution(low, high)(random);
        };
        std::vector<Shape> made(10000);
        for (Shape& shape : made) {
            const double x = between(0, page_width), y = between(0, page_height);
            for (Point& corner : shape.corners)
                corner = {x + between(-2, 2), y + between(-2, 2)};
            for (double& channel : shape.colour)
                channel = between(0, 1);
        }
        return made;
    }();
    return shapes;
}

// Draws a page and the shapes on it, with either library.
template <typename Canvas>
void draw_album_page(Canvas& canvas) {
    const auto points = border();
    canvas.fill(1, 1, 1);
    canvas.move(points[0]);
    for (size_t i = 1; i + 2 < points.size(); i += 3)
        canvas.curve(points[i], points[i + 1], points[i + 2]);
    canvas.stroke(0.2, 0.3, 0.6, 3);
    for (int i = 0; i < 6; i++) { // the frames of six photos, turned a little
        const double x = 30 + i % 2 * 80, y = 45 + i / 2 * 75, turn = 5;
        canvas.move({x, y});
        canvas.line({x + 65, y + turn});
        canvas.line({x + 65 - turn, y + 55});
        canvas.line({x - turn, y + 50});
        canvas.paint(0.1 * i, 0.5, 0.8 - 0.1 * i);
    }
}

template <typename Canvas>
void draw_small_shapes(Canvas& canvas) {
    canvas.fill(1, 1, 1);
    for (const Shape& shape : small_shapes()) {
        canvas.move(shape.corners[0]);
        canvas.line(shape.corners[1]);
        canvas.line(shape.corners[2]);
        canvas.paint(shape.colour[0], shape.colour[1], shape.colour[2]);
    }
}

class Library {
public:
    void fill(double r, double g, double b) {
        RX_gc_color_flat(r, g, b);
        page = RX_page_fill();
    }
    void move(Point p) { RX_move(p.x, p.y); }
    void line(Point p) { RX_line(p.x, p.y); }
    void curve(Point a, Point b, Point c) { RX_curve(a.x, a.y, b.x, b.y, c.x, c.y); }
    void paint(double r, double g, double b) {
        RX_gc_color_flat(r, g, b);
        RX_end_edge(0);
        page = RX_over(RX_path(), page);
    }
    void stroke(double r, double g, double b, double width) {
        RX_gc_draw_style(RX_STROKED);
        RX_gc_stroke_width(width);
        paint(r, g, b);
        RX_gc_draw_style(RX_NONZERO_WINDING);
    }

    RX_Gob* page = nullptr;
};

class Cairo {
public:
    explicit Cairo(cairo_t* context) : context(context) {}
    void fill(double r, double g, double b) {
        cairo_set_source_rgb(context, r, g, b);
        cairo_paint(context);
    }
    void move(Point p) { cairo_move_to(context, p.x, p.y); }
    void line(Point p) { cairo_line_to(context, p.x, p.y); }
    void curve(Point a, Point b, Point c) { cairo_curve_to(context, a.x, a.y, b.x, b.y, c.x, c.y); }
    void paint(double r, double g, double b) {
        cairo_set_source_rgb(context, r, g, b);
        cairo_close_path(context);
        cairo_fill(context);
    }
    void stroke(double r, double g, double b, double width) {
        cairo_set_source_rgb(context, r, g, b);
        cairo_set_line_width(context, width);
        cairo_close_path(context);
        cairo_stroke(context);
    }

private:
    cairo_t* context;
};

// A device that takes the rows and does nothing with them.
int open_device(RX_RasterInfo* info, void*, double, double, double, double) {
    info->width = columns;
    info->height = rows;
    info->x_resolution = info->y_resolution = float(scale);
    info->matrix[0] = info->matrix[3] = float(scale);
    info->antialias_samples = 4;
    return 1;
}
int step() {
    return 1;
}
int take_row(const void* row) {
    benchmark::DoNotOptimize(row);
    return 1;
}

template <void (*draw)(Library&)>
void with_library(benchmark::State& state) {
    RX_init(0);
    RX_register_raster_output_device("bench", "screen", open_device, step, take_row, step, step);
    RX_device("bench", nullptr, 0, 0, page_width, page_height);
    RX_set_render_color_space("RGB");
    for (auto _ : state) {
        Library library;
        draw(library);
        if (!RX_render(library.page))
            state.SkipWithError(RX_error());
    }
    RX_close_device();
}

template <void (*draw)(Cairo&)>
void with_cairo(benchmark::State& state) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, columns, rows);
    for (auto _ : state) {
        cairo_t* context = cairo_create(surface);
        cairo_scale(context, scale, scale);
        Cairo cairo(context);
        draw(cairo);
        cairo_destroy(context);
    }
    cairo_surface_destroy(surface);
}

// A new thread that uses the library, to its end.
void start_of_a_thread(benchmark::State& state) {
    for (auto _ : state)
        std::thread([] { RX_init(0); }).join();
}

BENCHMARK(start_of_a_thread)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(with_library<draw_album_page>)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(with_cairo<draw_album_page>)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(with_library<draw_small_shapes>)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(with_cairo<draw_small_shapes>)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(with_library<draw_album_page>)
    ->Name("eight album pages on eight threads")
    ->Unit(benchmark::kMillisecond)
    ->Threads(8)
    ->MinTime(2) // each thread's first page takes longer
    ->UseRealTime();

} // namespace
