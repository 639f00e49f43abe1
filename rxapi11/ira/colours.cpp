#include "rxapi11/ira/colours.h"

#include "rxapi11/csc/build.h"
#include "rxapi11/ira/pixels.h"

#include <algorithm>
#include <array>

// The map has its say even when it begins in a standard space: it may correct the colours there.
static Ref<csc_map> map_to_page(Core& core, const img_given_colours& from) {
    if (!from.map)
        return csc_map_to_render_space(core, from.space ? from.space : int32_t(csc_rgb), nullptr);
    const int space = csc_map_output_space(*from.map);
    if (!space)
        return csc_map_to_render_space(core, csc_none, from.map.get());
    const Ref<csc_map> rest = csc_map_to_render_space(core, space, nullptr);
    return rest ? csc_concat_maps(core, *from.map, *rest) : nullptr;
}

bool img_page_colours::prepare(Core& core, bool inks, const img_given_colours& from) {
    map_inks = inks && from.map && csc_map_input_count(*from.map) == 4;
    fold_inks = inks && !map_inks;
    map = map_to_page(core, from);
    if (!map)
        return false;
    if (csc_map_is_identity(*map))
        map = nullptr;
    return true;
}

bool img_page_colours::convert(Core& core, std::span<uint32_t> pixels) const {
    if (fold_inks)
        img_inks_to_rgb(pixels);
    if (!map)
        return true;
    auto* bytes = reinterpret_cast<uint8_t*>(pixels.data());
    std::array<uint8_t*, 8> channels;
    for (size_t i = 0; i < channels.size(); i++)
        channels[i] = bytes + std::min(i, size_t(3));
    if (!csc_convert_8bit_runs(core, *map, int32_t(pixels.size()), channels.data(), channels.data(),
                               4, 4))
        return false;
    if (map_inks)
        for (uint32_t& pixel : pixels)
            pixel |= 0xFF000000;
    return true;
}
