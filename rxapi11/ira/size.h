// How large a picture is and which way it stands: the one answer for everybody who asks.
//
// Readers turn what a file says into an `img_info` with these functions, and clients, scripts and
// layouts read sizes from it with `img_size_of`. So a photo is always drawn at the size that was
// announced for it.
#pragma once

#include "rxapi11/ira/source.h"

// How the rows of a file lie on the upright picture, numbered as cameras and TIFF files do it.
enum class img_orientation : uint8_t {
    upright = 1,
    mirrored,          // the first column is at the right
    upside_down,       // turned by 180 degrees
    flipped,           // the first row is at the bottom
    transposed,        // the first row is at the left
    turned_right,      // the first row is at the right, as from a camera held upright
    transposed_across, // the first row is at the right, read from the bottom
    turned_left,       // the first row is at the left, read from the bottom
};
// Anything that is no orientation is upright.
img_orientation img_read_orientation(uint32_t number);

// Takes the unit square of the upright picture to the pixels of the file. Sizes are fractions when
// the picture was decoded smaller than it is.
rip_matrix img_placement(img_orientation orientation, double width, double height);

struct img_resolution {
    double x, y; // pixels a millimetre
};
inline constexpr double img_dots_an_inch = 1 / 25.4;
// Resolutions that nothing can have count as missing. One axis stands in for the other, and 72 dots
// an inch for both.
img_resolution img_sound_resolution(double x, double y);

// As the picture stands upright.
struct img_size {
    int32_t width, height; // pixels
    double width_mm, height_mm;
    double x_resolution, y_resolution;
};
img_size img_size_of(const img_info& info);

// How many pixels of the picture, each way, the page has one pixel for; at least 1.
double img_wanted_reduction(const img_info& info, const img_access& access);

// "None", "Bilevel", "Associated" or "Unassociated".
const char* img_opacity_name(const img_info& info);
