// Loads any bytes as a font and draws a text in it. The last 32 bytes are the text, with its size,
// encoding and ways of drawing before it.
#include "rxapi11/rxapi11.h"

#include <array>
#include <cstddef>
#include <string>

namespace {

constexpr int page_size = 64;

int open_device(RX_RasterInfo* info, void*, double, double, double, double) {
    info->width = info->height = page_size;
    info->x_resolution = info->y_resolution = 1;
    info->antialias_samples = 4;
    return 1;
}
int step() {
    return 1;
}
int take_row(const void*) {
    return 1;
}

void draw(fh_font* font, const uint8_t* settings, const std::string& text) {
    const auto [size, encoding, style, kerning] =
        std::to_array({settings[0], settings[1], settings[2], settings[3]});
    RX_gc_font(font, size + 1);
    RX_gc_font_skew(style / 200.0, 0);
    RX_gc_type_direction(style & 1);
    RX_gc_font_draw_style(style >> 1 & 1);
    RX_gc_draw_style(style >> 2 & 3);
    RX_gc_set_antialiasing(style >> 4 & 1);
    RX_move(page_size / 4, page_size / 2);
    if (RX_Gob* gob = RX_text(text.c_str(), nullptr, 0, kerning & 1, encoding % 35)) {
        if (RX_Gob* path = RX_text_path(gob))
            RX_dec_ref_gob(path);
        RX_render(gob);
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr size_t tail = 32, settings = 4;
    if (size < tail)
        return 0;
    RX_init(0);
    RX_register_raster_output_device("fuzz", "screen", open_device, step, take_row, step, step);
    RX_device("fuzz", nullptr, 0, 0, page_size, page_size);

    char name[30];
    const void* pieces[] = {data};
    const int sizes[] = {int(size)};
    RX_register_memory_file(name, 1, pieces, sizes);
    if (fh_font* font = RX_load_font(name, nullptr)) {
        const uint8_t* end = data + size;
        draw(font, end - tail, std::string(end - tail + settings, end));
        for (int code = -1, count = 0; count < 16; count++) {
            code = RX_next_char(font, code);
            int metrics[7];
            RX_raw_char_metrics(code, metrics);
        }
        RX_FontInfo info;
        RX_font_info(font, &info);
        RX_close_font(font);
    }
    RX_close_device();
    RX_exit();
    return 0;
}
