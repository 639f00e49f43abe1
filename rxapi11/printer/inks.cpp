#include "rxapi11/printer/inks.h"

#include "rxapi11/csc/build.h"
#include "rxapi11/pri/parameters.h"

#include <algorithm>

namespace {

constexpr int colour_channels[] = {0, 1, 2};
constexpr int ink_channels[] = {0, 1, 2, 3};
constexpr csc_range byte_ranges[] = {{0, 255}, {0, 255}, {0, 255}, {0, 255}};

int linear_rgb() {
    return csc_standard_space_index("RGB_linear");
}

// A map that takes over from `before` and brings each channel onto its target.
Ref<csc_map> rescaled(Core& core, csc_map& before, std::span<const csc_range> targets, int space) {
    const Ref<csc_map> map = csc_new_map(core, 3, 3);
    if (const int from = csc_map_output_space(before))
        csc_set_input_space(*map, from);
    else
        csc_set_input_space_named(*map, csc_map_output_name(before), csc_map_output_ranges(before));
    if (space)
        csc_set_output_space(*map, space);
    if (!csc_rescale_outputs(core, *map, colour_channels, targets.first(3)) ||
        !csc_finish_map(core, *map))
        return nullptr;
    return csc_concat_maps(core, before, *map);
}

// Between the eight corners of the cube: black has black ink alone, the others none of it. That is
// smooth enough for a coarse grid, which converts much faster than a formula.
Ref<csc_map> plain_mix(Core& core) {
    constexpr int nodes = 17, fraction_bits = 4;
    const auto missing = [](int node) { return 1 - double(node % nodes) / (nodes - 1); };
    std::vector<int16_t> values;
    for (int i = 0; i < nodes * nodes * nodes; i++) {
        const double cyan = missing(i / nodes / nodes), magenta = missing(i / nodes),
                     yellow = missing(i);
        const double black = cyan * magenta * yellow;
        for (const double amount : {cyan - black, magenta - black, yellow - black, black})
            values.push_back(int16_t(amount * (255 << fraction_bits) + 0.5));
    }
    const Ref<csc_map> map = csc_new_map(core, 3, 4);
    csc_set_input_space(*map, linear_rgb());
    csc_add_grid_step(*map, colour_channels, ink_channels, nodes, values, fraction_bits,
                      byte_ranges, 8, true);
    return csc_finish_map(core, *map) ? map : nullptr;
}

} // namespace

Ref<csc_map> ink_map(Core& core, ink_formula formula) {
    const Ref<csc_map> map = csc_new_map(core, 3, 4);
    csc_set_input_space(*map, linear_rgb());
    const auto convert = [formula](const float* light, float* inks) {
        const auto unit = [](float value) { return std::clamp(value, 0.0f, 1.0f); };
        for (const float amount : formula(unit(light[0]), unit(light[1]), unit(light[2])))
            *inks++ = 255 * unit(amount);
        return true;
    };
    csc_add_callback_step(*map, colour_channels, ink_channels, convert, byte_ranges, 8, true);
    return csc_finish_map(core, *map) ? map : nullptr;
}

Ref<csc_map> press_ink_map(Core& core) {
    const char* file = nullptr;
    if (!pri_get_param(core, "cmyk_from_linear_map", &file, nullptr))
        return plain_mix(core);
    Ref<csc_map> map = csc_load_map(core, file);
    if (!map || (csc_map_input_count(*map) == 3 && csc_map_output_count(*map) == 4))
        return map;
    error_issue(core, 702058, "cmyk_from_linear_map", file);
    return nullptr;
}

bool set_linear_colours(Core& core, pri_device& device) {
    device.colour_space = csc_none;
    const char* file = nullptr;
    if (pri_get_param(core, "output_color_map", &file, nullptr))
        device.colour_map = csc_load_map(core, file);
    else
        device.colour_map = csc_standard_map(core, csc_lab, linear_rgb());
    return bool(device.colour_map);
}

bool ink_converter::begin_page(bool converted) {
    if (converted) {
        way_to_device = nullptr;
        whole_way = inks;
        return true;
    }
    const Ref<csc_map> way = csc_render_to_device_map(core);
    if (!way)
        return false;
    if (way == way_to_device && whole_way)
        return true;
    way_to_device = way;
    // The inks' map takes the device's bytes whatever they are called, and so it does here.
    const Ref<csc_map> fitted =
        rescaled(core, *way, csc_map_input_ranges(*inks), csc_map_input_space(*inks));
    whole_way = fitted ? csc_concat_maps(core, *fitted, *inks) : nullptr;
    return bool(whole_way);
}

bool ink_converter::convert(const img_buffer& row, int width, uint8_t* to, size_t ink_step,
                            int pixel_step) {
    const auto* pixels = reinterpret_cast<const uint8_t*>(row.row(0));
    const uint8_t* const inputs[] = {pixels, pixels + 1, pixels + 2, pixels + 3};
    uint8_t* const outputs[] = {to, to + ink_step, to + 2 * ink_step, to + 3 * ink_step};
    return csc_convert_8bit_runs(core, *whole_way, width, inputs, outputs, 4, pixel_step);
}
