// Making colour maps step by step.
//
// Make a map, say what its two sides are, add its steps in order and finish it; after that it may
// be used and shared, and is not changed any more. Ranges that are given with a step say which
// values of an output stand for nothing and for everything; `precision` is the number of bits (8 to
// 12) that the outputs need when pixels are converted.
//
// When memory runs out these functions throw std::bad_alloc; other failures are an empty reference
// or false with an error pending.
#pragma once

#include "rxapi11/csc/map.h"

#include <functional>

Ref<csc_map> csc_new_map(Core& core, int input_count, int output_count);

void csc_set_input_space(csc_map& map, int space);
void csc_set_input_space_named(csc_map& map, std::string_view name,
                               std::span<const csc_range> ranges);
void csc_set_output_space(csc_map& map, int space);
void csc_set_output_name(csc_map& map, std::string_view name);
// The ranges of what the last step writes.
void csc_set_output_ranges(csc_map& map, std::span<const csc_range> ranges);

// Each output is the function of the input in the same place.
void csc_add_function_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs,
                           std::function<float(float)> function,
                           std::span<const csc_range> output_ranges, int precision,
                           bool clamp = false);
// x to the power of `exponent`, or of 1 / exponent when `inverse` is set.
void csc_add_gamma_step(csc_map& map, std::span<const int> channels, float exponent, bool inverse,
                        int precision);
// One table for all channels. Entries count in 1 / (255 << fraction_bits) of the output range.
void csc_add_table_step(csc_map& map, std::span<const int> channels,
                        std::span<const int16_t> entries, int fraction_bits,
                        std::span<const csc_range> output_ranges, int precision);
// Coefficients stand row by row, one row for each output; when each row has one more than there are
// inputs, the last is a constant. With `wrap` outputs go round in their range, as hues do.
void csc_add_matrix_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs,
                         std::span<const float> coefficients,
                         std::span<const csc_range> output_ranges, int precision,
                         bool clamp = false, bool wrap = false);
// All outputs from one call of a function, which answers false when it fails. What the function
// holds is released with the last map that uses the step.
void csc_add_callback_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs,
                           std::function<bool(const float*, float*)> function,
                           std::span<const csc_range> output_ranges, int precision,
                           bool clamp = false);
// A grid of values, one for each output at each node; the first input varies slowest.
void csc_add_grid_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs,
                       int nodes, std::span<const int16_t> values, int fraction_bits,
                       std::span<const csc_range> output_ranges, int precision, bool clamp = false);
void csc_add_copy_step(csc_map& map, std::span<const int> inputs, std::span<const int> outputs);

// Takes the present ranges of the channels linearly onto the targets.
bool csc_rescale_outputs(Core& core, csc_map& map, std::span<const int> channels,
                         std::span<const csc_range> targets);

bool csc_finish_map(Core& core, csc_map& map);

// A client's colour function gets the first three of the values it uses and writes one value for
// each output that it gives.
using csc_client_function = std::function<bool(float, float, float, float* outputs)>;

// A map whose only step calls a client's function. The masks tell which channels the function uses
// and gives; other channels pass through.
Ref<csc_map> csc_new_function_map(Core& core, int input_count, std::span<const bool, 4> inputs,
                                  std::span<const bool, 4> outputs, csc_client_function function);
// Tells where a client's function needs a dense table: for each input that it uses, a curve that
// rises from 0 to 1 over the range and is steep there. The ranges are those of the function's
// outputs.
void csc_prepend_channel_curves(csc_map& map, const std::function<float(int, float)>& curve,
                                std::span<const csc_range> output_ranges);

// The map followed, or preceded, by the standard conversion that makes it end, or begin, in a
// standard space.
Ref<csc_map> csc_map_to_standard(Core& core, csc_map& map, int space);
Ref<csc_map> csc_map_from_standard(Core& core, csc_map& map, int space);

// Loads a map as `csc_load_map` does, with a choice of what a profile with several conversions
// should do (icc/load.h names the flags). `exact` tells whether it does just that.
Ref<csc_map> csc_load_map_select(Core& core, std::string_view file, uint32_t selection,
                                 bool& exact);

// The white of the library's XYZ values.
std::span<const float, 3> csc_xyz_white();
