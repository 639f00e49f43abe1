// Colour maps as clients hold them.
#pragma once

#include "rxapi11/csc/map.h"
#include "rxapi11/rxapi11.h"

struct RX_Cmap final : Counted {
    explicit RX_Cmap(Ref<csc_map> map) : map(std::move(map)) {}
    const Ref<csc_map> map;
};
