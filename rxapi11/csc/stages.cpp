// Which values the channels take between the steps of a map.
//
// Ten extreme colours go through the steps: black, white and the corners of the input's box. Then
// the corners of the output's box go back as far as the steps can be undone, because values that
// no output shows need no room in the tables.
#include "rxapi11/csc/compile.h"
#include "rxapi11/csc/map_record.h"

#include <algorithm>
#include <cmath>

namespace {

struct Probes {
    csc_slots black{};
    csc_slots white{};
    std::array<csc_slots, 8> corners{};

    // Corner k has the lesser end of a channel where bit k of its number is set.
    void set_box(int channel, csc_range range) {
        const int bit = channel < 3 ? channel : 0;
        for (size_t k = 0; k < corners.size(); k++)
            corners[k][size_t(channel)] = k >> bit & 1 ? range.min : range.max;
    }
};

csc_range extent(const csc_stage& stage, const Probes& probes, size_t channel) {
    csc_range range = {std::min(stage.black[channel], stage.white[channel]),
                       std::max(stage.black[channel], stage.white[channel])};
    for (const auto& corner : probes.corners) {
        range.min = std::min(range.min, corner[channel]);
        range.max = std::max(range.max, corner[channel]);
    }
    return range;
}

csc_stage csc_stage_measure(const Probes& probes, int count, const csc_ranges& nominal) {
    csc_stage stage{count, nominal, nominal, nominal, probes.black, probes.white};
    for (size_t i = 0; i < size_t(count); i++)
        stage.measured[i] = extent(stage, probes, i);
    return stage;
}

void csc_stage_narrow(csc_stage& stage, const Probes& probes) {
    for (size_t i = 0; i < size_t(stage.count); i++) {
        const csc_range range = extent(stage, probes, i);
        stage.measured[i].min = std::max(stage.measured[i].min, range.min);
        stage.measured[i].max = std::min(stage.measured[i].max, range.max);
    }
}

// Steps that no stage before them can be judged through.
bool is_table(const csc_step& step) {
    return step.as<csc_callback_step>() || step.as<csc_grid_step>();
}

bool undo_matrix(const csc_step& step, Probes& probes) {
    const auto& matrix = *step.as<csc_matrix_step>();
    const size_t count = step.inputs.size(), size = count + matrix.offset;
    if (count != step.outputs.size())
        return false;
    std::vector<double> inverse(size * size);
    std::copy(matrix.coefficients.begin(), matrix.coefficients.end(), inverse.begin());
    inverse.back() = matrix.offset ? 1 : inverse.back();
    if (!csc_invert_matrix(int(size), inverse))
        return false;
    for (auto& corner : probes.corners) {
        const csc_slots outputs = corner;
        for (size_t i = 0; i < count; i++) {
            double sum = matrix.offset ? inverse[i * size + count] : 0;
            for (size_t j = 0; j < count; j++)
                sum += inverse[i * size + j] * outputs[size_t(step.outputs[j])];
            corner[size_t(step.inputs[i])] = float(sum);
        }
    }
    return true;
}

// Takes the corners from behind the step to before it; false when that can't be done.
bool undo(const csc_step& step, Probes& probes) {
    if (step.as<csc_matrix_step>())
        return undo_matrix(step, probes);
    const auto* function = step.as<csc_function_step>();
    if (!function && !step.as<csc_copy_step>()) {
        for (size_t i = 0; i < step.inputs.size(); i++)
            probes.set_box(step.inputs[i], step.input_ranges[i]);
        return true;
    }
    if (function && function->law == csc_law::free)
        return false;
    for (auto& corner : probes.corners) {
        const csc_slots outputs = corner;
        for (size_t i = step.inputs.size(); i-- > 0;) {
            const float value = outputs[size_t(step.outputs[i])];
            corner[size_t(step.inputs[i])] =
                function
                    ? csc_law_value(function->law, !function->inverse, function->parameter, value)
                    : value;
        }
    }
    return true;
}

bool contains(const csc_channels& channels, int channel) {
    return std::ranges::find(channels, channel) != channels.end();
}

// A table is read by 255 steps. With zero on one of them, a function that strengthens colours finds
// none in a grey.
csc_range with_zero_on_a_step(csc_range range, csc_range nominal) {
    if (range.min >= 0 || range.max <= 0)
        return range;
    constexpr float steps = 255;
    const float place = -range.min / (range.max - range.min) * steps;
    const float below = std::clamp(std::round(place), 1.f, steps - 1);
    const float step = std::max(-range.min / below, range.max / (steps - below));
    const csc_range wider = {-below * step, (steps - below) * step};
    return wider.min < nominal.min || wider.max > nominal.max ? range : wider;
}

// A function of the client is sampled over the values that occur instead of those declared. That
// needs a step before it that writes the channel and the function itself to replace it: otherwise
// a value would keep its old scale.
void csc_choose_ranges(std::vector<csc_stage>& stages, const csc_step_list& steps) {
    for (size_t k = 0; k < stages.size(); k++) {
        csc_stage& stage = stages[k];
        for (size_t i = 0; i < stage.measured.size(); i++) {
            const csc_range range = stage.measured[i];
            if (!(range.min < range.max) || !std::isfinite(range.min) || !std::isfinite(range.max))
                stage.measured[i] = stage.nominal[i];
        }
        if (k == 0 || k + 1 == stages.size())
            continue;
        for (const int channel : steps[k]->inputs) {
            const size_t i = size_t(channel);
            if (steps[k]->as<csc_table_step>() || steps[k]->as<csc_grid_step>())
                stage.measured[i] = stage.nominal[i];
            else if (steps[k]->as<csc_callback_step>() &&
                     contains(steps[k - 1]->outputs, channel) &&
                     contains(steps[k]->outputs, channel))
                stage.chosen[i] = with_zero_on_a_step(stage.measured[i], stage.nominal[i]);
        }
    }
}

} // namespace

std::vector<csc_stage> csc_analyse_ranges(const csc_map& map) {
    Probes probes;
    csc_ranges nominal = map.input.ranges;
    for (int i = 0; i < map.input.count; i++) {
        const size_t channel = size_t(i);
        probes.black[channel] = i < 3 ? map.black[channel] : nominal[channel].min;
        probes.white[channel] = i < 3 ? map.white[channel] : nominal[channel].max;
        probes.set_box(i, nominal[channel]);
    }
    int count = map.input.count;
    std::vector<csc_stage> stages = {csc_stage_measure(probes, count, nominal)};
    for (const auto& step : map.steps) {
        // A failing client function shows when its table is filled.
        csc_step_eval(*step, probes.black);
        csc_step_eval(*step, probes.white);
        for (auto& corner : probes.corners)
            csc_step_eval(*step, corner);
        for (size_t j = 0; j < step->outputs.size(); j++) {
            nominal[size_t(step->outputs[j])] = step->output_ranges[j];
            count = std::max(count, step->outputs[j] + 1);
        }
        stages.push_back(csc_stage_measure(probes, count, nominal));
        for (int i = 0; i < count && is_table(*step); i++)
            probes.set_box(i, nominal[size_t(i)]);
    }

    for (int i = 0; i < map.output.count; i++)
        probes.set_box(i, map.output.ranges[size_t(i)]);
    csc_stage_narrow(stages.back(), probes);
    for (size_t k = map.steps.size(); k-- > 0 && undo(*map.steps[k], probes);)
        csc_stage_narrow(stages[k], probes);
    csc_choose_ranges(stages, map.steps);
    return stages;
}
