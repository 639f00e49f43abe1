// Draws an image through a matrix. Five filters share one walk over the rows.
#pragma once

#include "albumist/screen/soft/quad_area.h"
#include "albumist/screen/vwd_int.h"

enum class vwd_filter {
    nearest,
    bilinear,
    box, // The mean of four samples in each pixel, for showing images smaller.
    mip_nearest,
    mip_bilinear, // These two mix two levels of a pyramid.
};

// One level of an image, or two neighbours. Their pixels are locked.
struct vwd_resample_source {
    const vwd_image* image = nullptr;
    const vwd_image* coarse = nullptr; // For the filters that mix: half the size of the other.
    int weight = 0;                    // Of the coarse one, out of 65536.
};

// Where the image's pixels show through the filter, in pixels of the image, and the part of it
// where nothing from beyond the edges mixes in.
struct vwd_filter_reach {
    vwd_real_rect outer;
    vwd_real_rect opaque;
};
vwd_filter_reach vwd_reach_of(vwd_filter filter, const vwd_image& image);

// Fills new pixels, whose first one is the output's (box.x0, box.y0). `matrix` maps the image's
// pixels to the output.
void vwd_resample(vwd_filter filter, const vwd_resample_source& source, const vwd_matrix& matrix,
                  const vwd_rect& box, uint32_t* pixels, int stride);
