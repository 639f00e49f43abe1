// What a glyph run holds, for the two files that make and draw it.
#pragma once

#include <memory>
#include <vector>

#include "albumist/screen/glyph_run.h"
#include "albumist/screen/glyph_set.h"

// One for each font of the text.
struct vwd_run_font {
    vwd_matrix2 matrix;     // From the font's em to the screen.
    double scale_along = 1; // Of the baseline.
    int style = 0;
    bool transformed = false; // More than a size and a direction: each letter stands for itself.
    enum { level, upright, slanted } baseline = level;
    std::shared_ptr<vwd_glyph_set> set; // None when the letters have no extent.
};

// One for each character.
struct vwd_glyph_place {
    vwd_point at;
    int x = 0;
    int y = 0;
};

struct vwd_glyph_run {
    bool grey = false;
    std::vector<vwd_run_font> fonts;
    std::vector<vwd_glyph_place> places;
};
