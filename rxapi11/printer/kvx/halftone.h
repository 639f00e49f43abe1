// The second stage: amounts of ink become dots of 1 to 8 bits, by a matrix of thresholds or by
// passing each dot's error on to its neighbours.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/printer/kvx/colour.h"

// A dot, and the part of its error that goes on to the next one, in sixteenths.
struct kvx_dot {
    int16_t ahead;
    uint16_t level;
};
// What becomes of each sum from -256 to 255 (at its lowest nine bits).
struct alignas(16) kvx_diffusion_entry : kvx_dot {};
using kvx_diffusion_table = std::array<kvx_diffusion_entry, 512>;
kvx_diffusion_table kvx_make_diffusion_table(const kvx_mode& mode);

class kvx_halftone_stage {
public:
    kvx_halftone_stage(const kvx_files& files, const kvx_mode& mode, size_t width);

    // Takes a row of inks as the colour stage makes it. Rows come in order.
    void convert(const uint8_t* amounts, size_t row);
    // Until the next call.
    kvx_bytes dots_of(size_t ink) const { return packed[ink]; }

private:
    void compare(const uint8_t* amounts, size_t ink, size_t row);
    void diffuse(const uint8_t* amounts, size_t row);
    template <size_t places, size_t turn>
    void diffuse_four(const uint8_t* amounts, size_t first_ink);
    void share_errors(size_t row);
    template <size_t bits>
    void pack();

    kvx_inks inks;
    size_t width;
    size_t bits;
    bool diffuses;
    kvx_densities densities;
    std::array<kvx_matrix, kvx_most_inks> matrices;
    kvx_diffusion_table table = {};
    // Rows in which the inks of a pixel lie side by side, as in the row of amounts.
    pool_vector<kvx_dot> dots;
    pool_vector<int16_t> errors;
    pool_vector<int16_t> shares; // what the next row gets of them, in sixteenths
    std::array<pool_vector<uint8_t>, kvx_most_inks> packed;
};
