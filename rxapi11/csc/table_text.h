// Colour conversions as text files.
//
// A header names the spaces and sizes; a body follows with a curve for each input channel, a grid
// of output values, and standard conversions to make before and after them. The program's automatic
// photo correction writes such files, and people make them by hand. Below 132 bytes they are
// taken for damaged profiles.
#pragma once

#include "rxapi11/csc/step.h"

#include <string>

struct csc_table_text {
    int inputs = 0, outputs = 0, nodes = 0;
    std::string input_name, output_name;
    int input_space = 0, output_space = 0; // 0 when the name is no standard space

    csc_ranges input_bounds, output_bounds;
    std::vector<csc_range> black_white; // black as `min`, white as `max`; empty when not given
    bool has_input_bounds = false, has_output_bounds = false;

    // Standard conversions before and after the curves and the grid; 0 when not given.
    int before_in = 0, before_out = 0, after_in = 0, after_out = 0;

    // Both in 1/16 of the 8-bit values that the file holds.
    std::vector<std::vector<int16_t>> curves;
    std::vector<int16_t> grid;
};

// Reads a text; the name is for error texts. False with an error pending when it is faulty.
bool csc_parse_csc(Core& core, std::string_view name, std::string_view text, csc_table_text& table);

// The map that a text describes.
Ref<csc_map> csc_read_csc(Core& core, std::string_view name, std::string_view text);
