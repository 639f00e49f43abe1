// Masks: the coverage of a small smooth path as a byte a pixel, all of it at once.
#pragma once

#include "rxapi11/ssc/scanner.h"

// Rows follow each other. Each begins with the column of its first covered pixel and the number of
// pixels from there to the last one, which is 0 for an empty row.
struct ssc_mask {
    static constexpr int32_t header = 2;
    static constexpr int32_t widest = 255;
    static constexpr int32_t padding = 32; // bytes behind the last row: rows are read in blocks

    int32_t pitch = 0; // of the rows
    pool_vector<uint8_t> bytes;
};

// Fills in the mask of an area that is no wider than the widest one. Shapes have no clips or range,
// and windings are not counted. Fails like ssc_aa_path_scanner_new.
bool ssc_make_mask(Core& core, const ssc_path_shape& shape, const ssc_area& area, ssc_mask& mask);
