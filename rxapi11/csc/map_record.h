// What a colour map consists of.
#pragma once

#include "rxapi11/csc/step.h"

#include <string>

class csc_converter;

// One end of a map: a standard space or a free name, and what its channels range over.
struct csc_side {
    int count;
    int space = csc_none;
    std::string name{};
    csc_ranges ranges{};
};

struct csc_map : PoolObject {
    csc_map(int input_count, int output_count);
    ~csc_map();

    mutable int32_t references = 0;
    csc_side input;
    csc_side output;
    std::array<float, 3> black{};
    std::array<float, 3> white{};
    bool standard = false; // the cached conversion between two standard spaces
    csc_step_list steps;
    std::unique_ptr<csc_converter> converter; // made when the first pixels come
};

// Whether each output depends on the input in the same place and on nothing else.
bool csc_maps_channels_alone(const csc_map& map);

inline void csc_add_step(csc_map& map, csc_step step) {
    map.steps.push_back(std::make_shared<const csc_step>(std::move(step)));
}
