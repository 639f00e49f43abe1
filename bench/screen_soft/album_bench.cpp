// An album of 125 pages with 500 photos in a window, built and scrolled as the album's views do it:
// every page and photo is a cached group of its own, and a scroll moves each of them. Cairo draws
// the same things of the pages that are in view beside it, from photos that have their size
// already. Both have drawn a frame before the clock starts, since the first one loads the fonts.

#include <benchmark/benchmark.h>
#include <cairo.h>

#include <cstring>

#include "albumist/screen/vwd.h"
#include "platform/windows/memory_host.h"
#include "platform/windows/windows.h"

namespace {

constexpr int page_count = 125;
constexpr int photos_on_page = 4;
constexpr int scroll_step = 40;

// Two columns of upright pages.
struct Plan {
    explicit Plan(const benchmark::State& state)
        : width(static_cast<int>(state.range(0))), height(width * 9 / 16), cell(width / 2),
          row(cell * 297 / 210), photo_width(cell * 2 / 5), photo_height(row * 2 / 5),
          photo(static_cast<size_t>(photo_width * photo_height), 0xFF336699) {}

    vwd_rect Page(int page) const {
        constexpr int gap = 20;
        const int x = page % 2 * cell, y = page / 2 * row;
        return {x + gap, y + gap, x + cell - gap, y + row - gap};
    }
    vwd_point Photo(int page, int index) const {
        const vwd_rect sheet = Page(page);
        return {static_cast<double>(sheet.x0 + 30 + index % 2 * (photo_width + 30)),
                static_cast<double>(sheet.y0 + 30 + index / 2 * (photo_height + 30))};
    }
    int NextPosition(int position) const {
        return (position + scroll_step) % (page_count / 2 * row - height);
    }

    int width, height, cell, row, photo_width, photo_height;
    std::vector<uint32_t> photo;
};

class Album {
public:
    explicit Album(Plan& plan, int backend = VWD_BACKEND_SOFTWARE) : plan_(plan) {
        using namespace platform;
        MemoryHost::Install({plan.width, plan.height});
        RegisterClass({.name = "Album"});
        window_ = CreateWindow({.class_name = "Album",
                                .style = WS_POPUP | WS_VISIBLE,
                                .width = plan.width,
                                .height = plan.height});
        const vwd_rect all = {0, 0, plan.width, plan.height};
        context_ = vwd_create_context(window_, 1, &all, 0, backend, nullptr, nullptr);
        for (int page = 0; page < page_count; ++page) {
            pages_.push_back(MakePage(page));
            for (int i = 0; i < photos_on_page; ++i)
                photos_.push_back(MakePhoto(page, i));
        }
        vwd_node* ground = vwd_create_fill_node(context_);
        vwd_set_colour(context_, ground, 0xE3, 0xEA, 0xF2);
        root_ =
            vwd_create_group(context_, VWD_GROUP_OVER, true,
                             vwd_create_group_va(context_, VWD_GROUP_OVER, true, photos_),
                             vwd_create_group_va(context_, VWD_GROUP_OVER, true, pages_), ground);
    }
    ~Album() {
        vwd_destroy_node(context_, root_);
        vwd_destroy_context(context_);
        platform::DestroyWindow(window_);
    }

    void Render() { vwd_render(context_, root_, true, nullptr); }
    void Forget() { vwd_invalidate_node(context_, root_); }
    void Scroll(int by) {
        const vwd_matrix move = {1, 0, 0, 1, 0, static_cast<double>(-by)};
        for (const auto* items : {&pages_, &photos_})
            for (vwd_node* item : *items)
                vwd_append_transform(context_, item, 1, &move);
    }
    void Drag(double x, double y) {
        const vwd_matrix move = {1, 0, 0, 1, x, y};
        vwd_set_transform(context_, photos_[0], 0, &move);
    }
    double Megabytes() const {
        vwd_memory_usage own, all;
        vwd_get_node_memory_usage(context_, root_, &own, &all);
        return static_cast<double>(all.total) / (1 << 20);
    }

private:
    vwd_node* Movable(vwd_node* leaf) {
        vwd_set_transform_levels(context_, leaf, 2);
        return leaf;
    }
    vwd_node* Quad(const vwd_rect& r, int grey) {
        const vwd_path_point corners[] = {vwd_corner(r.x0, r.y0), vwd_corner(r.x1, r.y0),
                                          vwd_corner(r.x1, r.y1), vwd_corner(r.x0, r.y1)};
        const vwd_contour contour = vwd_closed_contour(corners);
        vwd_node* quad = vwd_create_path_node(context_, 1, &contour);
        vwd_set_colour(context_, quad, grey, grey, grey);
        return Movable(quad);
    }
    vwd_node* Cached(vwd_node* picture, vwd_node* mask) {
        vwd_node* top =
            vwd_create_group(context_, VWD_GROUP_OVER, true,
                             vwd_create_group(context_, VWD_GROUP_IN, true, picture, mask));
        vwd_cache_group(context_, top);
        return top;
    }

    vwd_node* MakePage(int page) {
        const vwd_rect r = plan_.Page(page);
        vwd_node* outline = Quad(r, 0);
        vwd_set_stroke(context_, outline, 1, VWD_JOIN_MITER, VWD_CAP_BUTT, 10, 0, 0, nullptr, 2);
        vwd_node* shadow = Quad({r.x0 + 4, r.y1, r.x1 + 4, r.y1 + 4}, 0);
        vwd_set_alpha_gradient(context_, shadow, 64, 0, r.y1, 0, 0, r.y1 + 4);
        vwd_font font;
        font.face = "Arial";
        font.matrix = {10, 0, 0, -10};
        std::vector<vwd_char> letters;
        for (const char c : "Page " + std::to_string(page))
            letters.push_back(
                {c, {r.x1 - 60.0 + 6.0 * double(letters.size()), r.y1 + 14.0}, {}, &font});
        vwd_node* name =
            Movable(vwd_create_text_node(context_, int(letters.size()), letters.data()));
        vwd_set_antialias(context_, name, VWD_RENDER_ANTIALIAS);
        return Cached(
            vwd_create_group(context_, VWD_GROUP_OVER, true, name, outline, shadow, Quad(r, 255)),
            Movable(vwd_create_fill_node(context_)));
    }

    vwd_node* MakePhoto(int page, int index) {
        const vwd_point at = plan_.Photo(page, index);
        const vwd_matrix place = {1, 0, 0, 1, at.x, at.y};
        return Cached(Movable(vwd_create_image_node_from_pixels(
                          context_, plan_.photo.data(), plan_.photo_width, plan_.photo_height,
                          plan_.photo_width * 4, &place, 0)),
                      Quad(plan_.Page(page), 0));
    }

    Plan& plan_;
    platform::WindowHandle window_;
    vwd_context* context_;
    vwd_node* root_;
    std::vector<vwd_node*> pages_, photos_;
};

void AlbumFirstFrame(benchmark::State& state) {
    Plan plan(state);
    Album album(plan);
    album.Render();
    for (auto _ : state) {
        album.Forget();
        album.Render();
    }
}

template <int backend>
void ScrollStep(benchmark::State& state) {
    Plan plan(state);
    Album album(plan, backend);
    album.Render();
    int position = 0;
    double most = 0;
    for (auto _ : state) {
        const int next = plan.NextPosition(position);
        album.Scroll(next - std::exchange(position, next));
        album.Render();
        state.PauseTiming();
        most = std::max(most, album.Megabytes());
        state.ResumeTiming();
    }
    state.counters["peak MB"] = most;
}

void AlbumDragStep(benchmark::State& state) {
    Plan plan(state);
    Album album(plan);
    album.Render();
    int x = 0;
    for (auto _ : state) {
        x = (x + 7) % 1000;
        album.Drag(x, x / 2);
        album.Render();
    }
}

void DrawPageWithCairo(cairo_t* cairo, const Plan& plan, int page, cairo_surface_t* photo) {
    const vwd_rect r = plan.Page(page);
    cairo_pattern_t* shadow = cairo_pattern_create_linear(0, r.y1, 0, r.y1 + 4);
    cairo_pattern_add_color_stop_rgba(shadow, 0, 0, 0, 0, 0.25);
    cairo_pattern_add_color_stop_rgba(shadow, 1, 0, 0, 0, 0);
    cairo_set_source(cairo, shadow);
    cairo_pattern_destroy(shadow);
    cairo_rectangle(cairo, r.x0 + 4, r.y1, r.x1 - r.x0, 4);
    cairo_fill(cairo);

    cairo_rectangle(cairo, r.x0, r.y0, r.x1 - r.x0, r.y1 - r.y0);
    cairo_set_source_rgb(cairo, 1, 1, 1);
    cairo_fill_preserve(cairo);
    cairo_set_source_rgb(cairo, 0, 0, 0);
    cairo_stroke(cairo);
    cairo_move_to(cairo, r.x1 - 60, r.y1 + 14);
    cairo_show_text(cairo, ("Page " + std::to_string(page)).c_str());
    for (int i = 0; i < photos_on_page; ++i) {
        cairo_set_source_surface(cairo, photo, plan.Photo(page, i).x, plan.Photo(page, i).y);
        cairo_paint(cairo);
    }
}

// Cairo has nothing to keep: each of the three is one frame like this. Like ours it is made out of
// sight and then copied to the window.
void AlbumWithCairo(benchmark::State& state) {
    Plan plan(state);
    cairo_surface_t* photo = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(plan.photo.data()), CAIRO_FORMAT_ARGB32, plan.photo_width,
        plan.photo_height, plan.photo_width * 4);
    cairo_surface_t* frame =
        cairo_image_surface_create(CAIRO_FORMAT_RGB24, plan.width, plan.height);
    std::vector<uint32_t> window(static_cast<size_t>(plan.width * plan.height));
    cairo_t* cairo = cairo_create(frame);
    cairo_set_line_width(cairo, 1);
    const auto draw = [&](int position) {
        cairo_identity_matrix(cairo);
        cairo_set_source_rgb(cairo, 0.89, 0.92, 0.95);
        cairo_paint(cairo);
        cairo_translate(cairo, 0, -position);
        for (int page = 0; page < page_count; ++page)
            if (const vwd_rect r = plan.Page(page);
                r.y1 >= position && r.y0 <= position + plan.height)
                DrawPageWithCairo(cairo, plan, page, photo);
        cairo_surface_flush(frame);
        std::memcpy(window.data(), cairo_image_surface_get_data(frame), window.size() * 4);
        benchmark::DoNotOptimize(window.data());
    };
    int position = 0;
    draw(position);
    for (auto _ : state)
        draw(position = plan.NextPosition(position));
    cairo_destroy(cairo);
    cairo_surface_destroy(frame);
    cairo_surface_destroy(photo);
}

void InBothWindows(benchmark::internal::Benchmark* run) {
    run->Arg(1920)->Arg(3840)->Unit(benchmark::kMillisecond);
}
BENCHMARK(AlbumFirstFrame)->Apply(InBothWindows);
BENCHMARK(ScrollStep<VWD_BACKEND_SOFTWARE>)->Name("AlbumScrollStep")->Apply(InBothWindows);
BENCHMARK(ScrollStep<VWD_BACKEND_DIRECT3D>)
    ->Name("AlbumScrollStepOnDevice")
    ->Apply(InBothWindows)
    ->MeasureProcessCPUTime();
BENCHMARK(AlbumDragStep)->Apply(InBothWindows);
BENCHMARK(AlbumWithCairo)->Apply(InBothWindows);

} // namespace
