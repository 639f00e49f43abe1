// The second stage: amounts of ink become dots of 1 to 8 bits, by a matrix of thresholds or by
// passing each dot's error on to its neighbours.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/printer/kvx/colour.h"

// What becomes of each sum from -256 to 255 (at its lowest nine bits): a dot, and the error that
// goes ahead, to the dot below, and to those before and after that one, in sixteenths.
struct kvx_diffusion_entry {
    int16_t ahead, below, below_before, below_after;
    uint8_t dot;
};
using kvx_diffusion_table = std::array<kvx_diffusion_entry, 512>;
kvx_diffusion_table kvx_make_diffusion_table(const kvx_mode& mode);

class kvx_halftone_stage {
public:
    kvx_halftone_stage(const kvx_files& files, const kvx_mode& mode, size_t width);

    // Takes a row in which the inks of a pixel lie side by side. Rows come in order.
    void convert(const uint8_t* row_of_inks, size_t row);
    // Until the next call.
    kvx_bytes dots_of(size_t ink);

private:
    void compare(const uint8_t* amounts, size_t ink, size_t row);
    struct diffusion;
    diffusion start_diffusion(const uint8_t* row_of_inks, size_t ink, size_t row);

    kvx_inks inks;
    size_t width;
    size_t bits;
    bool diffuses;
    kvx_densities densities;
    std::array<kvx_matrix, kvx_most_inks> matrices;
    kvx_diffusion_table table = {};
    std::array<pool_vector<int32_t>, kvx_most_inks>
        errors;                                           // for the next row, with room at its ends
    std::array<pool_vector<uint8_t>, kvx_most_inks> dots; // a byte each
    pool_vector<uint8_t> packed;
};
