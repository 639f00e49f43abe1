#include "rxapi11/csc/compile.h"

#include "rxapi11/csc/map_record.h"
#include "rxapi11/general/core.h"

#include <algorithm>

namespace {

// Finishes the pending operation. Results are rounded to the nearest 12-bit value when the next
// step needs full precision, and downwards otherwise.
bool csc_compile_flush(csc_compiler& compiler, bool clamp, bool full_precision) {
    if (std::holds_alternative<csc_pending_curves>(compiler.pending))
        csc_compile_curves_flush(compiler, clamp, full_precision);
    else if (std::holds_alternative<csc_pending_matrix>(compiler.pending))
        csc_compile_matrix_flush(compiler, clamp, full_precision, false);
    else if (std::holds_alternative<csc_pending_grid>(compiler.pending))
        return csc_compile_grid_flush(compiler, clamp);
    return true;
}

ptrdiff_t place(const csc_channels& channels, int channel) {
    const auto found = std::ranges::find(channels, channel);
    return found == channels.end() ? -1 : found - channels.begin();
}

// A copy between outputs of a pending grid only renames them.
bool fold_copy_into_grid(csc_pending_grid& grid, const csc_step& copy) {
    const auto given = [&](int channel) { return place(grid.outputs, channel) >= 0; };
    if (!std::ranges::all_of(copy.inputs, given) || !std::ranges::all_of(copy.outputs, given))
        return false;
    for (int& output : grid.outputs) {
        const ptrdiff_t source = place(copy.inputs, output);
        if (source >= 0)
            output = copy.outputs[size_t(source)];
        else if (place(copy.outputs, output) >= 0)
            output = -1;
    }
    return true;
}

bool csc_compile_copy_step(csc_compiler& compiler, const csc_step& copy) {
    auto* grid = std::get_if<csc_pending_grid>(&compiler.pending);
    if (grid && fold_copy_into_grid(*grid, copy))
        return true;
    if (!csc_compile_flush(compiler, false, false))
        return false;
    // Curves that change nothing but the channel; later curves merge into them.
    csc_pending_curves curves{{}, false};
    for (size_t i = 0; i < copy.inputs.size(); i++) {
        const int input = copy.inputs[i], output = copy.outputs[i];
        const int shift = 12 - compiler.bits[size_t(input)];
        auto values = std::make_shared<std::vector<float>>((csc_full >> shift) + 1);
        for (size_t j = 0; j < values->size(); j++)
            (*values)[j] = float(j << shift);
        curves.curves.push_back({input, output, compiler.chosen(input),
                                 compiler.next_chosen(output), shift, 0, false, false,
                                 std::move(values)});
    }
    compiler.pending = std::move(curves);
    return true;
}

bool csc_compile_step(csc_compiler& compiler, const csc_shared_step& step, bool boundary) {
    int bits = 0;
    for (const int channel : step->inputs)
        bits = std::max(bits, compiler.bits[size_t(channel)]);
    const bool full = bits == 12;

    if (step->as<csc_copy_step>())
        return csc_compile_copy_step(compiler, *step);
    if (step->as<csc_matrix_step>()) {
        if (!csc_compile_flush(compiler, false, full))
            return false;
        csc_compile_matrix_begin(compiler, step);
    } else if (step->as<csc_function_step>() || step->as<csc_table_step>()) {
        if (std::holds_alternative<csc_pending_curves>(compiler.pending)) {
            csc_compile_curves_merge(compiler, step);
            return true;
        }
        if (!csc_compile_flush(compiler, false, full))
            return false;
        csc_compile_curves_begin(compiler, step, boundary);
    } else {
        // Pending curves are left for the grid to take over.
        if (!std::holds_alternative<csc_pending_curves>(compiler.pending) &&
            !csc_compile_flush(compiler, true, true))
            return false;
        csc_compile_grid_begin(compiler, step, boundary);
    }
    return true;
}

bool compile_steps(csc_compiler& compiler, const csc_map& map) {
    bool boundary = true;
    for (const auto& step : map.steps) {
        if (!csc_compile_step(compiler, step, boundary))
            return false;
        for (const int channel : step->outputs)
            if (step->precision)
                compiler.bits[size_t(channel)] = std::clamp(step->precision, 8, 12);
        const bool full = step == map.steps.back() || step->precision == 12;
        const auto* matrix = step->as<csc_matrix_step>();
        boundary = (matrix && matrix->wrap) || step->clamp;
        if (matrix && matrix->wrap)
            csc_compile_matrix_flush(compiler, false, full, true);
        else if (step->clamp && !csc_compile_flush(compiler, true, full))
            return false;
        compiler.stage++;
    }
    if (auto* grid = std::get_if<csc_pending_grid>(&compiler.pending))
        for (int& output : grid->outputs)
            if (output >= map.output.count)
                output = -1;
    return csc_compile_flush(compiler, false, false);
}

} // namespace

std::optional<csc_operation_list> csc_compile_map(Core& core, const csc_map& map) {
    csc_compiler compiler{core, csc_analyse_ranges(map), 0, {}, {}, {}};
    compiler.bits.fill(8);
    if (!compile_steps(compiler, map)) {
        error_issue(core, 1302020);
        return std::nullopt;
    }
    return std::move(compiler.operations);
}
