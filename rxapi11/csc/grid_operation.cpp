#include "rxapi11/csc/grid_operation.h"

#include "rxapi11/csc/lanes.h"

#include <algorithm>

namespace {

using Place = csc_grid_operation::Place;
using Axis = csc_grid_operation::Axis;

inline Place find_place(const Axis& axis, int value) {
    const int code = value < 0 ? 0 : value > csc_full ? 257 : ((value + 8) >> 4) + 1;
    return axis.places[size_t(code)];
}

// Blends along one axis after the other, the first input last.
template <size_t Axes>
inline csc_lanes blend_axes(const int16_t* node, const Axis* axes, const Place* places) {
    if constexpr (Axes == 0) {
        return csc_lanes::load(node);
    } else {
        return csc_blend(blend_axes<Axes - 1>(node, axes + 1, places + 1),
                         blend_axes<Axes - 1>(node + axes->stride, axes + 1, places + 1),
                         csc_weights(256 - places->part, places->part));
    }
}

struct Multilinear {
    template <size_t Axes>
    static csc_lanes value(const int16_t* node, const Axis* axes, const Place* places) {
        return blend_axes<Axes>(node, axes, places);
    }
};

struct Tetrahedral {
    // Walks from the lowest node of the cell to the highest, along the axis with the largest part
    // first; the four nodes on the way hold the place between them.
    template <size_t Axes>
    static csc_lanes value(const int16_t* node, const Axis* axes, const Place* places) {
        int x = places[0].part, y = places[1].part, z = places[2].part;
        int32_t along_x = axes[0].stride, along_y = axes[1].stride, along_z = axes[2].stride;
        const int32_t far = along_x + along_y + along_z;
        const auto order = [](int& a, int& b, int32_t& along_a, int32_t& along_b) {
            const bool swap = a < b;
            const int greater = swap ? b : a, less = swap ? a : b;
            const int32_t first = swap ? along_b : along_a, second = swap ? along_a : along_b;
            a = greater, b = less, along_a = first, along_b = second;
        };
        order(x, y, along_x, along_y);
        order(y, z, along_y, along_z);
        order(x, y, along_x, along_y);
        return csc_blend(csc_lanes::load(node), csc_lanes::load(node + along_x),
                         csc_weights(256 - x, x - y), csc_lanes::load(node + along_x + along_y),
                         csc_lanes::load(node + far), csc_weights(y - z, z));
    }
};

// Computes up to four outputs, from `first` on.
template <typename Kernel, size_t Axes>
void run_lanes(const csc_grid_operation& grid, csc_block& block, size_t first) {
    const Axis* axes = grid.axes.data();
    const csc_lanes low = csc_lanes::load(&grid.low[first]);
    const csc_lanes high = csc_lanes::load(&grid.high[first]);
    const size_t used = std::min<size_t>(grid.outputs.size() - first, 4);
    const int16_t* inputs[Axes];
    for (size_t i = 0; i < Axes; i++)
        inputs[i] = block.plane[axes[i].channel];
    for (int p = 0; p < block.count; p++) {
        Place places[Axes];
        const int16_t* node = grid.nodes.data() + first;
        for (size_t i = 0; i < Axes; i++) {
            places[i] = find_place(axes[i], inputs[i][p]);
            node += places[i].node;
        }
        int16_t values[4];
        Kernel::template value<Axes>(node, axes, places).limited(low, high).store(values);
        for (size_t j = 0; j < used; j++)
            block.spare[first + j][p] = values[j];
    }
}

template <size_t Axes>
void run_any(const csc_grid_operation& grid, csc_block& block, size_t first) {
    if constexpr (Axes == 3)
        if (grid.tetrahedral)
            return run_lanes<Tetrahedral, 3>(grid, block, first);
    run_lanes<Multilinear, Axes>(grid, block, first);
}

constexpr decltype(&run_any<1>) runs[] = {run_any<1>, run_any<2>, run_any<3>, run_any<4>,
                                          run_any<5>, run_any<6>, run_any<7>, run_any<8>};

} // namespace

void csc_grid_operation::run(csc_block& block) const {
    for (size_t first = 0; first < outputs.size(); first += 4)
        runs[axes.size() - 1](*this, block, first);
    deliver(block, outputs);
}
