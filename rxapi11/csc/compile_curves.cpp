// Steps that act on each channel by itself become one table for each channel, however many they
// are.
#include "rxapi11/csc/compile.h"

#include <algorithm>
#include <cmath>

namespace {

// The same sizes as in the table of the step: values in 1 / 4080 of the output range.
double table_value(const csc_table_step& table, double place) {
    const auto& entries = *table.entries;
    const double unit = 16.0 / (1 << table.fraction_bits);
    const size_t last = entries.size() - 1;
    if (!(place > 0))
        return unit * entries[0];
    if (place >= double(last))
        return unit * entries[last];
    const size_t k = size_t(place);
    const double part = place - double(k);
    return unit * (entries[k] * (1 - part) + entries[k + 1] * part);
}

float function_value(const csc_function_step& function, double x, csc_range to) {
    const float value =
        function.law == csc_law::free
            ? function.function(float(x))
            : csc_law_value(function.law, function.inverse, function.parameter, float(x));
    const double scaled = csc_full * (double(value) - to.min) / csc_width(to);
    return std::isnan(scaled) ? 0 : float(std::clamp(scaled, -32767.0, 32767.0));
}

// The table of one channel: a value for each code that occurs.
void csc_curve_sample_function(csc_pending_curve& curve, const csc_function_step& function,
                               csc_range measured) {
    const int last = csc_full >> curve.shift;
    const double low = curve.from.min, width = csc_width(curve.from);
    // No value of a channel lies further out than 16 bits reach.
    const auto code = [&](double value) {
        const double reach = 32767 >> curve.shift;
        return int(std::nearbyint(std::clamp(last * (value - low) / width, -reach, reach)));
    };
    const int first = std::min(code(measured.min), code(measured.max));
    const int end = std::max(code(measured.min), code(measured.max));
    const double tolerance = std::fabs(width) / 2550;
    curve.offset = -(first * (1 << curve.shift));
    curve.partial = std::fabs(low - measured.min) > tolerance ||
                    std::fabs(curve.from.max - measured.max) > tolerance;
    for (int i = first; i <= end; i++)
        curve.values->push_back(function_value(function, low + double(i) / last * width, curve.to));
}

void csc_curve_sample_table(csc_pending_curve& curve, const csc_table_step& table,
                            csc_range table_range) {
    const int last = csc_full >> curve.shift;
    const double entries = double(table.entries->size() - 1);
    const bool spans = curve.from == table_range;
    for (int i = 0; i <= last; i++) {
        double part = double(i) / last;
        if (!spans)
            part = (curve.from.min + part * csc_width(curve.from) - table_range.min) /
                   csc_width(table_range);
        curve.values->push_back(float(table_value(table, part * entries)));
    }
}

// The curve of one channel of a step.
csc_pending_curve make_curve(const csc_compiler& compiler, const csc_step& step, size_t i,
                             csc_range measured) {
    const int input = step.inputs[i], output = step.outputs[i];
    csc_pending_curve curve{input,
                            output,
                            compiler.chosen(input),
                            compiler.next_chosen(output),
                            12 - compiler.bits[size_t(input)],
                            0,
                            false,
                            false,
                            std::make_shared<std::vector<float>>()};
    if (const auto* table = step.as<csc_table_step>())
        csc_curve_sample_table(curve, *table, step.input_ranges[i]);
    else
        csc_curve_sample_function(curve, *step.as<csc_function_step>(), measured);
    return curve;
}

// Passes the values of a curve through a further step.
void csc_curve_apply_step(const csc_compiler& compiler, csc_pending_curve& curve,
                          const csc_step& step, size_t i) {
    const csc_range from = compiler.chosen(step.inputs[i]);
    const csc_range to = compiler.next_chosen(step.outputs[i]);
    const auto* table = step.as<csc_table_step>();
    const csc_range table_range = step.input_ranges[i];
    for (float& value : *curve.values) {
        if (table) {
            const double x = curve.to.min + double(value) / csc_full * csc_width(curve.to);
            value = float(table_value(*table, double(table->entries->size() - 1) *
                                                  (x - table_range.min) / csc_width(table_range)));
        } else {
            const double x = from.min + double(value) / csc_full * csc_width(from);
            value = function_value(*step.as<csc_function_step>(), x, to);
        }
    }
    curve.to = to;
    curve.merged = true;
}

// Whether a curve changes nothing that the codes of its channel can show.
bool is_identity(const csc_pending_curve& curve) {
    const auto& values = *curve.values;
    if (curve.input != curve.output || curve.offset != 0)
        return false;
    const int half = (1 << curve.shift) >> 1;
    for (size_t i = 0; i < values.size(); i++) {
        const int code = int(i);
        if (curve.merged ? (int(std::nearbyint(values[i] + float(half))) >> curve.shift) != code
                         : values[i] != float(code << curve.shift))
            return false;
    }
    return true;
}

struct CurvesOperation : csc_operation {
    struct Curve {
        int shift;
        int offset; // with half a code for rounding
        std::shared_ptr<const std::vector<int16_t>> table;
    };
    csc_channels inputs, outputs;
    std::vector<Curve> curves;

    void run(csc_block& block) const override {
        for (size_t j = 0; j < curves.size(); j++)
            run_curve(curves[j], block.plane[inputs[j]], block.spare[j], block.count);
        deliver(block, outputs);
    }

    static void run_curve(const Curve& curve, const int16_t* input, int16_t* __restrict output,
                          int count) {
        const int16_t* table = curve.table->data();
        const int last = int(curve.table->size()) - 1, shift = curve.shift, offset = curve.offset;
        for (int p = 0; p < count; p++)
            output[p] = table[std::clamp((input[p] + offset) >> shift, 0, last)];
    }
};

std::shared_ptr<const std::vector<int16_t>> integer_table(const std::vector<float>& values,
                                                          bool clamp, bool full_precision) {
    auto table = std::make_shared<std::vector<int16_t>>(values.size());
    std::ranges::transform(values, table->begin(), [&](float value) {
        const float whole = full_precision ? std::nearbyint(value) : std::floor(value);
        return int16_t(clamp ? std::clamp(whole, 0.0f, float(csc_full))
                             : std::clamp(whole, -32768.0f, 32767.0f));
    });
    return table;
}

} // namespace

void csc_compile_curves_begin(csc_compiler& compiler, const csc_shared_step& step, bool boundary) {
    const csc_stage& stage = compiler.stages[compiler.stage];
    csc_pending_curves pending{{}, boundary};
    // Channels with the same ranges on both sides share one table over all that they measure.
    const auto alike = [&](size_t i) {
        return compiler.chosen(step->inputs[i]) == compiler.chosen(step->inputs[0]) &&
               compiler.next_chosen(step->outputs[i]) == compiler.next_chosen(step->outputs[0]) &&
               compiler.bits[size_t(step->inputs[i])] == compiler.bits[size_t(step->inputs[0])];
    };
    csc_range measured = stage.measured[size_t(step->inputs[0])];
    for (size_t i = 1; i < step->inputs.size(); i++) {
        if (!alike(i))
            continue;
        const csc_range other = stage.measured[size_t(step->inputs[i])];
        measured = {std::min(measured.min, other.min), std::max(measured.max, other.max)};
    }
    for (size_t i = 0; i < step->inputs.size(); i++) {
        if (i > 0 && alike(i)) {
            pending.curves.push_back(pending.curves[0]);
            pending.curves[i].input = step->inputs[i];
            pending.curves[i].output = step->outputs[i];
        } else {
            pending.curves.push_back(make_curve(
                compiler, *step, i, i ? stage.measured[size_t(step->inputs[i])] : measured));
        }
    }
    compiler.pending = std::move(pending);
}

void csc_compile_curves_merge(csc_compiler& compiler, const csc_shared_step& step) {
    auto& curves = std::get<csc_pending_curves>(compiler.pending).curves;
    if (step->inputs != step->outputs || std::ranges::any_of(curves, [](const auto& curve) {
            return curve.input != curve.output;
        })) {
        csc_compile_curves_flush(compiler, false, false);
        csc_compile_curves_begin(compiler, step, false);
        return;
    }
    for (size_t i = 0; i < step->inputs.size(); i++) {
        const auto found = std::ranges::find(curves, step->inputs[i], &csc_pending_curve::output);
        if (found != curves.end()) {
            if (found->values.use_count() > 1)
                found->values = std::make_shared<std::vector<float>>(*found->values);
            csc_curve_apply_step(compiler, *found, *step, i);
        } else {
            curves.push_back(
                make_curve(compiler, *step, i,
                           compiler.stages[compiler.stage].measured[size_t(step->inputs[i])]));
        }
    }
}

void csc_compile_curves_flush(csc_compiler& compiler, bool clamp, bool full_precision) {
    const auto pending = std::get<csc_pending_curves>(std::move(compiler.pending));
    compiler.pending = std::monostate();
    auto operation = std::make_unique<CurvesOperation>();
    const std::vector<float>* last = nullptr;
    for (const auto& curve : pending.curves) {
        if (is_identity(curve))
            continue;
        const int half = (1 << curve.shift) >> 1;
        auto table = curve.values.get() == last
                         ? operation->curves.back().table
                         : integer_table(*curve.values, clamp, full_precision);
        last = curve.values.get();
        operation->inputs.push_back(curve.input);
        operation->outputs.push_back(curve.output);
        operation->curves.push_back({curve.shift, curve.offset + half, std::move(table)});
    }
    if (!operation->curves.empty())
        compiler.operations.push_back(std::move(operation));
}
