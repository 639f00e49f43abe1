// Colour maps from functions of a client or a script, with the colour spaces on both sides.
#pragma once

#include "rxapi11/csc/build.h"

#include <array>
#include <string>

struct csc_client_side {
    int space = 0; // a standard space; without one the name and the ranges count
    std::string name;
    std::array<bool, 4> channels{}; // that the function uses or gives
    std::array<csc_range, 4> ranges{{{0, 1}, {0, 1}, {0, 1}, {0, 1}}};
};

// The curve may be none, see csc_prepend_channel_curves.
Ref<csc_map> csc_make_client_map(Core& core, const csc_client_side& input,
                                 const csc_client_side& output, csc_client_function function,
                                 const std::function<float(int, float)>& curve);
