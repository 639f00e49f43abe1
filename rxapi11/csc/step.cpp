#include "rxapi11/csc/step.h"
#include "rxapi11/general/core.h"

#include <algorithm>
#include <cmath>

csc_step csc_step_new(csc_channels inputs, csc_channels outputs,
                      std::span<const csc_range> output_ranges, int precision,
                      decltype(csc_step::work) work) {
    csc_step step;
    step.output_ranges.fill({0, 1});
    std::copy_n(output_ranges.begin(), std::min(output_ranges.size(), outputs.size()),
                step.output_ranges.begin());
    step.inputs = std::move(inputs);
    step.outputs = std::move(outputs);
    step.precision = precision;
    step.work = std::move(work);
    return step;
}

csc_step csc_rescale_step(const csc_channels& channels, std::span<const csc_range> targets,
                          const csc_ranges& current) {
    const size_t count = channels.size();
    csc_matrix_step matrix{true, false, std::vector<float>(count * (count + 1))};
    for (size_t i = 0; i < count; i++) {
        const csc_range from = current[size_t(channels[i])];
        const double scale = (double(targets[i].max) - targets[i].min) / csc_width(from);
        matrix.coefficients[i * (count + 1) + i] = float(scale);
        matrix.coefficients[i * (count + 1) + count] = float(targets[i].min - scale * from.min);
    }
    return csc_step_new(channels, channels, targets, 0, std::move(matrix));
}

bool csc_propagate_ranges(Core& core, csc_step_list& steps, int defined, csc_ranges& ranges) {
    uint32_t known = (1u << defined) - 1;
    for (auto& entry : steps) {
        if (entry->inputs.size() > size_t(defined))
            return error_issue(core, 201024);
        if (!entry->settled) {
            csc_step settled = *entry;
            for (size_t i = 0; i < settled.inputs.size(); i++) {
                const int channel = settled.inputs[i];
                if (!(known >> channel & 1))
                    return error_issue(core, 201024);
                settled.input_ranges[i] = ranges[size_t(channel)];
            }
            if (settled.as<csc_copy_step>())
                settled.output_ranges = settled.input_ranges;
            settled.settled = true;
            entry = std::make_shared<const csc_step>(std::move(settled));
        }
        for (size_t j = 0; j < entry->outputs.size(); j++) {
            const int channel = entry->outputs[j];
            defined = std::max(defined, channel + 1);
            known |= 1u << channel;
            ranges[size_t(channel)] = entry->output_ranges[j];
        }
    }
    return true;
}

static bool matrices_cancel(const csc_step& first, const csc_step& second) {
    const auto& x = *first.as<csc_matrix_step>();
    const auto& y = *second.as<csc_matrix_step>();
    if (x.offset != y.offset || x.wrap || y.wrap)
        return false;
    const size_t count = first.inputs.size(), middle = first.outputs.size();
    const size_t x_row = count + x.offset, y_row = middle + y.offset;
    for (size_t j = 0; j < count; j++) {
        const double tolerance = csc_width(second.output_ranges[j]) / 255;
        for (size_t k = 0; k < x_row; k++) {
            double sum = k == j ? -1 : 0;
            for (size_t l = 0; l < middle; l++)
                sum += double(y.coefficients[j * y_row + l]) * x.coefficients[l * x_row + k];
            if (k == count)
                sum += y.coefficients[j * y_row + middle];
            if (!(std::fabs(sum) <= tolerance))
                return false;
        }
    }
    return true;
}

bool csc_steps_cancel(const csc_step& first, const csc_step& second) {
    if (first.work.index() != second.work.index() || first.clamp || second.clamp ||
        first.inputs != second.outputs || first.outputs != second.inputs)
        return false;
    if (first.as<csc_copy_step>())
        return true;
    for (size_t i = 0; i < first.inputs.size(); i++)
        if (!(first.input_ranges[i] == second.output_ranges[i]))
            return false;
    if (first.as<csc_matrix_step>())
        return matrices_cancel(first, second);
    const auto* x = first.as<csc_function_step>();
    const auto* y = second.as<csc_function_step>();
    return x && x->law != csc_law::free && x->law == y->law && x->inverse != y->inverse &&
           (x->law != csc_law::power || x->parameter == y->parameter);
}

csc_step_list csc_join_steps(const csc_step_list& first, const csc_step_list& second) {
    size_t cancelled = 0;
    while (cancelled < first.size() && cancelled < second.size() &&
           csc_steps_cancel(*first[first.size() - 1 - cancelled], *second[cancelled]))
        cancelled++;
    csc_step_list joined(first.begin(), first.end() - ptrdiff_t(cancelled));
    joined.insert(joined.end(), second.begin() + ptrdiff_t(cancelled), second.end());
    return joined;
}

bool csc_invert_matrix(int n, std::span<double> matrix) {
    // Gauss and Jordan, with the largest element of a column as its pivot.
    std::vector<double> left(matrix.begin(), matrix.end());
    const auto row = [n](auto& m, int i) { return m.begin() + ptrdiff_t(i) * n; };
    for (int i = 0; i < n; i++)
        for (int j = 0; j < n; j++)
            row(matrix, i)[j] = i == j;
    for (int column = 0; column < n; column++) {
        int pivot = column;
        for (int i = column + 1; i < n; i++)
            if (std::fabs(row(left, i)[column]) > std::fabs(row(left, pivot)[column]))
                pivot = i;
        std::swap_ranges(row(left, column), row(left, column) + n, row(left, pivot));
        std::swap_ranges(row(matrix, column), row(matrix, column) + n, row(matrix, pivot));
        const double scale = row(left, column)[column];
        if (!(std::fabs(scale) > 1e-12) || !std::isfinite(scale))
            return false;
        for (int j = 0; j < n; j++) {
            row(left, column)[j] /= scale;
            row(matrix, column)[j] /= scale;
        }
        for (int i = 0; i < n; i++) {
            const double factor = row(left, i)[column];
            if (i == column || factor == 0)
                continue;
            for (int j = 0; j < n; j++) {
                row(left, i)[j] -= factor * row(left, column)[j];
                row(matrix, i)[j] -= factor * row(matrix, column)[j];
            }
        }
    }
    return true;
}
