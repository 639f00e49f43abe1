// The paths that both rasterisers draw.
#pragma once

#include "rxapi11/general/path.h"
#include "rxapi11/general/stroke.h"

#include <vector>

struct Scene {
    int width = 0;
    int height = 0;
    std::vector<Ref<rip_path>> paths; // painted one after the other
    Ref<rip_stroke_style> stroke;     // empty for areas
};

Scene blob();         // one wavy outline of 1,000 curves and lines
Scene small_shapes(); // 10,000 triangles, squares and drops
Scene glyphs();       // a page of text as outlines
Scene hairlines();    // thin strokes across the page
