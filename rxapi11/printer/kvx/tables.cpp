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

// Of four inks at once: what is summed up, and bytes.
using four_sums = uint32_t __attribute__((vector_size(16)));
using sixteen_bytes = uint8_t __attribute__((vector_size(16)));

inline four_sums four_of(const uint32_t* inks) {
    four_sums sums;
    std::memcpy(&sums, inks, sizeof sums);
    return sums;
}

// The third byte of each sum is its whole part.
inline sixteen_bytes whole_parts(four_sums sums) {
    const auto parts = sixteen_bytes(sums);
    return __builtin_shufflevector(parts, parts, 2, 6, 10, 14, 2, 6, 10, 14, 2, 6, 10, 14, 2, 6, 10,
                                   14);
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
    const size_t steps[] = {nodes * nodes, nodes, 1};
    for (uint32_t value = 0, node = 0; value < 256; value++) {
        while (node + 1 < nodes && positions[node + 1] <= value)
            node++;
        const uint32_t span = node + 1 < nodes ? positions[node + 1] - positions[node] : 0;
        const uint32_t part = span ? ((value - positions[node]) * 65536 + span / 2) / span : 0;
        for (size_t axis = 0; axis < 3; axis++)
            places[axis][value] = {uint32_t(node * steps[axis]),
                                   part << 16 | uint32_t(steps[axis])};
    }
}

template <size_t count>
inline void kvx_colour_table::mix(const uint8_t* pixel, uint8_t* inks) const {
    uint32_t ways[3];
    const node_values* corner = values.data();
    for (size_t i = 0; i < 3; i++) {
        const place& at = places[i][pixel[i]];
        corner += at.corner;
        ways[i] = at.way;
    }
    // The way through the cube goes along the axis with the largest part first.
    const uint32_t first = std::max({ways[0], ways[1], ways[2]});
    const uint32_t last = std::min({ways[0], ways[1], ways[2]});
    const uint32_t middle = ways[0] ^ ways[1] ^ ways[2] ^ first ^ last;
    const node_values* const second = corner + uint16_t(first);
    const node_values* const third = second + uint16_t(middle);
    const node_values* const fourth = third + uint16_t(last);
    for (size_t i = 0; i < count; i += 4) {
        const four_sums a = four_of(&(*corner)[i]), b = four_of(&(*second)[i]),
                        c = four_of(&(*third)[i]), d = four_of(&(*fourth)[i]);
        const sixteen_bytes mixed = whole_parts((a << 16) + 32768 + (b - a) * (first >> 16) +
                                                (c - b) * (middle >> 16) + (d - c) * (last >> 16));
        std::memcpy(inks + i, &mixed, std::min<size_t>(count - i, 4));
    }
}

// Paper, frames and skies have many pixels of one colour side by side.
template <size_t count>
PLATFORM_WIDE void kvx_colour_table::mix_row(const uint8_t* from, uint8_t* to,
                                             size_t pixels) const {
    constexpr size_t together = 8;
    for (; pixels >= together; pixels -= together) {
        const bool alike = std::memcmp(from, from + 3, 3 * (together - 1)) == 0;
        mix<count>(from, to);
        for (size_t i = 1; i < together; i++)
            if (alike)
                std::memcpy(to + i * count, to, count);
            else
                mix<count>(from + i * 3, to + i * count);
        from += together * 3, to += together * count;
    }
    for (; pixels > 0; pixels--, from += 3, to += count)
        mix<count>(from, to);
}

void kvx_colour_table::convert(const uint8_t* from, uint8_t* to, size_t pixels,
                               size_t count) const {
    if (changes_nothing && from == to)
        return;
    count == 3   ? mix_row<3>(from, to, pixels)
    : count == 4 ? mix_row<4>(from, to, pixels)
                 : mix_row<8>(from, to, pixels);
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
