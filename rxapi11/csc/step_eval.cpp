// Steps in floating point: how single colours are converted.
#include "rxapi11/csc/step.h"

#include <algorithm>
#include <cmath>

float csc_law_value(csc_law law, bool inverse, double parameter, float x) {
    switch (law) {
    case csc_law::free:
        return x;
    case csc_law::power: {
        const double exponent = inverse ? 1 / parameter : parameter;
        return float(x < 0 ? -std::pow(-double(x), exponent) : std::pow(double(x), exponent));
    }
    case csc_law::lightness:
        if (inverse)
            return float(x >= 0.008856 ? std::cbrt(double(x)) : 7.787 * x + 0.13793103448275862);
        return float(x >= 0.2068927064827586 ? std::pow(double(x), 3)
                                             : (x - 0.13793103448275862) * 0.1284191601386927);
    case csc_law::srgb:
        if (inverse)
            return float(x >= 0.00304 ? 1.055 * std::pow(double(x), 0.4166666666666667) - 0.055
                                      : 12.92 * x);
        return float(x >= 0.0392768f ? std::pow(double((x + 0.055f) * 0.94786733f), 2.4)
                                     : double(x * 0.07739938f));
    case csc_law::rec709:
        break;
    }
    const double size = std::fabs(double(x));
    double value;
    if (inverse)
        value = size > 0.018 ? 1.099 * std::pow(size, 0.44999999999999996) - 0.099 : 4.5 * size;
    else
        value = size > 0.081 ? std::pow((size + 0.099) * 0.9099181073703367, 2.2222222222222223)
                             : size * 0.2222222222222222;
    return float(std::copysign(value, x));
}

namespace {

// Brings a value that left its range back in, as an angle: exactly the maximum stays.
double wrapped(double value, csc_range range) {
    const double width = double(range.max) - range.min;
    if (!(width > 0) || !std::isfinite(value))
        return value;
    if (value > range.max) {
        const double beyond = std::fmod(value - range.max, width);
        return beyond == 0 ? range.max : range.min + beyond;
    }
    if (value < range.min) {
        const double beyond = std::fmod(range.min - value, width);
        return beyond == 0 ? range.min : range.max - beyond;
    }
    return value;
}

struct Evaluation {
    const csc_step& step;
    const csc_slots& in;
    csc_slots& out;

    bool operator()(const csc_matrix_step& matrix) const {
        const float* coefficient = matrix.coefficients.data();
        for (size_t j = 0; j < step.outputs.size(); j++) {
            double sum = 0;
            for (size_t i = 0; i < step.inputs.size(); i++)
                sum += double(*coefficient++) * in[i];
            if (matrix.offset)
                sum += *coefficient++;
            out[j] = float(matrix.wrap ? wrapped(sum, step.output_ranges[j]) : sum);
        }
        return true;
    }

    bool operator()(const csc_function_step& step_function) const {
        for (size_t j = 0; j < step.outputs.size(); j++)
            out[j] = step_function.law == csc_law::free
                         ? step_function.function(in[j])
                         : csc_law_value(step_function.law, step_function.inverse,
                                         step_function.parameter, in[j]);
        return true;
    }

    bool operator()(const csc_table_step& table) const {
        const auto& entries = *table.entries;
        const size_t last = entries.size() - 1;
        const double unit = 1.0 / (255 << table.fraction_bits);
        for (size_t j = 0; j < step.outputs.size(); j++) {
            const csc_range from = step.input_ranges[j], to = step.output_ranges[j];
            const float place = float((double(in[j]) - from.min) * double(last) / csc_width(from));
            double value;
            if (place >= float(last)) {
                value = entries[last];
            } else if (!(place > 0)) {
                value = entries[0];
            } else {
                const size_t k = size_t(place);
                const double part = place - double(k);
                value = (1 - part) * entries[k] + part * entries[k + 1];
            }
            out[j] = float(to.min + value * unit * (double(to.max) - to.min));
        }
        return true;
    }

    bool operator()(const csc_callback_step& callback) const {
        return callback.function(in.data(), out.data());
    }

    bool operator()(const csc_grid_step& grid) const;

    bool operator()(const csc_copy_step&) const {
        out = in;
        return true;
    }
};

// A place in a grid: the node below it on each axis and how far it lies towards the next one.
struct Cell {
    const int16_t* node;
    std::array<size_t, csc_max_channels> stride;
    std::array<float, csc_max_channels> part;
};

double blend_axes(const Cell& cell, const int16_t* node, size_t axis, size_t axes) {
    if (axis == axes)
        return *node;
    const double part = cell.part[axis];
    return (1 - part) * blend_axes(cell, node, axis + 1, axes) +
           part * blend_axes(cell, node + cell.stride[axis], axis + 1, axes);
}

// The tetrahedron that holds the place has the corners that one meets when one walks from the
// lowest to the highest node along the axes, the largest part first.
double blend_tetrahedron(const Cell& cell, const int16_t* node) {
    std::array<size_t, 3> order = {0, 1, 2};
    std::stable_sort(order.begin(), order.end(),
                     [&](size_t a, size_t b) { return cell.part[a] > cell.part[b]; });
    double sum = (1 - double(cell.part[order[0]])) * *node;
    for (size_t i = 0; i < 3; i++) {
        node += cell.stride[order[i]];
        const double next = i < 2 ? cell.part[order[i + 1]] : 0;
        sum += (cell.part[order[i]] - next) * *node;
    }
    return sum;
}

bool Evaluation::operator()(const csc_grid_step& grid) const {
    const size_t axes = step.inputs.size(), values = step.outputs.size();
    Cell cell{grid.entries->data(), {}, {}};
    size_t stride = values;
    for (size_t i = axes; i-- > 0; stride *= size_t(grid.nodes)) {
        const csc_range from = step.input_ranges[i];
        const float place =
            float((double(in[i]) - from.min) / (csc_width(from) / (grid.nodes - 1)));
        int node = 0;
        if (place >= float(grid.nodes - 1)) {
            node = grid.nodes - 2;
            cell.part[i] = 1;
        } else if (place >= 0) {
            node = int(place);
            cell.part[i] = place - float(node);
        }
        cell.stride[i] = stride;
        cell.node += stride * size_t(node);
    }
    const double unit = 1.0 / (255 << grid.fraction_bits);
    for (size_t j = 0; j < values; j++) {
        const csc_range to = step.output_ranges[j];
        const double value = axes == 3 ? blend_tetrahedron(cell, cell.node + j)
                                       : blend_axes(cell, cell.node + j, 0, axes);
        out[j] = float(to.min + value * unit * (double(to.max) - to.min));
    }
    return true;
}

} // namespace

bool csc_step_eval(const csc_step& step, csc_slots& slots) {
    csc_slots in{}, out{};
    for (size_t i = 0; i < step.inputs.size(); i++)
        in[i] = slots[size_t(step.inputs[i])];
    if (!std::visit(Evaluation{step, in, out}, step.work))
        return false;
    for (size_t j = 0; j < step.outputs.size(); j++) {
        const csc_range range = step.output_ranges[j];
        if (step.clamp)
            out[j] = out[j] >= range.min ? std::min(out[j], range.max) : range.min;
        slots[size_t(step.outputs[j])] = out[j];
    }
    return true;
}

bool csc_steps_eval(const csc_step_list& steps, csc_slots& slots) {
    for (const auto& step : steps)
        if (!csc_step_eval(*step, slots))
            return false;
    return true;
}
