// Where the pixels of a page lie in a picture, and how each of them is sampled.
//
// A pixel of the page is the average of a grid of samples, which are spread evenly over it. A
// sample is the nearest pixel of the picture or a blend of the four around it. Samples are found by
// going from one to the next in equal steps, always added one at a time: however a pixel is
// reached, its samples lie at exactly the same places.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/ira/image_style.h"
#include "rxapi11/ira/source.h"

#include <cstdint>

// A place in the picture; pixel (i, j) covers i to i + 1 and j to j + 1.
struct rot_point {
    double x, y;
};

inline void rot_step(rot_point& point, const rot_point& step) {
    point.x += step.x;
    point.y += step.y;
}
void rot_add_steps(rot_point& point, const rot_point& step, int64_t count);

// How the rows of the page run through the picture.
enum class rot_orientation { unknown, general, along_columns, along_rows };

struct rot_mapping {
    rip_matrix to_source; // pixels of the page to pixels of the picture
    rot_orientation orientation = rot_orientation::unknown;

    bool bilinear = false;
    int32_t grid_x = 1; // samples a pixel
    int32_t grid_y = 1;
    rot_point x_substep{}; // from a sample to the next on the row, and to the one below
    rot_point y_substep{};
    rot_point x_step{}; // from a pixel to the next
    rot_point y_step{};
    bool copies = false; // the pixels of a row are pixels of the picture as they are
};

// Makes the mapping for a part of the page. The orientation is found out once and then stays.
// False with an error pending when the picture is pressed flat.
bool rot_setup_mapping(Core& core, rot_mapping& mapping, const img_info& info,
                       const rip_matrix& user_matrix, const rip_image_style& style, float quality,
                       const pixel_box& band);

// Whether the picture surely covers the band.
bool rot_band_inside(const rot_mapping& mapping, const img_info& info, const pixel_box& band);

struct rot_scales {
    double x, y;
};
// The lengths that a matrix gives to a unit of each axis.
rot_scales rot_matrix_scales(const rip_matrix& matrix);
// The same, reduced to what a device of this quality (0 to 100) is worth.
rot_scales rot_matrix_scales(const rip_matrix& matrix, float quality);
