// What the graphics state keeps between calls; only rxapi11/rip looks inside.
#pragma once

#include "rxapi11/rip/state.h"

#include <map>

struct rip_render_info {
    rip_render_info();

    struct Level {
        Ref<rip_gc> current;                     // state 0
        std::map<int32_t, Ref<rip_gc>> numbered; // the others
    };

    // The place of a numbered state in the top level; empty when there was none.
    Ref<rip_gc>& slot(int32_t number) {
        Level& level = levels.back();
        return number == 0 ? level.current : level.numbered[number];
    }
    void forget_derived() {
        paint = nullptr;
        stroke = nullptr;
        to_render_space = nullptr;
    }

    std::vector<Level> levels;
    pool_vector<rip_matrix> matrices;
    Ref<const Counted> default_font;

    // Made from the current state and matrix when they are first needed.
    Ref<const rip_paint> paint;
    Ref<const rip_stroke_style> stroke;
    Ref<csc_map> to_render_space;
    int32_t render_space = 0; // that they were made for
};
