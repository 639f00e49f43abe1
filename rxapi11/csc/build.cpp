#include "rxapi11/csc/build.h"

#include "rxapi11/csc/convert.h"
#include "rxapi11/csc/map_record.h"
#include "rxapi11/general/core.h"

#include <algorithm>
#include <cmath>

Ref<csc_map> csc_new_map(Core& core, int input_count, int output_count) {
    if (input_count < 1 || input_count > csc_max_channels) {
        error_issue(core, 1301215, input_count);
        return nullptr;
    }
    if (output_count < 1 || output_count > csc_max_channels) {
        error_issue(core, 1301216, output_count);
        return nullptr;
    }
    return Ref(new csc_map(input_count, output_count));
}

void csc_set_input_space(csc_map& map, int space) {
    map.input.space = space;
    map.input.name = csc_standard_space_name(space);
    std::ranges::copy(csc_standard_space_ranges(space), map.input.ranges.begin());
    std::ranges::copy(csc_standard_space_black(space), map.black.begin());
    std::ranges::copy(csc_standard_space_white(space), map.white.begin());
}

void csc_set_input_space_named(csc_map& map, std::string_view name,
                               std::span<const csc_range> ranges) {
    map.input.name = name;
    std::ranges::copy(ranges, map.input.ranges.begin());
    for (size_t i = 0; i < std::min<size_t>(ranges.size(), 3); i++)
        map.black[i] = map.white[i] = ranges[i].min;
}

void csc_set_output_space(csc_map& map, int space) {
    map.output.space = space;
    if (space)
        map.output.name = csc_standard_space_name(space);
}

void csc_set_output_name(csc_map& map, std::string_view name) {
    map.output.name = name;
}

// Replaces the last step by a changed copy; the step itself may be shared.
template <typename Change>
static void change_last_step(csc_map& map, Change change) {
    csc_step step = *map.steps.back();
    change(step);
    map.steps.back() = std::make_shared<const csc_step>(std::move(step));
}

void csc_set_output_ranges(csc_map& map, std::span<const csc_range> ranges) {
    change_last_step(map, [&](csc_step& step) {
        std::copy_n(ranges.begin(), std::min(ranges.size(), step.outputs.size()),
                    step.output_ranges.begin());
    });
}

static csc_channels channel_list(std::span<const int> channels) {
    return csc_channels(channels.begin(), channels.end());
}

static void add(csc_map& map, std::span<const int> inputs, std::span<const int> outputs,
                std::span<const csc_range> ranges, int precision, bool clamp,
                decltype(csc_step::work) work) {
    csc_step step = csc_step_new(channel_list(inputs), channel_list(outputs), ranges, precision,
                                 std::move(work));
    step.clamp = clamp;
    csc_add_step(map, std::move(step));
}

void csc_add_function_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs,
                           std::function<float(float)> function,
                           std::span<const csc_range> output_ranges, int precision, bool clamp) {
    add(map, inputs, outputs, output_ranges, precision, clamp,
        csc_function_step{csc_law::free, false, 0, std::move(function)});
}

void csc_add_gamma_step(csc_map& map, std::span<const int> channels, float exponent, bool inverse,
                        int precision) {
    add(map, channels, channels, {}, precision, false,
        csc_function_step{csc_law::power, inverse, exponent, {}});
}

static csc_table shared_table(std::span<const int16_t> entries) {
    return std::make_shared<const pool_vector<int16_t>>(entries.begin(), entries.end());
}

void csc_add_table_step(csc_map& map, std::span<const int> channels,
                        std::span<const int16_t> entries, int fraction_bits,
                        std::span<const csc_range> output_ranges, int precision) {
    add(map, channels, channels, output_ranges, precision, false,
        csc_table_step{shared_table(entries), fraction_bits});
}

void csc_add_matrix_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs,
                         std::span<const float> coefficients,
                         std::span<const csc_range> output_ranges, int precision, bool clamp,
                         bool wrap) {
    const bool offset = coefficients.size() > inputs.size() * outputs.size();
    add(map, inputs, outputs, output_ranges, precision, clamp,
        csc_matrix_step{offset, wrap, {coefficients.begin(), coefficients.end()}});
}

void csc_add_callback_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs,
                           std::function<bool(const float*, float*)> function,
                           std::span<const csc_range> output_ranges, int precision, bool clamp) {
    add(map, inputs, outputs, output_ranges, precision, clamp,
        csc_callback_step{std::move(function), {}});
}

void csc_add_grid_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs,
                       int nodes, std::span<const int16_t> values, int fraction_bits,
                       std::span<const csc_range> output_ranges, int precision, bool clamp) {
    add(map, inputs, outputs, output_ranges, precision, clamp,
        csc_grid_step{nodes, shared_table(values), fraction_bits});
}

void csc_add_copy_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs) {
    add(map, inputs, outputs, {}, 8, false, csc_copy_step{});
}

bool csc_rescale_outputs(Core& core, csc_map& map, std::span<const int> channels,
                         std::span<const csc_range> targets) {
    csc_ranges current = map.input.ranges;
    if (!csc_propagate_ranges(core, map.steps, map.input.count, current))
        return false;
    csc_add_step(map, csc_rescale_step(channel_list(channels), targets, current));
    return true;
}

bool csc_finish_map(Core& core, csc_map& map) {
    csc_ranges ranges = map.input.ranges;
    for (size_t i = size_t(map.input.count); i < ranges.size(); i++)
        ranges[i] = {0, 1};
    if (!csc_propagate_ranges(core, map.steps, map.input.count, ranges))
        return false;
    map.output.ranges = ranges;
    return true;
}

Ref<csc_map> csc_new_function_map(Core& core, int input_count, std::span<const bool, 4> inputs,
                                  std::span<const bool, 4> outputs, csc_client_function function) {
    csc_channels used, given;
    for (int i = 0; i < 4; i++) {
        if (inputs[size_t(i)])
            used.push_back(i);
        if (outputs[size_t(i)])
            given.push_back(i);
    }
    const int output_count = std::max(input_count, given.empty() ? 1 : given.back() + 1);
    auto map = csc_new_map(core, input_count, output_count);
    if (map)
        csc_add_callback_step(
            *map, used, given,
            [function = std::move(function)](const float* in, float* out) {
                return function(in[0], in[1], in[2], out);
            },
            {}, 8);
    return map;
}

void csc_prepend_channel_curves(csc_map& map, const std::function<float(int, float)>& curve,
                                std::span<const csc_range> output_ranges) {
    csc_set_output_ranges(map, output_ranges);
    change_last_step(map, [&](csc_step& step) {
        auto& densities = std::get<csc_callback_step>(step.work).densities;
        densities.resize(step.inputs.size());
        for (size_t i = 0; i < densities.size(); i++) {
            float last = 0;
            for (size_t j = 0; j < densities[i].size(); j++) {
                // Only a curve that does not fall can be followed back.
                const float value = curve(int(i), float(j) / 255) * csc_curve_top;
                last = value >= last ? std::min(value, float(csc_curve_top)) : last;
                densities[i][j] = uint16_t(std::lrint(last));
            }
        }
    });
}
