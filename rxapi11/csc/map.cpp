#include "rxapi11/csc/build.h"
#include "rxapi11/csc/convert.h"
#include "rxapi11/csc/map_record.h"
#include "rxapi11/csc/spaces.h"
#include "rxapi11/general/core.h"

#include <algorithm>

csc_map::csc_map(int input_count, int output_count) : input{input_count}, output{output_count} {
    input.ranges.fill({0, 1});
    output.ranges.fill({0, 1});
}

csc_map::~csc_map() = default;

void csc_ref_map(const csc_map* map) {
    map->references++;
}

void csc_unref_map(const csc_map* map) {
    if (--map->references == 0)
        delete map;
}

int csc_map_input_count(const csc_map& map) {
    return map.input.count;
}
int csc_map_output_count(const csc_map& map) {
    return map.output.count;
}
int csc_map_input_space(const csc_map& map) {
    return map.input.space;
}
int csc_map_output_space(const csc_map& map) {
    return map.output.space;
}
std::string_view csc_map_input_name(const csc_map& map) {
    return map.input.name;
}
std::string_view csc_map_output_name(const csc_map& map) {
    return map.output.name;
}
std::span<const csc_range> csc_map_input_ranges(const csc_map& map) {
    return std::span(map.input.ranges).first(size_t(map.input.count));
}
std::span<const csc_range> csc_map_output_ranges(const csc_map& map) {
    return std::span(map.output.ranges).first(size_t(map.output.count));
}

bool csc_map_is_identity(const csc_map& map) {
    return map.steps.empty() && map.input.count == map.output.count &&
           map.input.space == map.output.space;
}

// Follows which channels depend on the channels whose bits are set.
static uint32_t dependent_channels(const csc_map& map, uint32_t flags) {
    for (const auto& step : map.steps) {
        uint32_t read = 0, written = 0, set = 0;
        const bool one_to_one = step->as<csc_function_step>() || step->as<csc_table_step>() ||
                                step->as<csc_copy_step>();
        for (const int channel : step->inputs)
            read |= flags & 1u << channel;
        for (size_t j = 0; j < step->outputs.size(); j++) {
            const uint32_t bit = 1u << step->outputs[j];
            written |= bit;
            if (one_to_one ? flags >> step->inputs[j] & 1 : read != 0)
                set |= bit;
        }
        flags = (flags & ~written) | set;
    }
    return flags;
}

static uint32_t read_inputs(const csc_map& map) {
    uint32_t read = 0;
    for (const auto& step : map.steps)
        for (const int channel : step->inputs)
            read |= 1u << channel;
    return read & ((1u << map.input.count) - 1);
}

uint32_t csc_used_inputs_mask(const csc_map& map) {
    // A channel that no step touches reaches the output as it is, so it counts too.
    const uint32_t outputs = (1u << map.output.count) - 1;
    uint32_t used = 0;
    for (int i = 0; i < map.input.count; i++)
        if (dependent_channels(map, 1u << i) & outputs)
            used |= 1u << i;
    return used;
}

uint32_t csc_used_outputs_mask(const csc_map& map) {
    return dependent_channels(map, read_inputs(map)) & ((1u << map.output.count) - 1);
}

bool csc_maps_channels_alone(const csc_map& map) {
    const uint32_t outputs = (1u << map.output.count) - 1;
    for (int i = 0; i < map.input.count; i++)
        if (dependent_channels(map, 1u << i) & outputs & ~(1u << i))
            return false;
    return map.input.count == map.output.count;
}

bool csc_output4_from_color(const csc_map& map) {
    return (map.input.count == 3 || map.input.count == 4) && map.output.count == 4 &&
           dependent_channels(map, 0b0111) & 0b1000;
}

bool csc_color_from_input4(const csc_map& map) {
    return map.input.count == 4 && (map.output.count == 3 || map.output.count == 4) &&
           dependent_channels(map, 0b1000) & 0b0111;
}

bool csc_convert_color(Core& core, csc_map& map, const float* input, float* output) {
    csc_slots slots{};
    std::copy_n(input, map.input.count, slots.begin());
    if (!csc_steps_eval(map.steps, slots))
        return error_issue(core, 1302020);
    std::copy_n(slots.begin(), map.output.count, output);
    return true;
}

// The steps that take the first map's colours to the second map's and through it.
static bool following_steps(Core& core, const csc_map& first, const csc_map& second,
                            csc_step_list& steps) {
    const int from = first.output.space, to = second.input.space;
    steps = second.steps;
    if (from == to)
        return true;
    if (!from || !to)
        return error_issue(core, 202020);
    csc_step_list between;
    if (!csc_steps_between(core, from, to, between))
        return false;
    steps = csc_join_steps(between, second.steps);
    return true;
}

// Grey in the middle stays grey: only there do the spaces in between matter.
static bool is_mono(int space) {
    return csc_standard_space_name(space).starts_with("mono");
}

Ref<csc_map> csc_concat_maps(Core& core, csc_map& first, csc_map& second) {
    if (first.output.count < second.input.count) {
        error_issue(core, 202020);
        return nullptr;
    }
    if (first.standard && second.standard && !is_mono(first.output.space) &&
        !is_mono(second.input.space))
        return csc_standard_map(core, first.input.space, second.output.space);
    csc_step_list middle;
    if (!following_steps(core, first, second, middle))
        return nullptr;

    // Opacity passes by a map that only knows colours.
    const bool passes =
        first.output.count == 4 && second.input.count == 3 && second.output.count == 3;
    auto map = csc_new_map(core, first.input.count, passes ? 4 : second.output.count);
    if (!map)
        return nullptr;
    map->input = first.input;
    map->black = first.black;
    map->white = first.white;
    map->output.space = second.output.space;
    map->output.name = second.output.name;
    map->steps = csc_join_steps(first.steps, middle);
    return csc_finish_map(core, *map) ? map : nullptr;
}

Ref<csc_map> csc_map_to_standard(Core& core, csc_map& map, int space) {
    if (map.output.space == space)
        return Ref(&map);
    const auto next = csc_standard_map(core, map.output.space, space);
    return next ? csc_concat_maps(core, map, *next) : nullptr;
}

Ref<csc_map> csc_map_from_standard(Core& core, csc_map& map, int space) {
    if (map.input.space == space)
        return Ref(&map);
    const auto before = csc_standard_map(core, space, map.input.space);
    return before ? csc_concat_maps(core, *before, map) : nullptr;
}
