// A large window with an album page in it: 60 turned photos with shadows, 20 texts. Cairo draws the
// same page beside it; it has to scale and turn the photos each time.

#include <benchmark/benchmark.h>
#include <cairo.h>

#include <cmath>
#include <random>

#include "albumist/screen/vwd_int.h"

namespace {

constexpr int width = 2560;
constexpr int height = 1440;
constexpr int photo_width = 800;
constexpr int photo_height = 600;
constexpr int photo_count = 60;
constexpr int text_count = 20;
constexpr double shown_size = 0.4; // Of a photo's own size.
constexpr int shadow_distance = 8;

struct Place {
    double x;
    double y;
    double angle;
};

// What both draw.
struct Page {
    Page() {
        std::mt19937 random(7);
        for (uint32_t y = 0; y < photo_height; ++y)
            for (uint32_t x = 0; x < photo_width; ++x)
                photo.push_back(0xFF000000 | (x * 255 / photo_width) << 16 |
                                (y * 255 / photo_height) << 8 | (random() & 63));
        for (int i = 0; i < photo_count; ++i)
            places.push_back({20.0 + i % 10 * 245, 20.0 + static_cast<double>(i / 10) * 225,
                              static_cast<double>(random() % 100) / 500 - 0.1});
    }
    std::vector<uint32_t> photo;
    std::vector<Place> places;
};

const Page& ThePage() {
    static const Page page;
    return page;
}

// ---- The screen renderer

std::vector<uint32_t> frame(width* height);

void Copy(const vwd_surface* surface, int count, const vwd_rect* rects, int, int, void*) {
    for (const vwd_rect& rect : std::span(rects, static_cast<size_t>(count)))
        for (int y = rect.y0; y < rect.y1; ++y)
            vwd_get_surface_pixels(surface, rect.x0, y, rect.x1 - rect.x0,
                                   frame.data() + y * width + rect.x0);
}
void Fill(uint32_t colour, int count, const vwd_rect* rects, int, int, void*) {
    for (const vwd_rect& rect : std::span(rects, static_cast<size_t>(count)))
        for (int y = rect.y0; y < rect.y1; ++y)
            std::fill_n(frame.data() + y * width + rect.x0, rect.x1 - rect.x0, colour);
}

vwd_matrix MatrixOf(const Place& place, double scale) {
    const double sine = std::sin(place.angle) * scale;
    const double cosine = std::cos(place.angle) * scale;
    return {cosine, sine, -sine, cosine, place.x, place.y};
}

struct Scene {
    Scene() {
        const vwd_rect output = {0, 0, width, height};
        context = vwd_create_callback_context(1, &output, Copy, Fill, Copy, nullptr, nullptr);
        std::vector<vwd_node*> nodes;
        for (int i = 0; i < text_count; ++i)
            nodes.push_back(MakeText(i));
        for (const Place& place : ThePage().places) {
            photos.push_back(MakePhoto(place));
            nodes.push_back(photos.back());
        }
        nodes.push_back(vwd_create_fill_node(context));
        root = vwd_create_group_va(context, VWD_GROUP_OVER, true, nodes);
        Render();
    }
    ~Scene() {
        vwd_destroy_node(context, root);
        vwd_destroy_context(context);
    }

    void Render() { vwd_render(context, root, true, nullptr); }

    vwd_node* MakePhoto(const Place& place) {
        const vwd_matrix identity;
        vwd_node* photo = vwd_create_image_node_from_pixels(
            context, const_cast<uint32_t*>(ThePage().photo.data()), photo_width, photo_height,
            photo_width * 4, &identity, VWD_IMAGE_PYRAMID | VWD_IMAGE_OPAQUE);
        vwd_set_image_filter(context, photo, 0x20);
        const vwd_matrix matrix = MatrixOf(place, shown_size);
        vwd_set_transform_levels(context, photo, 1);
        vwd_set_transform(context, photo, 0, &matrix);

        const vwd_path_point corners[] = {vwd_corner(0, 0), vwd_corner(photo_width, 0),
                                          vwd_corner(photo_width, photo_height),
                                          vwd_corner(0, photo_height)};
        const vwd_contour contour = vwd_closed_contour(corners);
        vwd_node* shadow = vwd_create_path_node(context, 1, &contour);
        vwd_set_antialias(context, shadow, VWD_RENDER_ANTIALIAS);
        vwd_set_colour(context, shadow, 0, 0, 0);
        vwd_set_alpha(context, shadow, 100);
        vwd_matrix below = matrix;
        below.tx += shadow_distance;
        below.ty += shadow_distance;
        vwd_set_transform_levels(context, shadow, 1);
        vwd_set_transform(context, shadow, 0, &below);

        vwd_node* group = vwd_create_group(context, VWD_GROUP_OVER, true, photo, shadow);
        vwd_set_transform_levels(context, group, 1);
        return group;
    }

    vwd_node* MakeText(int i) {
        vwd_font font;
        font.face = "Arial";
        font.matrix = {40, 0, 0, -40};
        std::vector<vwd_char> characters;
        for (int c = 0; c < 20; ++c)
            characters.push_back({'a' + c, {c * 24.0, 0}, {}, &font});
        vwd_node* text = vwd_create_text_node(context, 20, characters.data());
        vwd_set_antialias(context, text, VWD_RENDER_ANTIALIAS);
        const vwd_matrix matrix = {1, 0, 0, 1, 100.0 + i % 4 * 600, 150.0 + i / 4 * 270.0};
        vwd_set_transform_levels(context, text, 1);
        vwd_set_transform(context, text, 0, &matrix);
        return text;
    }

    vwd_context* context;
    vwd_node* root;
    std::vector<vwd_node*> photos;
};

void RepaintWindow(benchmark::State& state) {
    Scene scene;
    const vwd_rect output = {0, 0, width, height};
    for (auto _ : state) {
        vwd_resize(scene.context, 1, &output);
        scene.Render();
    }
}
BENCHMARK(RepaintWindow)->Unit(benchmark::kMillisecond);

// Nothing is left from before: everything is scaled, turned, rastered and put together.
void DrawFromNothing(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) {
        vwd_invalidate_node(scene.context, scene.root);
        scene.Render();
    }
}
BENCHMARK(DrawFromNothing)->Unit(benchmark::kMillisecond);

// One turned photo through each filter. Photos of an album come without a pyramid.
void ScalePhoto(benchmark::State& state, double scale, int image_flags, int smooth, int hint,
                int filter) {
    const vwd_rect output = {0, 0, width, height};
    vwd_context* context =
        vwd_create_callback_context(1, &output, Copy, Fill, Copy, nullptr, nullptr);
    const vwd_matrix matrix = MatrixOf({200, 50, 0.1}, scale);
    vwd_node* photo = vwd_create_image_node_from_pixels(
        context, const_cast<uint32_t*>(ThePage().photo.data()), photo_width, photo_height,
        photo_width * 4, &matrix, image_flags);
    vwd_set_image_smoothing(context, photo, smooth);
    vwd_set_image_hint(context, photo, hint);
    vwd_set_image_filter(context, photo, filter);
    for (auto _ : state) {
        vwd_invalidate_node(context, photo);
        vwd_render(context, photo, false, nullptr);
    }
    state.SetItemsProcessed(static_cast<int64_t>(static_cast<double>(state.iterations()) * scale *
                                                 scale * photo_width * photo_height));
    vwd_destroy_node(context, photo);
    vwd_destroy_context(context);
}
BENCHMARK_CAPTURE(ScalePhoto, smaller, 0.9, 0, 0, VWD_RENDER_HINT, 0);
BENCHMARK_CAPTURE(ScalePhoto, smaller_by_nearest, 0.9, 0, 0, 0, 0);
BENCHMARK_CAPTURE(ScalePhoto, smaller_between_levels, 0.7, VWD_IMAGE_PYRAMID, 0, 0, 0x30);
BENCHMARK_CAPTURE(ScalePhoto, larger, 1.6, 0, VWD_RENDER_SMOOTH, 0, 0);

void DragPhoto(benchmark::State& state) {
    Scene scene;
    int x = 0;
    for (auto _ : state) {
        x = (x + 7) % 1000;
        const vwd_matrix matrix = {1, 0, 0, 1, static_cast<double>(x), x / 2.0};
        vwd_set_transform(scene.context, scene.photos[22], 0, &matrix);
        scene.Render();
    }
}
BENCHMARK(DragPhoto)->Unit(benchmark::kMillisecond);

// ---- Cairo

void DrawPhoto(cairo_t* cairo, cairo_surface_t* photo, const Place& place) {
    const auto set_matrix = [&](double distance) {
        const vwd_matrix m = MatrixOf(place, shown_size);
        const cairo_matrix_t matrix = {m.a, m.b, m.c, m.d, m.tx + distance, m.ty + distance};
        cairo_set_matrix(cairo, &matrix);
    };
    set_matrix(shadow_distance);
    cairo_set_source_rgba(cairo, 0, 0, 0, 100 / 255.0);
    cairo_rectangle(cairo, 0, 0, photo_width, photo_height);
    cairo_fill(cairo);
    set_matrix(0);
    cairo_set_source_surface(cairo, photo, 0, 0);
    cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_BILINEAR);
    cairo_paint(cairo);
}

void RepaintWithCairo(benchmark::State& state) {
    const Page& page = ThePage();
    cairo_surface_t* photo = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(const_cast<uint32_t*>(page.photo.data())),
        CAIRO_FORMAT_RGB24, photo_width, photo_height, photo_width * 4);
    cairo_surface_t* window = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    cairo_t* cairo = cairo_create(window);
    cairo_select_font_face(cairo, "Arial", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(cairo, 40);
    for (auto _ : state) {
        cairo_identity_matrix(cairo);
        cairo_set_source_rgb(cairo, 1, 1, 1);
        cairo_paint(cairo);
        for (size_t i = page.places.size(); i-- > 0;)
            DrawPhoto(cairo, photo, page.places[i]);
        cairo_identity_matrix(cairo);
        cairo_set_source_rgb(cairo, 0, 0, 0);
        for (int i = 0; i < text_count; ++i) {
            cairo_move_to(cairo, 100.0 + i % 4 * 600, 150.0 + i / 4 * 270.0);
            cairo_show_text(cairo, "abcdefghijklmnopqrst");
        }
        cairo_surface_flush(window);
    }
    cairo_destroy(cairo);
    cairo_surface_destroy(window);
    cairo_surface_destroy(photo);
}
BENCHMARK(RepaintWithCairo)->Unit(benchmark::kMillisecond);

// ---- Thousands of leaves

// Small triangles all over the window.
struct Crowd {
    explicit Crowd(int64_t count) {
        const vwd_rect output = {0, 0, width, height};
        context = vwd_create_callback_context(1, &output, Copy, Fill, Copy, nullptr, nullptr);
        std::mt19937 random(1);
        for (int64_t i = 0; i < count; ++i)
            leaves.push_back(MakeLeaf(random));
        std::vector<vwd_node*> nodes = leaves;
        nodes.push_back(vwd_create_fill_node(context));
        root = vwd_create_group_va(context, VWD_GROUP_OVER, true, nodes);
        vwd_render(context, root, true, nullptr);
    }
    ~Crowd() {
        vwd_destroy_node(context, root);
        vwd_destroy_context(context);
    }

    vwd_node* MakeLeaf(std::mt19937& random) {
        const vwd_path_point corners[] = {vwd_corner(0, 0), vwd_corner(30, 0), vwd_corner(15, 20)};
        const vwd_contour contour = vwd_closed_contour(corners);
        vwd_node* leaf = vwd_create_path_node(context, 1, &contour);
        vwd_set_antialias(context, leaf, VWD_RENDER_ANTIALIAS);
        vwd_set_colour(context, leaf, static_cast<int>(random() % 256), 100, 50);
        vwd_set_alpha(context, leaf, 200);
        const vwd_matrix matrix = {
            1, 0, 0, 1, static_cast<double>(random() % 2500), static_cast<double>(random() % 1400)};
        vwd_set_transform_levels(context, leaf, 1);
        vwd_set_transform(context, leaf, 0, &matrix);
        return leaf;
    }

    vwd_context* context;
    vwd_node* root;
    std::vector<vwd_node*> leaves;
};

void MoveOneOfThousands(benchmark::State& state) {
    Crowd crowd(state.range(0));
    const vwd_matrix step = {1, 0, 0, 1, 3, 0};
    size_t next = 0;
    for (auto _ : state) {
        vwd_append_transform(crowd.context, crowd.leaves[next], 0, &step);
        next = (next + 17) % crowd.leaves.size();
        vwd_render(crowd.context, crowd.root, true, nullptr);
    }
}
BENCHMARK(MoveOneOfThousands)->Arg(1000)->Arg(5000)->Unit(benchmark::kMillisecond);

void DrawThousandsFromNothing(benchmark::State& state) {
    Crowd crowd(state.range(0));
    for (auto _ : state) {
        vwd_invalidate_node(crowd.context, crowd.root);
        vwd_render(crowd.context, crowd.root, true, nullptr);
    }
}
BENCHMARK(DrawThousandsFromNothing)->Arg(1000)->Arg(5000)->Unit(benchmark::kMillisecond);

} // namespace
