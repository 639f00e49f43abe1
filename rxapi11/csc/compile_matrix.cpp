// Matrices on 12-bit values.
#include "rxapi11/csc/compile.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {

enum class Limit { none, clamp, wrap };

// Adding and taking away this number leaves the nearest integer, ties to even, and until it is
// taken away that integer stands in the low bits of the sum.
constexpr double integer_magic = 6755399441055744.0; // 1.5 * 2^52

template <bool Nearest>
inline int16_t to_integer(double value) {
    const double sum = value + integer_magic;
    int64_t integer = std::bit_cast<int64_t>(sum);
    if constexpr (!Nearest)
        integer -= sum - integer_magic > value ? 1 : 0;
    return int16_t(integer);
}

template <int Inputs, bool Nearest>
void matrix_row(const double* row, const int16_t* const* inputs, int16_t* __restrict output,
                int count) {
    for (int p = 0; p < count; p++) {
        double sum = row[Inputs];
        for (int i = 0; i < Inputs; i++)
            sum += row[i] * inputs[i][p];
        output[p] = to_integer<Nearest>(sum);
    }
}

template <bool Nearest>
void matrix_row(const std::vector<double>& row, const int16_t* const* inputs, Limit limit,
                int16_t* output, int count) {
    const size_t used = row.size() - 1;
    for (int p = 0; p < count; p++) {
        double sum = row[used];
        for (size_t i = 0; i < used; i++)
            sum += row[i] * inputs[i][p];
        if (limit == Limit::wrap)
            output[p] = to_integer<Nearest>(sum + 8) & 0xff0;
        else if (limit == Limit::clamp)
            output[p] = to_integer<Nearest>(sum >= 0 ? std::min(sum, double(csc_full)) : 0);
        else
            output[p] = to_integer<Nearest>(sum);
    }
}

struct MatrixOperation : csc_operation {
    csc_channels inputs, outputs;
    std::vector<std::vector<double>> rows; // coefficients of the inputs, then a constant
    Limit limit;
    bool nearest;

    void run(csc_block& block) const override {
        const int16_t* planes[csc_max_channels];
        for (size_t i = 0; i < inputs.size(); i++)
            planes[i] = block.plane[inputs[i]];
        for (size_t j = 0; j < rows.size(); j++)
            run_row(rows[j], planes, block.spare[j], block.count);
        deliver(block, outputs);
    }

    void run_row(const std::vector<double>& row, const int16_t* const* planes, int16_t* output,
                 int count) const {
        if (inputs.size() == 3 && limit == Limit::none) {
            if (nearest)
                matrix_row<3, true>(row.data(), planes, output, count);
            else
                matrix_row<3, false>(row.data(), planes, output, count);
        } else if (nearest) {
            matrix_row<true>(row, planes, limit, output, count);
        } else {
            matrix_row<false>(row, planes, limit, output, count);
        }
    }
};

// A step's rows between 12-bit values of the chosen ranges, each with a constant at its end.
std::vector<std::vector<double>> scaled_rows(const csc_pending_matrix& pending) {
    const auto& matrix = *pending.step->as<csc_matrix_step>();
    const size_t count = pending.from.size();
    const float* coefficient = matrix.coefficients.data();
    std::vector<std::vector<double>> rows;
    for (const csc_range to : pending.to) {
        std::vector<double> row(coefficient, coefficient + count + matrix.offset);
        coefficient += row.size();
        row.resize(count + 1);
        const double width = csc_width(to);
        for (size_t i = 0; i < count; i++) {
            row[count] += pending.from[i].min * row[i];
            row[i] *= csc_width(pending.from[i]) / width;
        }
        row[count] = csc_full * (row[count] - to.min) / width;
        rows.push_back(std::move(row));
    }
    return rows;
}

// Whether an output keeps what its own channel holds already.
bool passes_through(const std::vector<double>& row, const csc_channels& inputs, int output) {
    double difference = std::fabs(row.back());
    for (size_t i = 0; i < inputs.size(); i++)
        difference += std::fabs((inputs[i] == output) - row[i]);
    return difference <= 1.0 / csc_full;
}

} // namespace

void csc_compile_matrix_begin(csc_compiler& compiler, const csc_shared_step& step) {
    csc_pending_matrix pending{step, {}, {}};
    for (const int channel : step->inputs)
        pending.from.push_back(compiler.chosen(channel));
    for (const int channel : step->outputs)
        pending.to.push_back(compiler.next_chosen(channel));
    compiler.pending = std::move(pending);
}

void csc_compile_matrix_flush(csc_compiler& compiler, bool clamp, bool full_precision, bool wrap) {
    const auto pending = std::get<csc_pending_matrix>(std::move(compiler.pending));
    compiler.pending = std::monostate();
    const csc_step& step = *pending.step;
    auto rows = scaled_rows(pending);

    auto operation = std::make_unique<MatrixOperation>();
    operation->limit = wrap ? Limit::wrap : clamp ? Limit::clamp : Limit::none;
    operation->nearest = full_precision;
    for (size_t j = 0; j < rows.size(); j++) {
        if (passes_through(rows[j], step.inputs, step.outputs[j]))
            continue;
        operation->outputs.push_back(step.outputs[j]);
        operation->rows.push_back({});
    }
    if (operation->outputs.empty())
        return;

    const double least = 1.0 / csc_full / double(rows.size());
    for (size_t i = 0; i <= step.inputs.size(); i++) {
        const bool constant = i == step.inputs.size();
        bool matters = false;
        for (size_t j = 0; j < rows.size(); j++)
            matters |= !passes_through(rows[j], step.inputs, step.outputs[j]) &&
                       std::fabs(rows[j][i]) > least;
        if (!matters && !constant)
            continue;
        if (!constant)
            operation->inputs.push_back(step.inputs[i]);
        size_t kept = 0;
        for (size_t j = 0; j < rows.size(); j++)
            if (!passes_through(rows[j], step.inputs, step.outputs[j]))
                operation->rows[kept++].push_back(matters ? double(float(rows[j][i])) : 0);
    }
    compiler.operations.push_back(std::move(operation));
}
