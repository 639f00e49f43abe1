#include "rxapi11/printer/kvx/halftone.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int first_diffusing_method = 5, last_method = 9;
constexpr ptrdiff_t error_margin = 2;

// Sums from `first` to `last` give a dot that is worth `value`.
void set_range(kvx_diffusion_table& table, int first, int last, int dot, std::optional<int> value) {
    for (int sum = first; sum <= last; sum++) {
        const int error = value ? sum - *value : 0;
        table[size_t(sum)] = {int16_t(7 * error), int16_t(5 * error), int16_t(3 * error & ~1),
                              int16_t(error), uint8_t(dot)};
    }
}

// The levels share the range as evenly as whole numbers allow. Sums far outside it forget their
// error.
void set_even_levels(kvx_diffusion_table& table, int levels) {
    const int reach = (256 - levels) / 2 / (levels - 1);
    int wider = (256 - levels) % (2 * levels - 2);
    const int last_forgotten = (wider ? 510 : 511) - reach;
    set_range(table, 0, reach, 0, 0);
    int boundary = reach;
    for (int level = 1; level < levels; level++) {
        const int extra = wider-- > 0;
        const int next = std::min(boundary + 2 * reach + 1 + extra, reach + 255);
        set_range(table, boundary + 1, level + 1 < levels ? next : reach + 255, level,
                  boundary + reach + 1 + extra);
        boundary = next;
    }
    set_range(table, reach + 256, last_forgotten, 0, std::nullopt);
    set_range(table, last_forgotten + 1, 511, 0, 512);
}

} // namespace

kvx_diffusion_table kvx_make_diffusion_table(const kvx_mode& mode) {
    kvx_diffusion_table table = {};
    const bool square = mode.print_x == mode.print_y;
    const int levels = square ? mode.levels : mode.two_levels ? 2 : 4;
    if (levels < 2 || levels > 1 << mode.bits)
        throw kvx_failure(kvx_code::unsupported);
    if (square) {
        set_even_levels(table, levels);
    } else if (mode.two_levels) {
        set_range(table, 0, 127, 0, 0);
        set_range(table, 128, 383, 1, 255);
        set_range(table, 384, 511, 0, 512);
    } else {
        set_range(table, 0, 63, 0, 0);
        set_range(table, 64, 191, 2, 128);
        set_range(table, 192, 318, 3, 255);
        set_range(table, 448, 511, 0, 512);
    }
    return table;
}

kvx_halftone_stage::kvx_halftone_stage(const kvx_files& files, const kvx_mode& mode, size_t width)
    : inks(mode), width(width), bits(size_t(mode.bits)),
      diffuses(mode.halftone_method >= first_diffusing_method),
      densities(kvx_read_densities(files.load(mode.density_table))),
      packed((width * bits + 7) / 8) {
    if (mode.halftone_method > last_method)
        throw kvx_failure(kvx_code::bad_halftone);
    if (diffuses)
        table = kvx_make_diffusion_table(mode);
    else if (bits != 1)
        throw kvx_failure(kvx_code::unsupported);
    for (size_t ink = inks.first; ink < inks.first + inks.count; ink++) {
        dots[ink].assign((width + 7) / 8 * 8, 0);
        if (diffuses)
            errors[ink].assign(width + 2 * error_margin, 0);
        else
            matrices[ink] = kvx_read_matrix(files.load(mode.matrices[ink]));
    }
}

void kvx_halftone_stage::compare(const uint8_t* amounts, size_t ink, size_t row) {
    const kvx_matrix& matrix = matrices[ink];
    const uint16_t* thresholds = &matrix.thresholds[row % matrix.height * matrix.width];
    const uint16_t* density = densities[ink].data();
    const size_t step = inks.count;
    for (size_t first = 0; first < width; first += matrix.width) {
        uint8_t* to = &dots[ink][first];
        for (size_t i = 0, count = std::min(matrix.width, width - first); i < count; i++)
            to[i] = density[amounts[(first + i) * step]] > thresholds[i];
    }
}

// One ink on its way along a row. One row of errors serves two: what lies behind the dot is the
// next row's already.
struct kvx_halftone_stage::diffusion {
    void next(const kvx_diffusion_entry* entries) {
        const int32_t sum = density[*amount] + *stored + older_rest + ahead;
        const kvx_diffusion_entry& entry = entries[sum >> 4 & 511];
        older_rest = std::exchange(rest, sum & 15);
        ahead = entry.ahead;
        stored[-step] = for_behind + entry.below_before;
        for_behind = for_here + entry.below;
        for_here = entry.below_after;
        *dot = entry.dot;
        amount += amount_step, stored += step, dot += step;
    }
    void end() { stored[-step] = for_behind; }

    const uint16_t* density;
    const uint8_t* amount;
    int32_t* stored;
    uint8_t* dot;
    ptrdiff_t step, amount_step;
    int32_t ahead = 0, for_behind = 0, for_here = 0, rest = 0, older_rest = 0;
};

// The inks change their direction in different rows, so that their patterns do not meet.
kvx_halftone_stage::diffusion kvx_halftone_stage::start_diffusion(const uint8_t* row_of_inks,
                                                                  size_t ink, size_t row) {
    constexpr bool rightwards[4][4] = {{0, 0, 1, 1}, {0, 1, 1, 0}, {1, 0, 0, 1}, {1, 1, 0, 0}};
    const ptrdiff_t step = rightwards[ink % 4][row % 4] ? 1 : -1;
    const size_t x = step > 0 ? 0 : width - 1;
    return {densities[ink].data(),
            row_of_inks + x * inks.count + (ink - inks.first),
            errors[ink].data() + error_margin + x,
            &dots[ink][x],
            step,
            step * ptrdiff_t(inks.count)};
}

void kvx_halftone_stage::convert(const uint8_t* row_of_inks, size_t row) {
    const kvx_diffusion_entry* entries = table.data();
    const auto diffuse = [&](auto... each) {
        for (size_t left = width; left > 0; left--)
            (each.next(entries), ...);
        (each.end(), ...);
    };
    // Each dot waits for the one before it, so two inks together take little longer than one.
    if (!diffuses)
        for (size_t i = 0; i < inks.count; i++)
            compare(row_of_inks + i, inks.first + i, row);
    else if (inks.count == 1)
        diffuse(start_diffusion(row_of_inks, inks.first, row));
    else
        for (size_t ink = 0; ink < inks.count; ink += 2)
            diffuse(start_diffusion(row_of_inks, ink, row),
                    start_diffusion(row_of_inks, ink + 1, row));
}

kvx_bytes kvx_halftone_stage::dots_of(size_t ink) {
    const auto pack_by = [&]<size_t size>() {
        const uint8_t* from = dots[ink].data();
        for (uint8_t& byte : packed) {
            unsigned together = 0;
            for (size_t i = 0; i < 8 / size; i++)
                together = together << size | *from++;
            byte = uint8_t(together);
        }
    };
    bits == 1   ? pack_by.operator()<1>()
    : bits == 2 ? pack_by.operator()<2>()
    : bits == 4 ? pack_by.operator()<4>()
                : pack_by.operator()<8>();
    return packed;
}
