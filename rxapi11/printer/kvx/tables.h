// The tables that turn colours into dots, as their files hold them.
#pragma once

#include "rxapi11/printer/kvx/byte_reader.h"

#include <array>
#include <vector>

constexpr size_t kvx_most_inks = 8;

// A cube of colours, of which any other is mixed from the four corners of a tetrahedron.
class kvx_colour_table {
public:
    // A file may have several rows of node positions, one for each gamma setting.
    kvx_colour_table(kvx_bytes file, int gamma_setting);

    size_t outputs() const { return outputs_; }
    bool has_node_positions() const { return has_positions; }
    // From three bytes a pixel to the first 3, 4 or 8 outputs. Both may be the same when it is 3.
    void convert(const uint8_t* from, uint8_t* to, size_t pixels, size_t count) const;

private:
    // Where a value lies on an axis of the cube.
    struct place {
        uint32_t corner; // the node at or below it
        uint32_t way;    // the part of the way to the next node, in 65536ths, and the step there
    };
    void find_places(kvx_bytes positions);
    template <size_t count>
    void mix(const uint8_t* pixel, uint8_t* inks) const;
    template <size_t count>
    void mix_row(const uint8_t* from, uint8_t* to, size_t pixels) const;

    size_t nodes = 0;
    size_t outputs_ = 0;
    bool has_positions = false;
    bool changes_nothing = false;
    std::array<std::array<place, 256>, 3> places = {};
    using node_values = std::array<uint32_t, kvx_most_inks>; // as wide as their sums will be
    std::vector<node_values> values;
};

// For each ink and each amount of it, the part of the paper to cover, in 4080ths.
using kvx_densities = std::array<std::array<uint16_t, 256>, kvx_most_inks>;
kvx_densities kvx_read_densities(kvx_bytes file);

struct kvx_matrix {
    size_t width = 0;
    size_t height = 0;
    std::vector<uint16_t> thresholds;
};
kvx_matrix kvx_read_matrix(kvx_bytes file);

using kvx_curve = std::array<uint8_t, 256>;
kvx_curve kvx_read_curve(kvx_bytes file);
