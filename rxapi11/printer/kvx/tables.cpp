#include "rxapi11/printer/kvx/tables.h"

#include "platform/base/wide.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr uint64_t after_header = 20;
constexpr size_t most_nodes = 129;

kvx_byte_reader open_table(kvx_bytes file) {
    constexpr uint32_t magic = 0x54554C7F; // 7F "LUT"
    const kvx_byte_reader reader(file, kvx_code::cannot_read);
    reader.require(reader.word(0) == magic && reader.size() >= after_header);
    return reader;
}

} // namespace

kvx_colour_table::kvx_colour_table(kvx_bytes file, int gamma_setting) {
    const kvx_byte_reader reader = open_table(file);
    constexpr uint64_t counts = after_header + 4;
    nodes = reader.byte(counts);
    outputs_ = reader.byte(counts + 1);
    const size_t position_rows = reader.byte(counts + 2);
    reader.require(nodes >= 2 && nodes <= most_nodes && outputs_ >= 1 && outputs_ <= kvx_most_inks);
    const kvx_bytes rows = reader.bytes(counts + 3, nodes * position_rows);
    const kvx_bytes cube = reader.bytes(counts + 3 + rows.size(), nodes * nodes * nodes * outputs_);
    // The corners beyond the last nodes are read with the weight 0.
    values.resize(nodes * nodes * nodes + nodes * nodes + nodes + 1);
    for (size_t i = 0; i < cube.size(); i++)
        values[i / outputs_][i % outputs_] = cube[i];

    has_positions = position_rows != 0;
    std::vector<uint8_t> positions(nodes, 255);
    for (size_t i = 0; i + 1 < nodes; i++)
        positions[i] = uint8_t(256 / (nodes - 1) * i);
    if (has_positions) {
        const size_t row = size_t(gamma_setting) < position_rows ? size_t(gamma_setting) : 0;
        std::ranges::copy(rows.subspan(row * nodes, nodes), positions.begin());
    }
    reader.require(std::ranges::is_sorted(positions));
    find_places(positions);

    changes_nothing = outputs_ == 3 && positions.back() == 255;
    for (size_t i = 0; changes_nothing && i < nodes * nodes * nodes; i++)
        changes_nothing =
            values[i] == node_values{positions[i / nodes / nodes], positions[i / nodes % nodes],
                                     positions[i % nodes]};
}

void kvx_colour_table::find_places(kvx_bytes positions) {
    if (positions[0] != 0)
        throw kvx_failure(kvx_code::bad_grid);
    for (uint32_t value = 0, node = 0; value < places.size(); value++) {
        while (node + 1 < nodes && positions[node + 1] <= value)
            node++;
        const uint32_t span = node + 1 < nodes ? positions[node + 1] - positions[node] : 0;
        places[value] = {node, span ? ((value - positions[node]) * 65536 + span / 2) / span : 0};
    }
}

PLATFORM_WIDE void kvx_colour_table::convert(const uint8_t* from, uint8_t* to, size_t pixels,
                                             size_t count) const {
    if (changes_nothing && from == to)
        return;
    using bytes = uint8_t __attribute__((vector_size(4 * kvx_most_inks)));
    using sums = uint32_t __attribute__((vector_size(4 * kvx_most_inks)));
    const auto weighted = [](sums& sum, const node_values* corner, uint32_t weight) {
        sums inks;
        std::memcpy(&inks, corner, sizeof inks);
        sum += inks * weight;
    };
    const uint64_t steps[] = {nodes * nodes, nodes, 1};
    const node_values* const cube = values.data();
    uint32_t previous = UINT32_MAX;
    uint64_t result = 0;
    for (; pixels > 0; pixels--, from += 3, to += count) {
        if (const uint32_t colour = uint32_t(from[0] << 16 | from[1] << 8 | from[2]);
            colour != previous) {
            previous = colour;
            // The way through the cube goes along the axis with the largest fraction first.
            uint64_t axes[3];
            const node_values* corner = cube;
            for (int i = 0; i < 3; i++) {
                corner += places[from[i]].node * steps[i];
                axes[i] = uint64_t(places[from[i]].fraction) << 32 | steps[i];
            }
            const uint64_t first = std::max({axes[0], axes[1], axes[2]});
            const uint64_t last = std::min({axes[0], axes[1], axes[2]});
            uint32_t left = 65536;
            sums sum = sums{} + 32768;
            for (const uint64_t axis : {first, axes[0] ^ axes[1] ^ axes[2] ^ first ^ last, last}) {
                weighted(sum, corner, left - uint32_t(axis >> 32));
                left = uint32_t(axis >> 32);
                corner += uint32_t(axis);
            }
            weighted(sum, corner, left);
            const auto parts = bytes(sum); // The third byte of each sum is its whole part.
            result = uint64_t(__builtin_shufflevector(parts, parts, 2, 6, 10, 14, 18, 22, 26, 30));
        }
        if (count == 4)
            std::memcpy(to, &result, 4);
        else if (count == 3)
            std::memcpy(to, &result, 3);
        else
            std::memcpy(to, &result, count);
    }
}

kvx_densities kvx_read_densities(kvx_bytes file) {
    const kvx_byte_reader reader = open_table(file);
    kvx_densities densities;
    uint64_t at = after_header;
    for (auto& ink : densities)
        for (size_t amount = 0; amount < ink.size(); amount++, at += 2)
            ink[amount] = at + 2 <= reader.size() ? reader.half(at) : uint16_t(amount * 16);
    return densities;
}

kvx_matrix kvx_read_matrix(kvx_bytes file) {
    const kvx_byte_reader reader = open_table(file);
    kvx_matrix matrix = {reader.half(after_header), reader.half(after_header + 2), {}};
    reader.require(matrix.width && matrix.height && reader.half(after_header + 4));
    const kvx_bytes block = reader.bytes(after_header + 6, matrix.width * matrix.height * 2);
    for (size_t at = 0; at < block.size(); at += 2)
        matrix.thresholds.push_back(uint16_t(block[at] | block[at + 1] << 8));
    return matrix;
}

kvx_curve kvx_read_curve(kvx_bytes file) {
    kvx_curve curve;
    std::ranges::copy(kvx_byte_reader(file, kvx_code::cannot_read).bytes(0, curve.size()),
                      curve.begin());
    return curve;
}
