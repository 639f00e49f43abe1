// Conversion steps: what colour maps are made of.
//
// A map works on eight slots, one for each channel. A step reads some slots, computes, and writes
// some slots. Steps are constants behind shared pointers, so the same step may sit in many maps;
// joining two lists drops the steps in the middle that undo each other.
#pragma once

#include "rxapi11/csc/map.h"

#include <array>
#include <functional>
#include <memory>
#include <variant>
#include <vector>

inline constexpr int csc_max_channels = 8;

using csc_slots = std::array<float, csc_max_channels>;
using csc_ranges = std::array<csc_range, csc_max_channels>;
using csc_channels = std::vector<int>;
using csc_table = std::shared_ptr<const pool_vector<int16_t>>;

// One row for each output: a coefficient for each input, then a constant when `offset` is set.
struct csc_matrix_step {
    bool offset;
    bool wrap; // outputs go round in their range, as hues do
    std::vector<float> coefficients;
};

enum class csc_law { free, power, lightness, srgb, rec709 };

// Each output is a function of the input in the same place. The library's own laws are known to
// undo each other; a free function is only called.
struct csc_function_step {
    csc_law law;
    bool inverse;
    double parameter; // the exponent of a power law
    std::function<float(float)> function;
};

// Entries count in 1 / (255 << fraction_bits) of the output range.
struct csc_table_step {
    csc_table entries;
    int fraction_bits;
};

// Rises from 0 to `csc_curve_top` over an input's range.
using csc_density_curve = std::array<uint16_t, 256>;
inline constexpr int csc_curve_top = 32768;

// All outputs come from one call. Where the density curve of an input is steep, tables that stand
// for the function are dense.
struct csc_callback_step {
    std::function<bool(const float* inputs, float* outputs)> function;
    std::vector<csc_density_curve> densities; // one for each input, or none
};

// A grid with the same number of nodes along each input; the first input varies slowest.
struct csc_grid_step {
    int nodes;
    csc_table entries;
    int fraction_bits;
};

struct csc_copy_step {};

struct csc_step {
    csc_channels inputs;
    csc_channels outputs;
    bool settled = false; // the input ranges are known
    csc_ranges input_ranges{};
    csc_ranges output_ranges{};
    int precision = 0;  // bits that the outputs need in compiled form, 8 to 12, or 0
    bool clamp = false; // outputs stay within their ranges
    // For each input the 8-bit code that a compiled grid puts exactly on a node, or -1.
    std::array<int, csc_max_channels> anchors{-1, -1, -1, -1, -1, -1, -1, -1};
    std::variant<csc_matrix_step, csc_function_step, csc_table_step, csc_callback_step,
                 csc_grid_step, csc_copy_step>
        work;

    template <typename T>
    const T* as() const {
        return std::get_if<T>(&work);
    }
};

using csc_step_list = std::vector<std::shared_ptr<const csc_step>>;

// The width of a range, never 0, so that it can be divided by.
inline double csc_width(csc_range range) {
    const double width = double(range.max) - range.min;
    return width != 0 ? width : 1;
}
inline bool operator==(csc_range a, csc_range b) {
    return a.min == b.min && a.max == b.max;
}

// A step without ranges in `ranges` keeps {0, 1}; a copy step takes those of its inputs.
csc_step csc_step_new(csc_channels inputs, csc_channels outputs,
                      std::span<const csc_range> output_ranges, int precision,
                      decltype(csc_step::work) work);
// The matrix that takes the given ranges linearly onto the targets.
csc_step csc_rescale_step(const csc_channels& channels, std::span<const csc_range> targets,
                          const csc_ranges& current);

float csc_law_value(csc_law law, bool inverse, double parameter, float x);
// False when a client function failed.
bool csc_step_eval(const csc_step& step, csc_slots& slots);
bool csc_steps_eval(const csc_step_list& steps, csc_slots& slots);

// Carries the ranges of the first `defined` channels through the steps and settles steps that have
// no input ranges yet. A step that reads a channel without a value is an error.
bool csc_propagate_ranges(Core& core, csc_step_list& steps, int defined, csc_ranges& ranges);

bool csc_steps_cancel(const csc_step& first, const csc_step& second);
csc_step_list csc_join_steps(const csc_step_list& first, const csc_step_list& second);

// Inverts the matrix of n rows in place; false when it is singular.
bool csc_invert_matrix(int n, std::span<double> matrix);
