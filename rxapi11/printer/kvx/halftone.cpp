#include "rxapi11/printer/kvx/halftone.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int first_diffusing_method = 5, last_method = 9;
constexpr ptrdiff_t margin = 2; // beside a row of sums

// Sums from `first` to `last` give a dot that is worth `value`.
void set_range(kvx_diffusion_table& table, int first, int last, int dot, std::optional<int> value) {
    for (int sum = first; sum <= last; sum++) {
        const int error = value ? sum - *value : 0;
        const int64_t behind = 3 * error & ~1, under = 5 * error, before = error;
        table[size_t(sum)] = {behind + (under + before * 65536) * 65536, 7 * error, uint8_t(dot)};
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
            sums[ink].assign(width + 2 * margin, 0);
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

// One ink on its way along a row, to the right or with -1 to the left. One row of sums serves two:
// what lies behind the dot is the next row's already.
template <ptrdiff_t step>
struct kvx_halftone_stage::diffusion {
    void next(const std::byte* entries) {
        const int32_t sum = *wanted + older_rest + ahead;
        // A sum counts in sixteenths and an entry has 16 bytes, so it is found without a shift.
        static_assert(sizeof(kvx_diffusion_entry) == 16);
        const auto& entry =
            *reinterpret_cast<const kvx_diffusion_entry*>(entries + (sum & 511 * 16));
        older_rest = std::exchange(rest, sum & 15);
        ahead = entry.ahead;
        below += entry.below;
        put_below();
        *dot = entry.dot;
        wanted += step, dot += step;
    }
    void put_below() {
        wanted[-step] = int16_t(below);
        below = (below + 32768) >> 16; // The lowest part may have been less than 0.
    }

    int16_t* wanted;
    uint8_t* dot;
    int64_t below = 0;
    int32_t ahead = 0, rest = 0, older_rest = 0;
};

void kvx_halftone_stage::convert(const uint8_t* row_of_inks, size_t row) {
    if (!diffuses) {
        for (size_t i = 0; i < inks.count; i++)
            compare(row_of_inks + i, inks.first + i, row);
        return;
    }
    for (size_t i = 0; i < inks.count; i++) {
        const uint16_t* density = densities[inks.first + i].data();
        int16_t* wanted = sums[inks.first + i].data() + margin;
        for (size_t x = 0; x < width; x++)
            wanted[x] = int16_t(wanted[x] + density[row_of_inks[x * inks.count + i]]);
    }
    diffuse(row, inks.count);
}

// Takes the last ink that is left, until two go along the row side by side: each dot waits for the
// one before it, so two inks together take little longer than one. The inks change their direction
// in different rows, so that their patterns do not meet.
template <typename... Begun>
void kvx_halftone_stage::diffuse(size_t row, size_t inks_left, Begun... begun) {
    constexpr bool rightwards[4][4] = {{0, 0, 1, 1}, {0, 1, 1, 0}, {1, 0, 0, 1}, {1, 1, 0, 0}};
    if constexpr (sizeof...(begun) < 2) {
        if (inks_left > 0) {
            const size_t ink = inks.first + --inks_left;
            int16_t* const wanted = sums[ink].data() + margin;
            uint8_t* const dot = dots[ink].data();
            if (std::all_of(wanted, wanted + width, [](int16_t sum) { return sum == 0; })) {
                std::fill_n(dot, width, 0);
                return diffuse(row, inks_left, begun...);
            }
            if (rightwards[ink % 4][row % 4])
                return diffuse(row, inks_left, begun..., diffusion<1>{wanted, dot});
            const size_t last = width - 1;
            return diffuse(row, inks_left, begun..., diffusion<-1>{wanted + last, dot + last});
        }
    }
    if constexpr (sizeof...(begun) > 0) {
        const auto* entries = reinterpret_cast<const std::byte*>(table.data());
        for (size_t left = width; left > 0; left--)
            (begun.next(entries), ...);
        (begun.put_below(), ...);
        diffuse(row, inks_left);
    }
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
