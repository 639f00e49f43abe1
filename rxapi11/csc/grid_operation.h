// A compiled grid of values and the kernels that look colours up in it.
#pragma once

#include "rxapi11/csc/convert.h"

struct csc_grid_operation : csc_operation {
    // Where an input's code lies: the node below, as a distance in the table, and how far it lies
    // towards the next node, from 0 to 255. Codes have one place more at either end, for values
    // that left the range.
    struct Place {
        int32_t node;
        int32_t part;
    };
    struct Axis {
        int channel;
        int32_t stride;
        std::array<Place, 258> places;
    };

    std::vector<Axis> axes;
    csc_channels outputs;
    size_t lanes; // values of a node: the outputs, filled up to a multiple of four
    // One more node than the grid has follows it along each axis, so that a blend with a weight of
    // 0 may read there.
    pool_vector<int16_t> nodes;
    std::array<int16_t, 8> low, high; // each output's limits
    bool tetrahedral = false;

    void run(csc_block& block) const override;
};
