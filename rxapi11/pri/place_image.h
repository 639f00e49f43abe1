// Puts the picture of a page onto a sheet of paper: which paper of the printer, which way round,
// and where on it.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/general/geometry.h"

#include <span>
#include <string>

// A paper that a printer offers, upright as it is listed, in millimetres. The printable area counts
// from the left and bottom edges.
struct pri_paper {
    float width, height;
    float left, bottom, right, top;
    std::string type; // such as "glossy", or empty
};

struct pri_placement {
    static constexpr int no_paper_fits = -1;
    static constexpr int best_is_absent = -2;

    int paper = no_paper_fits; // its index, or one of the above: then the rest stays unset
    int width = 0;             // of the picture, in pixels
    int height = 0;
    int x_offset = 0; // of its first pixel from the paper's top left corner
    int y_offset = 0;
    rip_matrix matrix; // millimetres of the page to pixels of the picture
};

// Reads the image area and the parameters "paper_width", "paper_height", "paper_orientation",
// "center_image", "paper_type", "demand_paper" and "scale_to_fit". `avoid` and `present` may mark
// papers that are better left alone and those that lie in the printer. False with an error pending
// when a parameter is wrong.
bool pri_place_image(Core& core, pri_placement& placement, float x_resolution, float y_resolution,
                     std::span<const pri_paper> papers, std::span<const bool> avoid = {},
                     std::span<const bool> present = {});
// Reports that no paper fits; answers false.
bool pri_placement_error(Core& core);
