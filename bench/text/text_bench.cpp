// How long a page of text takes, from its characters to its pixels, beside Cairo with FreeType: the
// first time, with no font open, and once letters are cached.
#include "bench/text/page.h"
#include "platform/base/path.h"
#include "platform/fonts/font_list.h"
#include "rxapi11/lr/render.h"
#include "rxapi11/rip/compose.h"
#include "rxapi11/rip/text_draw.h"
#include "rxapi11/rip/text_layout.h"
#include "rxapi11/ros/convert.h"

#include <benchmark/benchmark.h>
#include <cairo-ft.h>
#include <cstring>
#include <memory>

namespace {

using Picture = std::vector<uint32_t>;

// Keeps the pixels where they are drawn, as "memory_image" does.
struct PictureDevice final : pri_device {
    explicit PictureDevice(const TextPage& page) : pixels(size_t(page.width) * page.height) {
        width = page.width;
        height = page.height;
        rows_per_band = 16;
        antialias_samples = 4;
    }
    bool begin_page(bool, std::string_view) override {
        rows = 0;
        return true;
    }
    img_buffer next_band(int32_t count) override {
        return {&pixels[size_t(rows) * size_t(width)], width, count};
    }
    bool write_band(img_buffer band) override {
        rows += band.rows();
        return true;
    }
    bool end_page(bool& again) override {
        again = false;
        return true;
    }
    bool abort_page() override { return true; }

    Picture pixels;
    int32_t rows = 0;
};

void draw_here(Core& core, const TextPage& page, PictureDevice& device) {
    Ref<fh_font> fonts[3];
    for (int i = 0; i < 3; i++)
        fonts[i] = fh_load_font(core, std::string("[font]") + text_faces[i]);
    rip_paint white;
    white.colour = {1, 1, 1};
    const Ref<const rip_paint> black = rip_intern_paint(core, rip_paint());
    rip_node_ref drawn = rip_page_fill(core, rip_intern_paint(core, white), false);
    for (const TextLine& line : page.lines) {
        rip_double_point point = {line.x, line.y};
        const auto codes = rip_text_codes(ros_to_utf16(line.text, {ros_utf_8, 0}));
        auto text = rip_text_layout(
            core, codes, {}, {*fonts[line.font], {page.em, 0, 0, -page.em}, false, {}}, point);
        drawn = rip_composite(core, rip_draw_text(core, std::move(text), black, nullptr, true),
                              sur_over, std::move(drawn), csc_none);
    }
    const auto list = sur_build_render_list(core, *drawn, device);
    lr_render_page(core, *list, device, true, "1");
}

struct CairoRelease {
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* context) const { cairo_destroy(context); }
    void operator()(cairo_font_face_t* face) const { cairo_font_face_destroy(face); }
    void operator()(cairo_scaled_font_t* font) const { cairo_scaled_font_destroy(font); }
};
template <typename T>
using Owned = std::unique_ptr<T, CairoRelease>;

class CairoFont {
public:
    CairoFont(FT_Library library, const char* name, double em) {
        const auto choice = platform::ChooseFont({.face = name});
        FT_Face opened = nullptr;
        FT_New_Face(library, platform::SystemPath(choice->font->path).c_str(), 0, &opened);
        face.reset(cairo_ft_font_face_create_for_ft_face(opened, 0));
        // Cairo keeps fonts for a while, and closes the file when it has done with them.
        static const cairo_user_data_key_t file = {};
        cairo_font_face_set_user_data(face.get(), &file, opened, [](void* unused) {
            FT_Done_Face(static_cast<FT_Face>(unused));
        });
        cairo_matrix_t size, page;
        cairo_matrix_init_scale(&size, em, em);
        cairo_matrix_init_identity(&page);
        cairo_font_options_t* options = cairo_font_options_create();
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        font.reset(cairo_scaled_font_create(face.get(), &size, &page, options));
        cairo_font_options_destroy(options);
    }

    Owned<cairo_font_face_t> face;
    Owned<cairo_scaled_font_t> font;
};

class CairoPage {
public:
    explicit CairoPage(const TextPage& page)
        : surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, page.width, page.height)),
          context(cairo_create(surface.get())) {
        cairo_paint(context.get()); // The first touch of memory costs much, and ours was touched.
    }

    void open_fonts(const TextPage& page) {
        fonts.clear();
        static const FT_Library library = [] {
            FT_Library opened = nullptr;
            FT_Init_FreeType(&opened);
            return opened;
        }();
        for (const char* face : text_faces)
            fonts.push_back(std::make_unique<CairoFont>(library, face, page.em));
    }

    void draw(const TextPage& page) {
        cairo_t* c = context.get();
        cairo_set_source_rgb(c, 1, 1, 1);
        cairo_paint(c);
        cairo_set_source_rgb(c, 0, 0, 0);
        for (const TextLine& line : page.lines) {
            cairo_set_scaled_font(c, fonts[size_t(line.font)]->font.get());
            cairo_move_to(c, line.x, line.y);
            cairo_show_text(c, line.text.c_str());
        }
        cairo_surface_flush(surface.get());
    }

    // How much of the page is ink.
    double ink() const {
        const uint8_t* data = cairo_image_surface_get_data(surface.get());
        const int stride = cairo_image_surface_get_stride(surface.get());
        const int width = cairo_image_surface_get_width(surface.get());
        const int height = cairo_image_surface_get_height(surface.get());
        double sum = 0;
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                sum += 255 - data[y * stride + x * 4];
        return sum / 255;
    }

private:
    Owned<cairo_surface_t> surface;
    Owned<cairo_t> context;
    std::vector<std::unique_ptr<CairoFont>> fonts;
};

double ink(const Picture& picture) {
    double sum = 0;
    for (const uint32_t pixel : picture)
        sum += 255 - (pixel & 255);
    return sum / 255;
}

void here_first(benchmark::State& state) {
    const TextPage page = make_page(double(state.range(0)));
    PictureDevice device(page);
    for (auto _ : state) {
        fh_compact(current_core());
        draw_here(current_core(), page, device);
    }
}

void cairo_first(benchmark::State& state) {
    const TextPage page = make_page(double(state.range(0)));
    CairoPage cairo(page);
    for (auto _ : state) {
        cairo.open_fonts(page);
        cairo.draw(page);
    }
}

void here_cached(benchmark::State& state) {
    const TextPage page = make_page(double(state.range(0)));
    PictureDevice device(page);
    draw_here(current_core(), page, device);
    for (auto _ : state)
        draw_here(current_core(), page, device);
    CairoPage cairo(page);
    cairo.open_fonts(page);
    cairo.draw(page);
    state.counters["ink_ratio"] = ink(device.pixels) / cairo.ink();
}

void cairo_cached(benchmark::State& state) {
    const TextPage page = make_page(double(state.range(0)));
    CairoPage cairo(page);
    cairo.open_fonts(page);
    cairo.draw(page);
    for (auto _ : state)
        cairo.draw(page);
}

} // namespace

// Pixels an inch: a screen and a printer.
BENCHMARK(here_first)->Arg(96)->Arg(300)->Unit(benchmark::kMicrosecond);
BENCHMARK(cairo_first)->Arg(96)->Arg(300)->Unit(benchmark::kMicrosecond);
BENCHMARK(here_cached)->Arg(96)->Arg(300)->Unit(benchmark::kMicrosecond);
BENCHMARK(cairo_cached)->Arg(96)->Arg(300)->Unit(benchmark::kMicrosecond);
