// The part of a picture that some rows of the page are made from.
#pragma once

#include "rxapi11/rot/mapping.h"

#include <array>

// First pixel and the one after the last.
struct rot_range {
    int32_t begin, end;
};

// A parallelogram around the samples.
struct rot_footprint {
    std::array<rot_point, 4> corners; // around it

    // The footprint of `across` samples a row and `down` rows of samples.
    static rot_footprint of(const rot_mapping& mapping, rot_point first, int64_t across,
                            int64_t down);

    // The rows and columns of pixels that samples need, with their neighbours and one more on each
    // side, as far as they belong to a picture of this size.
    rot_range rows(int32_t height) const;
    rot_range columns(int32_t row, int32_t width) const;
};
