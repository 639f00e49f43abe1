// Feeds profiles and colour-table texts to their readers, and colours and pixels to the maps that
// come out. The last byte chooses the direction and the rendering intent of a profile.
#include "rxapi11/csc/table_text.h"
#include "rxapi11/general/memory_files.h"
#include "rxapi11/icc/load.h"

#include <array>

static void use(Core& core, csc_map& map) {
    std::array<float, 8> color{0.2f, 0.9f, 1e9f, -1, 0, 0, 0, 0}, result;
    csc_convert_color(core, map, color.data(), result.data());
    std::array<uint8_t, 8 * 64> pixels;
    for (size_t i = 0; i < pixels.size(); i++)
        pixels[i] = uint8_t(i * 37);
    std::array<const uint8_t*, 8> inputs;
    std::array<uint8_t*, 8> outputs;
    for (size_t i = 0; i < 8; i++)
        inputs[i] = outputs[i] = &pixels[i];
    csc_convert_8bit_runs(core, map, 64, inputs.data(), outputs.data(), 8, 8);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Core& core = current_core();
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    if (const auto map = csc_read_csc(core, "text", text))
        use(core, *map);
    error_clear(core);

    constexpr std::array<uint32_t, 8> selections = {0,
                                                    icc_reverse_direction,
                                                    icc_preview,
                                                    icc_gamut,
                                                    icc_relative_colorimetric,
                                                    icc_absolute_colorimetric,
                                                    icc_saturation,
                                                    icc_from_device | icc_absolute_colorimetric};
    const uint32_t selection = size ? selections[data[size - 1] % selections.size()] : 0;
    const std::array pieces = {std::as_bytes(std::span(data, size))};
    const std::string name = register_memory_file(core, pieces);
    icc_outcome outcome;
    if (const auto map =
            icc_load_profile(core, name, 0, selection, outcome, [](std::string_view) {}))
        use(core, *map);
    remove_memory_file(core, name);
    error_clear(core);
    return 0;
}
