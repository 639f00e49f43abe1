// The five filters that images are drawn through. Each one computes single pixels, and blocks of
// eight where all that they read lies inside the image. Both give the same to the last bit.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstring>

#include "albumist/screen/soft/resample.h"

namespace vwd_filters {

// Positions in the image have 32 bits behind the point: they are still right at the far end of a
// row that is a hundred thousand pixels long.
constexpr int position_bits = 32;
constexpr int64_t one = int64_t{1} << position_bits;

struct Position {
    int64_t u = 0;
    int64_t v = 0;
    Position operator+(Position step) const { return {u + step.u, v + step.v}; }
};

// No image is as large as the farthest position. One that is pressed nearly flat has steps beyond
// it, and eight of them still have to fit.
inline int64_t Fixed(double x) {
    constexpr double farthest = 1 << 27;
    return static_cast<int64_t>(std::floor(std::clamp(x, -farthest, farthest) * one + 0.5));
}

// ---- Blocks of eight

constexpr int block = 8;
using Pixels = uint32_t __attribute__((vector_size(4 * block)));
using Lanes = int16_t __attribute__((vector_size(4 * block))); // Two bytes of each pixel.

// No machine has room for eight of these in one piece.
struct Longs {
    using Half = int64_t __attribute__((vector_size(4 * block)));
    Half first;
    Half last;

    Longs operator+(int64_t x) const { return {first + x, last + x}; }
    Longs operator>>(int bits) const { return {first >> bits, last >> bits}; }
    Pixels HighWords() const {
        return __builtin_shufflevector(reinterpret_cast<Pixels>(first),
                                       reinterpret_cast<Pixels>(last), 1, 3, 5, 7, 9, 11, 13, 15);
    }
    Pixels LowWords() const {
        return __builtin_shufflevector(reinterpret_cast<Pixels>(first),
                                       reinterpret_cast<Pixels>(last), 0, 2, 4, 6, 8, 10, 12, 14);
    }
};

// The positions of eight pixels.
struct BlockPosition {
    Longs u;
    Longs v;
    BlockPosition operator+(Position by) const { return {u + by.u, v + by.v}; }
};

// From the first pixel to each of the eight.
inline BlockPosition Along(Position step) {
    constexpr Longs::Half first = {0, 1, 2, 3};
    constexpr Longs::Half last = {4, 5, 6, 7};
    return {{first * step.u, last * step.u}, {first * step.v, last * step.v}};
}

// The texels that eight positions lie in.
struct BlockPlaces {
    int32_t x[block];
    int32_t y[block];

    explicit BlockPlaces(const BlockPosition& at) {
        const Pixels columns = at.u.HighWords();
        const Pixels rows = at.v.HighWords();
        std::memcpy(x, &columns, sizeof x);
        std::memcpy(y, &rows, sizeof y);
    }
};

// The bytes of eight pixels in two halves: blue and red, green and alpha.
struct Channels {
    Lanes even;
    Lanes odd;

    explicit Channels(Pixels pixels)
        : even(reinterpret_cast<Lanes>(pixels & 0x00FF00FF)),
          odd(reinterpret_cast<Lanes>(pixels >> 8 & 0x00FF00FF)) {}
    void Store(uint32_t* out) const {
        const Pixels pixels = reinterpret_cast<Pixels>(even) | reinterpret_cast<Pixels>(odd) << 8;
        std::memcpy(out, &pixels, sizeof pixels);
    }
};

// ---- Mixing. Parts are out of 32768. The loops become single instructions.

constexpr int part_bits = 15;

inline int32_t PartOf(int64_t position) {
    return static_cast<int32_t>((position & (one - 1)) >> (position_bits - part_bits));
}
inline Lanes PartsOf(const Longs& positions) {
    const Pixels parts = positions.LowWords() >> (position_bits - part_bits);
    return reinterpret_cast<Lanes>(parts | parts << 16);
}

// From a towards b, to the nearest number.
inline int32_t Mix(int32_t a, int32_t b, int32_t part) {
    return a + (((((b - a) * part) >> (part_bits - 1)) + 1) >> 1);
}
inline void Mix(Lanes& a, const Lanes& b, const Lanes& part) {
    const Lanes way = b - a;
    int16_t ways[2 * block];
    int16_t parts[2 * block];
    std::memcpy(ways, &way, sizeof ways);
    std::memcpy(parts, &part, sizeof parts);
    for (int i = 0; i < 2 * block; ++i)
        ways[i] =
            static_cast<int16_t>((((int32_t{ways[i]} * parts[i]) >> (part_bits - 1)) + 1) >> 1);
    Lanes gone;
    std::memcpy(&gone, ways, sizeof gone);
    a += gone;
}
inline void Mix(Channels& a, const Channels& b, const Lanes& part) {
    Mix(a.even, b.even, part);
    Mix(a.odd, b.odd, part);
}

// Calls the action for each byte of two pixels.
template <typename Action>
inline uint32_t ByBytes(uint32_t a, uint32_t b, Action action) {
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8)
        result |= static_cast<uint32_t>(action(static_cast<int32_t>(a >> shift & 255),
                                               static_cast<int32_t>(b >> shift & 255)))
                  << shift;
    return result;
}

// ---- Pixels of the image

struct Texels {
    const uint32_t* pixels;
    ptrdiff_t stride; // In pixels.
    int64_t width;
    int64_t height;

    explicit Texels(const vwd_image& image)
        : pixels(image.pixels), stride(image.stride / static_cast<int>(sizeof(uint32_t))),
          width(image.width), height(image.height) {}

    const uint32_t* Place(int64_t x, int64_t y) const { return pixels + y * stride + x; }
    uint32_t OrNothing(int64_t x, int64_t y) const {
        return x >= 0 && y >= 0 && x < width && y < height ? *Place(x, y) : 0;
    }
    uint32_t Clamped(int64_t x, int64_t y) const {
        return *Place(std::clamp<int64_t>(x, 0, width - 1), std::clamp<int64_t>(y, 0, height - 1));
    }

    template <int halvings = 0>
    Pixels At(const BlockPlaces& places) const {
        const auto at = [&](int i) {
            return *Place(places.x[i] >> halvings, places.y[i] >> halvings);
        };
        return Pixels{at(0), at(1), at(2), at(3), at(4), at(5), at(6), at(7)};
    }
};

// Between the four texels around a position.
inline uint32_t Smooth(const Texels& texels, Position at) {
    const Position corner = {at.u - one / 2, at.v - one / 2};
    const int64_t x = corner.u >> position_bits;
    const int64_t y = corner.v >> position_bits;
    const auto mix = [](uint32_t a, uint32_t b, int32_t part) {
        return ByBytes(a, b, [part](int32_t p, int32_t q) { return Mix(p, q, part); });
    };
    const int32_t part_x = PartOf(corner.u);
    return mix(mix(texels.OrNothing(x, y), texels.OrNothing(x + 1, y), part_x),
               mix(texels.OrNothing(x, y + 1), texels.OrNothing(x + 1, y + 1), part_x),
               PartOf(corner.v));
}

inline Channels Smooth(const Texels& texels, const BlockPosition& at) {
    const BlockPosition corner = at + Position{-one / 2, -one / 2};
    const BlockPlaces places(corner);
    const auto row = [&](int below) {
        const auto two = [&](int i) { // A texel and its right neighbour.
            int64_t pixels;
            std::memcpy(&pixels, texels.Place(places.x[i], places.y[i] + below), sizeof pixels);
            return pixels;
        };
        return Longs{{two(0), two(1), two(2), two(3)}, {two(4), two(5), two(6), two(7)}};
    };
    const Longs upper = row(0);
    const Longs lower = row(1);
    const Lanes part_x = PartsOf(corner.u);
    Channels mixed(upper.LowWords());
    Mix(mixed, Channels(upper.HighWords()), part_x);
    Channels below(lower.LowWords());
    Mix(below, Channels(lower.HighWords()), part_x);
    Mix(mixed, below, PartsOf(corner.v));
    return mixed;
}

// ---- The filters. Blocks are for positions that are at least `margin` inside the image. What a
// pixel shows lies up to `spread` pixels of the output around its middle.

struct Nearest {
    static constexpr double spread = 0;
    Texels texels;
    Position margin;

    Nearest(const vwd_resample_source& source, const vwd_matrix2&) : texels(*source.image) {}
    uint32_t Pixel(Position at) const {
        return texels.Clamped(at.u >> position_bits, at.v >> position_bits);
    }
    void Block(const BlockPosition& at, uint32_t* out) const {
        const Pixels pixels = texels.At(BlockPlaces(at));
        std::memcpy(out, &pixels, sizeof pixels);
    }
};

struct Bilinear {
    static constexpr double spread = 0; // Its reach in the image counts already.
    Texels texels;
    Position margin = {one / 2, one / 2};

    Bilinear(const vwd_resample_source& source, const vwd_matrix2&) : texels(*source.image) {}
    uint32_t Pixel(Position at) const { return Smooth(texels, at); }
    void Block(const BlockPosition& at, uint32_t* out) const { Smooth(texels, at).Store(out); }
};

// The mean of four samples.
struct Box {
    static constexpr double spread = 0.25;
    Texels texels;
    Position samples[4];
    Position margin;

    Box(const vwd_resample_source& source, const vwd_matrix2& to_image) : texels(*source.image) {
        constexpr vwd_point places[] = {
            {-spread, -spread}, {spread, -spread}, {-spread, spread}, {spread, spread}};
        for (int i = 0; i < 4; ++i) {
            const vwd_point p = vwd_mx_apply2(to_image, places[i]);
            samples[i] = {Fixed(p.x), Fixed(p.y)};
            margin = {std::max(margin.u, std::abs(samples[i].u) + 1),
                      std::max(margin.v, std::abs(samples[i].v) + 1)};
        }
    }
    uint32_t Pixel(Position at) const {
        uint64_t even = 0; // Two sums in each, with room above them.
        uint64_t odd = 0;
        for (const Position& sample : samples) {
            const Position p = at + sample;
            const uint32_t texel = texels.OrNothing(p.u >> position_bits, p.v >> position_bits);
            even += texel & 0x00FF00FF;
            odd += texel >> 8 & 0x00FF00FF;
        }
        return static_cast<uint32_t>((even >> 2 & 0x00FF00FF) | (odd >> 2 & 0x00FF00FF) << 8);
    }
    void Block(const BlockPosition& at, uint32_t* out) const {
        Channels sum(Pixels{});
        for (const Position& sample : samples) {
            const Channels texel(texels.At(BlockPlaces(at + sample)));
            sum.even += texel.even;
            sum.odd += texel.odd;
        }
        sum.even >>= 2;
        sum.odd >>= 2;
        sum.Store(out);
    }
};

// The filters below show something between two levels. Their mix is cut, not rounded.
struct LevelMix {
    int32_t part; // Of the coarse level, out of 65536.

    uint32_t Apply(uint32_t fine, uint32_t coarse) const {
        return ByBytes(fine, coarse,
                       [this](int32_t f, int32_t c) { return f + (((c - f) * part) >> 16); });
    }
    void Apply(Channels& fine, const Channels& coarse) const {
        Apply(fine.even, coarse.even);
        Apply(fine.odd, coarse.odd);
    }

private:
    void Apply(Lanes& fine, const Lanes& coarse) const {
        const Lanes way = coarse - fine;
        int16_t ways[2 * block];
        std::memcpy(ways, &way, sizeof ways);
        for (int16_t& each : ways)
            each = static_cast<int16_t>((each * part) >> 16);
        Lanes gone;
        std::memcpy(&gone, ways, sizeof gone);
        fine += gone;
    }
};

struct MipNearest {
    static constexpr double spread = 0;
    Texels fine;
    Texels coarse;
    LevelMix mix;
    Position margin;

    MipNearest(const vwd_resample_source& source, const vwd_matrix2&)
        : fine(*source.image), coarse(*source.coarse), mix{source.weight} {}
    uint32_t Pixel(Position at) const {
        const int64_t x = at.u >> position_bits;
        const int64_t y = at.v >> position_bits;
        return mix.Apply(fine.OrNothing(x, y), coarse.OrNothing(x / 2, y / 2));
    }
    void Block(const BlockPosition& at, uint32_t* out) const {
        const BlockPlaces places(at);
        Channels mixed(fine.At(places));
        mix.Apply(mixed, Channels(coarse.At<1>(places)));
        mixed.Store(out);
    }
};

struct MipBilinear {
    static constexpr double spread = 0;
    Texels fine;
    Texels coarse;
    LevelMix mix;
    Position margin = {one, one}; // Half a pixel of the coarse level.

    MipBilinear(const vwd_resample_source& source, const vwd_matrix2&)
        : fine(*source.image), coarse(*source.coarse), mix{source.weight} {}
    uint32_t Pixel(Position at) const {
        return mix.Apply(Smooth(fine, at), Smooth(coarse, Position{at.u >> 1, at.v >> 1}));
    }
    void Block(const BlockPosition& at, uint32_t* out) const {
        Channels mixed = Smooth(fine, at);
        mix.Apply(mixed, Smooth(coarse, BlockPosition{at.u >> 1, at.v >> 1}));
        mixed.Store(out);
    }
};

} // namespace vwd_filters
