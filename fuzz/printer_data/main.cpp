// Any bytes as a screen set and as each of the photo printer's files, and then a row through them.
#include "rxapi11/printer/kvx/halftone.h"
#include "rxapi11/scr/screen.h"

template <typename Work>
static void attempt(Work work) {
    try {
        work();
    } catch (const kvx_failure&) {
    }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::array<uint8_t, 96> row;
    for (size_t i = 0; i < row.size(); i++)
        row[i] = uint8_t(255 - i * 37);
    std::array<uint8_t, 256> result;

    Core& core = current_core();
    if (const auto set = scr_parse(core, "set", {reinterpret_cast<const char*>(data), size}))
        if (const auto screen = scr_screen_new(core, *set, 1 + data[size - 1], 360, 6))
            for (int ink = 0; ink < 6; ink++)
                scr_halftone_scanline(*screen, ink, 7, 1000, {row.data(), 24, 4, 3}, result.data());
    error_clear(core);

    const kvx_bytes file(data, size);
    attempt([&] { kvx_read_printer_list(file); });
    attempt([&] { kvx_read_densities(file); });
    attempt([&] { kvx_read_matrix(file); });
    attempt([&] {
        const kvx_colour_table table(file, 1);
        table.convert(row.data(), result.data(), row.size() / 3, table.outputs());
    });
    attempt([&] {
        const kvx_definition definition = kvx_read_definition(file, "definition");
        for (int8_t choice = -1; choice < 4; choice++)
            kvx_make_diffusion_table(
                kvx_chosen_mode(definition, {choice, choice, choice, choice, choice}));
    });
    return 0;
}
