#include "rxapi11/printer/kvx/halftone.h"

#include "platform/base/wide.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

constexpr int first_diffusing_method = 5, last_method = 9;
constexpr size_t margin = 4; // pixels on each side of a row of errors or shares

// By ink and row, which repeat. The inks change their direction in different rows, so that their
// patterns do not meet, and of four inks two always go each way.
constexpr size_t turns = 4;
constexpr bool rightwards[turns][turns] = {{0, 0, 1, 1}, {0, 1, 1, 0}, {1, 0, 0, 1}, {1, 1, 0, 0}};

// Four pixels of four inks, or two of eight.
constexpr size_t at_once = 16;
using some_errors = int16_t __attribute__((vector_size(2 * at_once)));

inline some_errors load(const int16_t* errors) {
    some_errors loaded;
    std::memcpy(&loaded, errors, sizeof loaded);
    return loaded;
}

bool is_blank(const void* bytes, size_t count) {
    const auto* first = static_cast<const uint8_t*>(bytes);
    return *first == 0 && std::memcmp(first, first + 1, count - 1) == 0;
}

// Sums from `first` to `last` give a dot that is worth `value`.
void set_range(kvx_diffusion_table& table, int first, int last, int dot, std::optional<int> value) {
    for (int sum = first; sum <= last; sum++)
        table[size_t(sum)] = {{int16_t(value ? 7 * (sum - *value) : 0), uint16_t(dot)}};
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
      dots((width + 7) * inks.places) {
    if (mode.halftone_method > last_method)
        throw kvx_failure(kvx_code::bad_halftone);
    if (!diffuses && bits != 1)
        throw kvx_failure(kvx_code::unsupported);
    if (diffuses)
        table = kvx_make_diffusion_table(mode);
    else
        for (size_t ink = inks.first; ink < inks.first + inks.count; ink++)
            matrices[ink] = kvx_read_matrix(files.load(mode.matrices[ink]));
    shares.resize((width + 2 * margin) * inks.places);
    errors.resize(shares.size());
    for (auto& row : packed)
        row.resize((width * bits + 7) / 8);
}

void kvx_halftone_stage::convert(const uint8_t* amounts, size_t row) {
    if (diffuses)
        diffuse(amounts, row);
    else
        for (size_t ink = inks.first; ink < inks.first + inks.count; ink++)
            compare(amounts, ink, row);
    bits == 1 ? pack<1>() : bits == 2 ? pack<2>() : bits == 4 ? pack<4>() : pack<8>();
}

void kvx_halftone_stage::compare(const uint8_t* amounts, size_t ink, size_t row) {
    const kvx_matrix& matrix = matrices[ink];
    const uint16_t* thresholds = &matrix.thresholds[row % matrix.height * matrix.width];
    const uint16_t* density = densities[ink].data();
    for (size_t first = 0; first < width; first += matrix.width)
        for (size_t i = 0, count = std::min(matrix.width, width - first); i < count; i++) {
            const size_t at = (first + i) * inks.places + ink;
            dots[at].level = density[amounts[at]] > thresholds[i];
        }
}

void kvx_halftone_stage::diffuse(const uint8_t* amounts, size_t row) {
    const size_t count = width * inks.places;
    const bool stays_white =
        is_blank(amounts, count) && is_blank(&shares[margin * inks.places], count * 2) &&
        std::ranges::all_of(densities, [](const auto& density) { return density[0] == 0; });
    if (stays_white) {
        std::ranges::fill(dots, kvx_dot());
        return;
    }
    const auto diffuse_all = [&]<size_t turn>() {
        if (inks.places == 4)
            return diffuse_four<4, turn>(amounts, 0);
        diffuse_four<8, turn>(amounts, 0);
        diffuse_four<8, turn>(amounts, 4);
    };
    row % turns == 0   ? diffuse_all.operator()<0>()
    : row % turns == 1 ? diffuse_all.operator()<1>()
    : row % turns == 2 ? diffuse_all.operator()<2>()
                       : diffuse_all.operator()<3>();
    share_errors(row);
}

// Four inks go along the row side by side: each dot waits for the one before it, so together they
// take little longer than one. Only what the next dots need is done here; the next row's shares of
// the errors come afterwards.
template <size_t places, size_t turn>
void kvx_halftone_stage::diffuse_four(const uint8_t* amounts, size_t first_ink) {
    const auto* const density = &densities[first_ink];
    const auto* const entries = reinterpret_cast<const std::byte*>(table.data());
    const uint8_t* const amount = amounts + first_ink;
    int16_t* const wanted = &shares[margin * places + first_ink];
    kvx_dot* const dot = &dots[first_ink];
    int32_t ahead[4] = {};
    const auto next = [&]<size_t ink>(ptrdiff_t pixel) {
        constexpr ptrdiff_t step = rightwards[ink][turn] ? places : -ptrdiff_t(places);
        const ptrdiff_t at = pixel + ptrdiff_t(ink);
        const int32_t sum = wanted[at] + density[ink][amount[at]] + ahead[ink];
        wanted[at + 2 * step] = int16_t(wanted[at + 2 * step] + (sum & 15));
        // A sum counts in sixteenths and an entry has 16 bytes, so it is found without a shift.
        static_assert(sizeof(kvx_diffusion_entry) == 16);
        const auto* entry =
            reinterpret_cast<const kvx_diffusion_entry*>(entries + (sum & 511 * 16));
        const kvx_dot made = *entry;
        dot[at] = made;
        // The level goes along in the upper half, which no sum looks at.
        ahead[ink] = std::bit_cast<int32_t>(made);
    };
    const auto last = ptrdiff_t((width - 1) * places);
    for (ptrdiff_t right = 0, left = last; right <= last; right += places, left -= places) {
        next.template operator()<0>(rightwards[0][turn] ? right : left);
        next.template operator()<1>(rightwards[1][turn] ? right : left);
        next.template operator()<2>(rightwards[2][turn] ? right : left);
        next.template operator()<3>(rightwards[3][turn] ? right : left);
    }
}

// A dot's error goes to three places of the next row: behind the one under the dot, to that one,
// and to the one before it.
PLATFORM_WIDE void kvx_halftone_stage::share_errors(size_t row) {
    // What went ahead is 7 errors. The division is exact, so it is a product in sixteen bits.
    constexpr int a_seventh = 0x6DB7;
    static_assert(uint16_t(7 * a_seventh) == 1);
    const size_t places = inks.places, count = width * places;
    const kvx_dot* const dot = dots.data();
    int16_t* const error = &errors[margin * places];
    for (size_t i = 0; i < count; i++)
        error[i] = int16_t(dot[i].ahead * a_seventh);

    some_errors goes_right;
    for (size_t i = 0; i < at_once; i++)
        goes_right[i] = rightwards[i % turns][row % turns] ? -1 : 0;
    for (size_t i = 0; i < count; i += at_once) {
        const some_errors left = load(error + i - places), right = load(error + i + places);
        const some_errors before = goes_right ? left : right, behind = goes_right ? right : left;
        const some_errors share = (3 * behind & ~1) + 5 * load(error + i) + before;
        std::memcpy(&shares[margin * places + i], &share, sizeof share);
    }
}

template <size_t bits_of_dot>
void kvx_halftone_stage::pack() {
    constexpr size_t in_byte = 8 / bits_of_dot;
    using four_dots = uint32_t __attribute__((vector_size(16)));
    for (size_t ink = 0; ink < inks.places; ink += 4) {
        const kvx_dot* from = &dots[ink];
        for (size_t byte = 0; byte < packed[ink].size(); byte++) {
            four_dots bytes = {};
            for (size_t i = 0; i < in_byte; i++, from += inks.places) {
                four_dots next;
                std::memcpy(&next, from, sizeof next);
                bytes = bytes << bits_of_dot | next >> 16;
            }
            for (size_t i = 0; i < 4; i++)
                packed[ink + i][byte] = uint8_t(bytes[i]);
        }
    }
}
