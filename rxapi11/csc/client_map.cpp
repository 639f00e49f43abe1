#include "rxapi11/csc/client_map.h"

#include <algorithm>

namespace {

int channel_count(const csc_client_side& side) {
    int count = side.space == csc_none ? 1 : side.space == csc_mono ? 1 : 3;
    for (int i = 0; i < 4; i++)
        if (side.channels[size_t(i)])
            count = std::max(count, i + 1);
    return count;
}

std::array<csc_range, 4> ranges_of(const csc_client_side& side) {
    if (side.space == csc_none)
        return side.ranges;
    std::array<csc_range, 4> ranges{{{0, 1}, {0, 1}, {0, 1}, {0, 1}}};
    std::ranges::copy(csc_standard_space_ranges(side.space), ranges.begin());
    return ranges;
}

} // namespace

Ref<csc_map> csc_make_client_map(Core& core, const csc_client_side& input,
                                 const csc_client_side& output, csc_client_function function,
                                 const std::function<float(int, float)>& curve) {
    auto map = csc_new_function_map(core, channel_count(input), input.channels, output.channels,
                                    std::move(function));
    if (!map)
        return nullptr;
    if (input.space)
        csc_set_input_space(*map, input.space);
    else
        csc_set_input_space_named(*map, input.name,
                                  std::span(input.ranges).first(size_t(channel_count(input))));
    if (output.space)
        csc_set_output_space(*map, output.space);

    std::vector<csc_range> given;
    for (size_t i = 0; i < 4; i++)
        if (output.channels[i])
            given.push_back(ranges_of(output)[i]);
    if (curve)
        csc_prepend_channel_curves(*map, curve, given);
    else
        csc_set_output_ranges(*map, given);
    return csc_finish_map(core, *map) ? map : nullptr;
}
