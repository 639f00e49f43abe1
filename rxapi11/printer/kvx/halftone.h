// The second stage: amounts of ink become dots of 1 to 8 bits, by a matrix of thresholds or by
// passing each dot's error on to its neighbours.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/printer/kvx/colour.h"

// What becomes of each sum from -256 to 255 (at its lowest nine bits): a dot, and the error that
// goes ahead and below, in sixteenths. `below` adds up three errors, each times 65536 as much as
// the one before: for the place behind the one under the dot, for that one, and for the next.
struct alignas(16) kvx_diffusion_entry {
    int64_t below;
    int32_t ahead;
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
    template <ptrdiff_t step>
    struct diffusion;
    template <typename... Begun>
    void diffuse(size_t row, size_t inks_left, Begun... begun);

    kvx_inks inks;
    size_t width;
    size_t bits;
    bool diffuses;
    kvx_densities densities;
    std::array<kvx_matrix, kvx_most_inks> matrices;
    kvx_diffusion_table table = {};
    // What the row wants of each ink, in sixteenths: its amounts, and errors of the row before.
    std::array<pool_vector<int16_t>, kvx_most_inks> sums;
    std::array<pool_vector<uint8_t>, kvx_most_inks> dots; // a byte each
    pool_vector<uint8_t> packed;
};
