// The text that the command `paths` draws: one instruction a line.
//
//     size 200 100            the picture, in pixels
//     edges smooth            or sampled
//     flatness 0.1            between curves and the lines drawn for them
//     colour 2060A0
//     fill odd_even           or nonzero_winding, winding_counting
//     stroke width 4 join round cap butt miter 10 dash 6 dash 3 offset 1 matrix 1 0 0 1
//     clip M 0 0 L 9 0 L 9 9 Z      what follows is painted inside of it
//     clip outside M ...            or outside
//     clip box 1 1 8 8
//     unclip                  forgets the last clip
//     path M 1 1 L 5 1 C 6 1 7 2 7 3 Z
//     raster 5 M ...          a glyph's bitmap in mode 0 to 6, or its alpha map with "smooth"
//
// M begins an outline, L draws a line and C a cubic curve, Z closes. Empty lines and lines that
// begin with # are skipped.
#pragma once

#include "rxapi11/general/path.h"
#include "rxapi11/general/stroke.h"

#include <iosfwd>
#include <optional>
#include <string>
#include <vector>

struct Clip {
    bool outside = false;
    std::optional<rip_box> box;
    Ref<rip_path> path; // when it is no box
};

struct Drawing {
    std::string text; // as it was written
    Ref<rip_path> path;
    Ref<rip_stroke_style> style = make_counted<rip_stroke_style>();
    std::vector<Clip> clips;
    std::optional<int> bitmap_mode;
    bool alpha_map = false;
    bool smooth = true;
    float flatness = 0.1f;
    unsigned colour = 0;
};

struct Description {
    int width = 100;
    int height = 100;
    std::vector<Drawing> drawings;
};

// Throws std::runtime_error that names the line.
Description read_description(std::istream& input);
