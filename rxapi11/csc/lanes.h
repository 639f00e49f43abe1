// Four 16-bit values side by side, as the nodes of a compiled grid hold them.
#pragma once

#include <cstdint>
#include <cstring>

#ifdef __SSE2__
#include <emmintrin.h>

struct csc_lanes {
    __m128i values;

    static csc_lanes load(const int16_t* from) {
        return {_mm_loadl_epi64(reinterpret_cast<const __m128i*>(from))};
    }
    void store(int16_t* to) const { _mm_storel_epi64(reinterpret_cast<__m128i*>(to), values); }

    csc_lanes limited(csc_lanes low, csc_lanes high) const {
        return {_mm_min_epi16(_mm_max_epi16(values, low.values), high.values)};
    }
};

// Two weights for one pair of values.
struct csc_weights {
    __m128i pair;
    csc_weights(int first, int second) : pair(_mm_set1_epi32((second << 16) | first)) {}
};

// (first * weight + second * weight) >> 8, the weights being 256 together.
inline csc_lanes csc_blend(csc_lanes first, csc_lanes second, csc_weights weights) {
    const __m128i sum =
        _mm_madd_epi16(_mm_unpacklo_epi16(first.values, second.values), weights.pair);
    const __m128i shifted = _mm_srai_epi32(sum, 8);
    return {_mm_packs_epi32(shifted, shifted)};
}

// The same over four values, rounded to the nearest.
inline csc_lanes csc_blend(csc_lanes a, csc_lanes b, csc_weights ab, csc_lanes c, csc_lanes d,
                           csc_weights cd) {
    __m128i sum = _mm_add_epi32(_mm_madd_epi16(_mm_unpacklo_epi16(a.values, b.values), ab.pair),
                                _mm_madd_epi16(_mm_unpacklo_epi16(c.values, d.values), cd.pair));
    sum = _mm_srai_epi32(_mm_add_epi32(sum, _mm_set1_epi32(128)), 8);
    return {_mm_packs_epi32(sum, sum)};
}

#else

struct csc_lanes {
    int16_t values[4];

    static csc_lanes load(const int16_t* from) {
        csc_lanes lanes;
        std::memcpy(lanes.values, from, sizeof lanes.values);
        return lanes;
    }
    void store(int16_t* to) const { std::memcpy(to, values, sizeof values); }

    csc_lanes limited(csc_lanes low, csc_lanes high) const {
        csc_lanes lanes = *this;
        for (int i = 0; i < 4; i++) {
            if (lanes.values[i] < low.values[i])
                lanes.values[i] = low.values[i];
            if (lanes.values[i] > high.values[i])
                lanes.values[i] = high.values[i];
        }
        return lanes;
    }
};

struct csc_weights {
    int first, second;
};

inline csc_lanes csc_blend(csc_lanes first, csc_lanes second, csc_weights weights) {
    for (int i = 0; i < 4; i++)
        first.values[i] =
            int16_t((first.values[i] * weights.first + second.values[i] * weights.second) >> 8);
    return first;
}

inline csc_lanes csc_blend(csc_lanes a, csc_lanes b, csc_weights ab, csc_lanes c, csc_lanes d,
                           csc_weights cd) {
    for (int i = 0; i < 4; i++)
        a.values[i] = int16_t((a.values[i] * ab.first + b.values[i] * ab.second +
                               c.values[i] * cd.first + d.values[i] * cd.second + 128) >>
                              8);
    return a;
}

#endif
