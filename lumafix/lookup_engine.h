// Colours through a lattice: each pixel falls into a cell of the lattice, the cell is cut into six
// tetrahedra, and the four corners of the pixel's own tetrahedron are mixed by integer weights that
// sum to 1024.
#pragma once

#include "lumafix/lumafix.h"

#include <cstddef>
#include <vector>

namespace lumafix {

// For each axis and each input value from min(0, first node) to the last node: the cell it falls
// into and how far into it, in units of 1/1024.
struct TonixLutTables {
    std::vector<int16_t> fraction[3];
    std::vector<int16_t> index[3];
};

int16_t TonixBuildLutTables(const TonixLutDesc& lattice, TonixLutTables& tables);

// Steps are from pixel to pixel, in samples. Every input sample must lie between the first and the
// last node of its axis.
int16_t TonixInterpolateLut(const void* source, void* destination, size_t count,
                            ptrdiff_t source_step, ptrdiff_t destination_step,
                            const TonixLutTables& tables, const TonixLutDesc& lattice);

} // namespace lumafix
