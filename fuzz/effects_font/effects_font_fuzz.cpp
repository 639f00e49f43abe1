// Opens any bytes as an effects font and draws a text with its defaults.
#include <cstddef>

#include "rxapi11/rxapi11.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr int side = 16;
    uint32_t pixels[side * side];
    RX_MemoryImage image = {side, side, 1, 1, 3, 8, 4 * side, RX_ALPHA_STRAIGHT, "RGB", pixels};
    char name[30];
    const void* address = data;
    const int bytes = static_cast<int>(size);
    RX_init(0);
    if (RX_register_memory_file(name, 1, &address, &bytes)) {
        RX_device("memory_image", &image, 0, 0, side, side);
        if (fh_font* font = RX_load_font(name, nullptr)) {
            RX_gc_font(font, side / 2);
            RX_close_font(font);
            RX_gc_load_font_defaults();
            RX_move(0, 0);
            RX_render(RX_draw(RX_local_text("ABA")));
        }
        RX_close_device();
        RX_remove_memory_file(name);
    }
    RX_exit();
    return 0;
}
