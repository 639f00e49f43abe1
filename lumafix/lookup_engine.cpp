#include "lumafix/lookup_engine.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <new>
#include <type_traits>

#if defined(__SSE2__)
#include <emmintrin.h>
#endif

namespace lumafix {
namespace {

constexpr int full_weight = 1024;

int first_entry_offset(const TonixLutDesc& lattice, int axis) {
    return std::max(0, -lattice.nodes[axis][0]);
}

void build_axis(const TonixLutDesc& lattice, int axis, TonixLutTables& tables) {
    const int16_t* nodes = lattice.nodes[axis];
    const int last_cell = lattice.grid[axis] - 2;
    const int offset = first_entry_offset(lattice, axis);
    const auto entries = static_cast<size_t>(offset + nodes[last_cell + 1] + 1);
    tables.fraction[axis].resize(entries);
    tables.index[axis].resize(entries);

    size_t entry = 0;
    for (int cell = 0; cell <= last_cell; ++cell) {
        const double scale = double(full_weight) / (nodes[cell + 1] - nodes[cell]);
        const size_t end = cell == last_cell
                               ? entries
                               : static_cast<size_t>(std::max(0, offset + nodes[cell + 1]));
        for (; entry < end; ++entry) {
            const int value = static_cast<int>(entry) - offset;
            tables.fraction[axis][entry] =
                static_cast<int16_t>((value - nodes[cell]) * scale + 0.5);
            tables.index[axis][entry] = static_cast<int16_t>(cell);
        }
    }
}

// Where a sample falls on one axis: the first element of its cell, and a key that sorts axes by
// the fraction (upper half) while it carries the step to the next node of the axis (lower half).
struct Place {
    ptrdiff_t cell;
    int64_t key;

    static int fraction(int64_t key) { return static_cast<int>(key >> 32); }
    static ptrdiff_t step(int64_t key) { return static_cast<uint32_t>(key); }
};

template <class In>
class Axis {
public:
    Axis(const TonixLutTables& tables, const TonixLutDesc& lattice, int axis, ptrdiff_t step)
        : fraction_(tables.fraction[axis].data()), index_(tables.index[axis].data()),
          offset_(first_entry_offset(lattice, axis)), step_(step) {}

    Place operator[](In sample) const {
        const ptrdiff_t entry = offset_ + ptrdiff_t(sample);
        return {index_[entry] * step_, int64_t(fraction_[entry]) * (int64_t(1) << 32) + step_};
    }

private:
    const int16_t* fraction_;
    const int16_t* index_;
    ptrdiff_t offset_;
    ptrdiff_t step_;
};

// Eight-bit samples have so few values that all places are worked out before the first pixel.
template <>
class Axis<uint8_t> {
public:
    Axis(const TonixLutTables& tables, const TonixLutDesc& lattice, int axis, ptrdiff_t step) {
        const Axis<int> places(tables, lattice, axis, step);
        const int last = std::min<int>(255, lattice.nodes[axis][lattice.grid[axis] - 1]);
        for (int value = 0; value <= 255; ++value) {
            const Place place = places[std::min(value, last)];
            cells_[static_cast<size_t>(value)] = place.cell;
            keys_[static_cast<size_t>(value)] = place.key;
        }
    }

    Place operator[](uint8_t sample) const { return {cells_[sample], keys_[sample]}; }

private:
    std::array<ptrdiff_t, 256> cells_;
    std::array<int64_t, 256> keys_;
};

// The corners of a tetrahedron and their weights.
template <class Out>
struct Mixture {
    const Out* corner[4];
    int weight[4];
};

// Puts the larger key first. Written without a branch: which axis leads is as good as random from
// pixel to pixel, and a wrong guess would cost more than the rest of the work on it.
inline void sort_pair(int64_t& first, int64_t& second) {
    const bool swap = first < second;
    const int64_t larger = swap ? second : first;
    second = swap ? first : second;
    first = larger;
}

// From the cell's first corner the path to the opposite one steps along the axis with the largest
// fraction first. Where two fractions are equal the corner between them has no weight, so that
// their order doesn't matter.
template <class Out>
inline Mixture<Out> mixture_at(const Out* nodes, const Place& a, const Place& b, const Place& c) {
    int64_t first = a.key, second = b.key, third = c.key;
    sort_pair(first, second);
    sort_pair(first, third);
    sort_pair(second, third);
    const int f1 = Place::fraction(first), f2 = Place::fraction(second),
              f3 = Place::fraction(third);

    Mixture<Out> mixture;
    mixture.corner[0] = nodes + (a.cell + b.cell + c.cell);
    mixture.corner[1] = mixture.corner[0] + Place::step(first);
    mixture.corner[2] = mixture.corner[1] + Place::step(second);
    mixture.corner[3] = mixture.corner[2] + Place::step(third);
    mixture.weight[0] = full_weight - f1;
    mixture.weight[1] = f1 - f2;
    mixture.weight[2] = f2 - f3;
    mixture.weight[3] = f3;
    return mixture;
}

template <class Out, int outputs>
inline void mix(const Mixture<Out>& mixture, Out* destination) {
    using Sum = std::conditional_t<sizeof(Out) == 4, int64_t, int32_t>;
    for (int s = 0; s < outputs; ++s) {
        Sum sum = 0;
        for (int corner = 0; corner < 4; ++corner)
            sum += Sum(mixture.weight[corner]) * mixture.corner[corner][s];
        destination[s] = static_cast<Out>(sum >> 10);
    }
}

#if defined(__SSE2__)
// Three eight-bit samples are mixed side by side. Each corner is read as four bytes; the one too
// many is the byte after it, or for the last corner, which may end the lattice, the one before.
template <>
inline void mix<uint8_t, 3>(const Mixture<uint8_t>& mixture, uint8_t* destination) {
    auto load = [](const uint8_t* at) {
        int bytes;
        std::memcpy(&bytes, at, 4);
        return _mm_cvtsi32_si128(bytes);
    };
    auto weights = [&mixture](int even) {
        return _mm_set1_epi32((mixture.weight[even] & 0xFFFF) | mixture.weight[even + 1] * 65536);
    };
    const __m128i zero = _mm_setzero_si128();
    const __m128i last = _mm_srli_epi32(load(mixture.corner[3] - 1), 8);
    const __m128i front = _mm_unpacklo_epi8(load(mixture.corner[0]), load(mixture.corner[1]));
    const __m128i back = _mm_unpacklo_epi8(load(mixture.corner[2]), last);
    const __m128i sum = _mm_add_epi32(_mm_madd_epi16(_mm_unpacklo_epi8(front, zero), weights(0)),
                                      _mm_madd_epi16(_mm_unpacklo_epi8(back, zero), weights(2)));
    const __m128i words = _mm_packs_epi32(_mm_srai_epi32(sum, 10), zero);
    const int samples = _mm_cvtsi128_si32(_mm_packus_epi16(words, zero));
    std::memcpy(destination, &samples, 2);
    destination[2] = static_cast<uint8_t>(samples >> 16);
}
#endif

struct Run {
    const void* source;
    void* destination;
    size_t count;
    ptrdiff_t source_step;
    ptrdiff_t destination_step;
};

template <class In, class Out, int outputs>
void interpolate(const Run& run, const TonixLutTables& tables, const TonixLutDesc& lattice) {
    const ptrdiff_t step2 = outputs == 3 ? 3 : lattice.channels;
    const ptrdiff_t step1 = step2 * lattice.grid[2];
    const ptrdiff_t step0 = step1 * lattice.grid[1];
    const Axis<In> axis0(tables, lattice, 0, step0);
    const Axis<In> axis1(tables, lattice, 1, step1);
    const Axis<In> axis2(tables, lattice, 2, step2);
    const auto* nodes = static_cast<const Out*>(lattice.data);
    const auto* source = static_cast<const In*>(run.source);
    auto* destination = static_cast<Out*>(run.destination);
    const ptrdiff_t source_step = run.source_step, destination_step = run.destination_step;
    for (size_t left = run.count; left > 0; --left) {
        mix<Out, outputs>(mixture_at(nodes, axis0[source[0]], axis1[source[1]], axis2[source[2]]),
                          destination);
        source += source_step;
        destination += destination_step;
    }
}

using Loop = void (*)(const Run&, const TonixLutTables&, const TonixLutDesc&);

template <class In, class Out>
Loop loop_for(int outputs) {
    return outputs == 3 ? interpolate<In, Out, 3> : interpolate<In, Out, 4>;
}

template <class In>
Loop loop_for(int outBits, int outputs) {
    return outBits == 8    ? loop_for<In, uint8_t>(outputs)
           : outBits == 16 ? loop_for<In, int16_t>(outputs)
           : outBits == 32 ? loop_for<In, int32_t>(outputs)
                           : nullptr;
}

Loop loop_for(int inBits, int outBits, int outputs) {
    return inBits == 8    ? loop_for<uint8_t>(outBits, outputs)
           : inBits == 16 ? loop_for<int16_t>(outBits, outputs)
           : inBits == 32 ? loop_for<int32_t>(outBits, outputs)
                          : nullptr;
}

} // namespace

int16_t TonixBuildLutTables(const TonixLutDesc& lattice, TonixLutTables& tables) {
    try {
        for (int axis = 0; axis < 3; ++axis)
            build_axis(lattice, axis, tables);
    } catch (const std::bad_alloc&) {
        return TonixOutOfMemory;
    }
    return TonixSuccess;
}

int16_t TonixInterpolateLut(const void* source, void* destination, size_t count,
                            ptrdiff_t source_step, ptrdiff_t destination_step,
                            const TonixLutTables& tables, const TonixLutDesc& lattice) {
    const Loop loop = loop_for(lattice.inBits, lattice.outBits, lattice.channels);
    if (!loop)
        return TonixRefused;
    loop({source, destination, count, source_step, destination_step}, tables, lattice);
    return TonixSuccess;
}

} // namespace lumafix
