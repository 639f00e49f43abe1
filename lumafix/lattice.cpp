#include "lumafix/lattice.h"

#include <functional>

namespace lumafix {

bool takes_every_colour(const TonixLutDesc& lattice) {
    if (lattice.inBits != 8 || lattice.channels != 3 ||
        (lattice.outBits != 8 && lattice.outBits != 16))
        return false;
    for (int axis = 0; axis < 3; ++axis) {
        const int16_t* nodes = lattice.nodes[axis];
        const int count = lattice.grid[axis];
        if (!nodes || count < 2 || count > 256 || nodes[0] != 0 || nodes[count - 1] != 255)
            return false;
        if (std::adjacent_find(nodes, nodes + count, std::greater_equal<>()) != nodes + count)
            return false;
    }
    return true;
}

size_t node_count(const TonixLutDesc& lattice) {
    return static_cast<size_t>(lattice.grid[0]) * static_cast<size_t>(lattice.grid[1]) *
           static_cast<size_t>(lattice.grid[2]);
}

} // namespace lumafix
