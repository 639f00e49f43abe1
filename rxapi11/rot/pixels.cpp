#include "rxapi11/rot/pixels.h"

#include "platform/base/wide.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

using Pixels = uint32_t __attribute__((vector_size(32))); // a group
using Lanes = uint16_t __attribute__((vector_size(32)));
using SignedLanes = int16_t __attribute__((vector_size(32)));

// Every other channel, which leaves room for products.
struct Channels {
    Lanes even, odd;
};

template <typename T>
T load(const void* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

Channels split(Pixels pixels) {
    const Lanes lanes = reinterpret_cast<Lanes>(pixels);
    return {lanes & 255, lanes >> 8};
}

void store(uint32_t* output, const Channels& channels, uint32_t opaque) {
    const Pixels pixels = reinterpret_cast<Pixels>(channels.even | channels.odd << 8) | opaque;
    std::memcpy(output, &pixels, sizeof pixels);
}

// Goes from a towards b. The step is rounded to the nearest whole number in both directions.
Lanes blend(Lanes a, Lanes b, Lanes weight) {
    const SignedLanes difference = reinterpret_cast<SignedLanes>(b - a);
    const SignedLanes sign = difference >> 15;
    const Lanes size = reinterpret_cast<Lanes>((difference ^ sign) - sign);
    const SignedLanes step = reinterpret_cast<SignedLanes>((size * weight + 127) / 255);
    return a + reinterpret_cast<Lanes>((step ^ sign) - sign);
}
Channels blend(const Channels& a, const Channels& b, Lanes weight) {
    return {blend(a.even, b.even, weight), blend(a.odd, b.odd, weight)};
}

// The pixels of a group at any places; `at` answers the place of each.
template <typename Place>
Pixels gather(Place at) {
    return Pixels{*at(0), *at(1), *at(2), *at(3), *at(4), *at(5), *at(6), *at(7)};
}

// The pixels of a group at these places in it.
Pixels pick(Pixels group, Pixels places) {
#ifdef __clang__
    Pixels picked{};
    for (int i = 0; i < rot_group; i++)
        picked[i] = group[places[i]];
    return picked;
#else
    return __builtin_shuffle(group, places);
#endif
}

struct Neighbours {
    Channels left, right;
};
// Parts eight pairs of pixels, of which the vectors hold two each in turn. The machine has one
// instruction for this, which compilers take for floating-point numbers only.
Neighbours part(Pixels first, Pixels second) {
    using Floats = float __attribute__((vector_size(32)));
    const Floats a = reinterpret_cast<Floats>(first), b = reinterpret_cast<Floats>(second);
    const Floats left = __builtin_shufflevector(a, b, 0, 2, 8, 10, 4, 6, 12, 14);
    const Floats right = __builtin_shufflevector(a, b, 1, 3, 9, 11, 5, 7, 13, 15);
    return {split(reinterpret_cast<Pixels>(left)), split(reinterpret_cast<Pixels>(right))};
}

// The pixels of a group at any places together with their right neighbours.
template <typename Place>
Neighbours gather_neighbours(Place at) {
    using Pairs = uint64_t __attribute__((vector_size(32)));
    const auto pair = [&](int i) { return load<uint64_t>(at(i)); };
    return part(reinterpret_cast<Pixels>(Pairs{pair(0), pair(1), pair(4), pair(5)}),
                reinterpret_cast<Pixels>(Pairs{pair(2), pair(3), pair(6), pair(7)}));
}

Neighbours gather_cluster(const rot_clustered_row& row, int32_t number) {
    const rot_cluster& cluster = row.clusters[number];
    __builtin_prefetch(row.next + cluster.offsets[0]);
    __builtin_prefetch(row.next + cluster.offsets[2]);
    const auto samples = [&](int first) {
        const Pixels picks = load<Pixels>(cluster.picks[first]);
        const auto group = [&](int i) {
            return pick(load<Pixels>(row.pixels + cluster.offsets[i]), picks);
        };
        return __builtin_shufflevector(group(first), group(first + 2), 0, 1, 2, 3, 12, 13, 14, 15);
    };
    return part(samples(0), samples(1));
}

Channels average(const Channels& a, const Channels& b, const Channels& c, const Channels& d) {
    return {(a.even + b.even + c.even + d.even) >> 2, (a.odd + b.odd + c.odd + d.odd) >> 2};
}

// Calls fill(i, place) for each group, where place(k) tells what to read for pixel i + k. The last
// group reads its last pixel several times.
template <typename Fill>
void in_groups(int32_t count, Fill fill) {
    int32_t i = 0;
    for (; i + rot_group <= count; i += rot_group)
        fill(i, [=](int k) { return i + k; });
    if (i < count)
        fill(i, [=](int k) { return std::min(i + k, count - 1); });
}

} // namespace

PLATFORM_WIDE void rot_average(const rot_quads& quads, uint32_t* output, int32_t count,
                               uint32_t opaque) {
    in_groups(count, [&](int32_t i, auto place) {
        const auto sample = [&](int number) {
            return split(gather([&](int k) { return quads.samples[number][place(k)]; }));
        };
        store(output + i, average(sample(0), sample(1), sample(2), sample(3)), opaque);
    });
}

PLATFORM_WIDE void rot_average_rows(const uint32_t* upper, const int32_t* upper_offsets,
                                    const uint32_t* lower, const int32_t* lower_offsets,
                                    uint32_t* output, int32_t count, uint32_t opaque) {
    in_groups(count, [&](int32_t i, auto place) {
        const auto sample = [&](const uint32_t* row, const int32_t* offsets, int number) {
            return split(gather([&](int k) { return row + offsets[2 * place(k) + number]; }));
        };
        store(output + i,
              average(sample(upper, upper_offsets, 0), sample(upper, upper_offsets, 1),
                      sample(lower, lower_offsets, 0), sample(lower, lower_offsets, 1)),
              opaque);
    });
}

PLATFORM_WIDE void rot_average_clusters(const rot_clustered_row& upper,
                                        const rot_clustered_row& lower, uint32_t* output,
                                        int32_t count, uint32_t opaque) {
    for (int32_t i = 0; i < count; i += rot_group) {
        const Neighbours above = gather_cluster(upper, i / rot_group);
        const Neighbours below = gather_cluster(lower, i / rot_group);
        store(output + i, average(above.left, above.right, below.left, below.right), opaque);
    }
}

bool rot_clusters_pay() {
#ifdef __x86_64__
    return __builtin_cpu_supports("avx2");
#else
    return false;
#endif
}

PLATFORM_WIDE void rot_blend_cells(const rot_cells& cells, uint32_t* output, int32_t count,
                                   uint32_t opaque) {
    in_groups(count, [&](int32_t i, auto place) {
        const auto upper = gather_neighbours([&](int k) { return cells.upper[place(k)]; });
        const auto lower = gather_neighbours([&](int k) { return cells.lower[place(k)]; });
        const Lanes down = load<Lanes>(cells.down + i);
        store(output + i,
              blend(blend(upper.left, lower.left, down), blend(upper.right, lower.right, down),
                    load<Lanes>(cells.right + i)),
              opaque);
    });
}

PLATFORM_WIDE void rot_blend_down(const uint32_t* upper, const uint32_t* lower, rot_weight weight,
                                  uint32_t* output, int32_t count) {
    const Lanes down = reinterpret_cast<Lanes>(Pixels{} + weight);
    const auto blend_group = [&](int32_t i, Pixels above, Pixels below) {
        store(output + i, blend(split(above), split(below), down), 0);
    };
    int32_t i = 0;
    for (; i + rot_group <= count; i += rot_group)
        blend_group(i, load<Pixels>(upper + i), load<Pixels>(lower + i));
    if (i < count) {
        Pixels above{}, below{};
        std::memcpy(&above, upper + i, size_t(count - i) * sizeof *upper);
        std::memcpy(&below, lower + i, size_t(count - i) * sizeof *lower);
        blend_group(i, above, below);
    }
}

PLATFORM_WIDE void rot_blend_right(const uint32_t* row, const int32_t* offsets,
                                   const rot_weight* weights, uint32_t* output, int32_t count,
                                   uint32_t opaque) {
    in_groups(count, [&](int32_t i, auto place) {
        const auto pixels = gather_neighbours([&](int k) { return row + offsets[place(k)]; });
        store(output + i, blend(pixels.left, pixels.right, load<Lanes>(weights + i)), opaque);
    });
}

PLATFORM_WIDE void rot_pick(const uint32_t* row, const int32_t* offsets, uint32_t* output,
                            int32_t count, uint32_t opaque) {
    for (int32_t i = 0; i < count; i++)
        output[i] = row[offsets[i]] | opaque;
}

PLATFORM_WIDE void rot_premultiply(uint32_t* pixels, int32_t count) {
    for (int32_t i = 0; i < count; i++) {
        const uint32_t pixel = pixels[i], opacity = pixel >> 24;
        const auto channel = [&](int shift) {
            return ((pixel >> shift & 255) * opacity + 127) / 255 << shift;
        };
        pixels[i] = channel(0) | channel(8) | channel(16) | opacity << 24;
    }
}

// 255 / opacity as a multiple of 1/256; nothing shows through opacity 0.
static constexpr std::array<uint32_t, 256> quotients = [] {
    std::array<uint32_t, 256> steps{};
    for (uint32_t opacity = 1; opacity < 256; opacity++)
        steps[opacity] = (130560 / opacity + 1) >> 1;
    return steps;
}();

PLATFORM_WIDE void rot_unpremultiply(uint32_t* pixels, int32_t count) {
    for (int32_t i = 0; i < count; i++) {
        const uint32_t pixel = pixels[i], opacity = pixel >> 24;
        const uint32_t quotient = quotients[opacity];
        const auto channel = [&](int shift) {
            return std::min(((pixel >> shift & 255) * quotient + 128) >> 8, 255u) << shift;
        };
        pixels[i] = channel(0) | channel(8) | channel(16) | opacity << 24;
    }
}
