#include "albumist/screen/soft/resample.h"

#include "albumist/screen/soft/parallel.h"
#include "rxapi11/general/wide.h"

namespace {

constexpr int64_t one = 65536; // Positions have 16 bits behind the point.
constexpr int64_t half = one / 2;

// A position in the image.
struct Position {
    int64_t u = 0;
    int64_t v = 0;
    Position operator+(Position step) const { return {u + step.u, v + step.v}; }
};

int64_t Fixed(double x) {
    return static_cast<int64_t>(std::floor(x * one + 0.5));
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

    uint32_t At(int64_t x, int64_t y) const { return pixels[y * stride + x]; }
    uint32_t OrNothing(int64_t x, int64_t y) const {
        return x >= 0 && y >= 0 && x < width && y < height ? At(x, y) : 0;
    }
    uint32_t Clamped(int64_t x, int64_t y) const {
        return At(std::clamp<int64_t>(x, 0, width - 1), std::clamp<int64_t>(y, 0, height - 1));
    }
};

using Bytes = uint8_t __attribute__((vector_size(4)));
using Channels = int32_t __attribute__((vector_size(16)));

inline Channels Split(uint32_t pixel) {
    Bytes bytes;
    std::memcpy(&bytes, &pixel, sizeof bytes);
    return __builtin_convertvector(bytes, Channels);
}

inline uint32_t Join(Channels channels) {
    using AllBytes = uint8_t __attribute__((vector_size(16)));
    const auto all = reinterpret_cast<AllBytes>(channels);
    const Bytes bytes = __builtin_shufflevector(all, all, 0, 4, 8, 12);
    uint32_t pixel;
    std::memcpy(&pixel, &bytes, sizeof pixel);
    return pixel;
}

// From a towards b, to the nearest number.
inline Channels Mix(Channels a, Channels b, int32_t part) {
    return a + (((b - a) * part + static_cast<int32_t>(half)) >> 16);
}

// Two texels below each other are mixed with their right neighbours at once.
using TwoBytes = uint8_t __attribute__((vector_size(8)));
using TwoChannels = int32_t __attribute__((vector_size(32)));

inline TwoChannels SplitTwo(uint64_t pixels) {
    TwoBytes bytes;
    std::memcpy(&bytes, &pixels, sizeof bytes);
    return __builtin_convertvector(bytes, TwoChannels);
}

template <bool checked>
inline Channels Bilinear(const Texels& texels, Position at) {
    const int64_t x = (at.u - half) >> 16;
    const int64_t y = (at.v - half) >> 16;
    const auto two = [&](int64_t row) { // The left one is in the lower half.
        if (checked)
            return uint64_t{texels.OrNothing(x, row)} | uint64_t{texels.OrNothing(x + 1, row)}
                                                            << 32;
        uint64_t pixels;
        std::memcpy(&pixels, texels.pixels + row * texels.stride + x, sizeof pixels);
        return pixels;
    };
    const uint64_t upper = two(y);
    const uint64_t lower = two(y + 1);
    const TwoChannels left = SplitTwo((upper & 0xFFFFFFFF) | lower << 32);
    const TwoChannels right = SplitTwo(upper >> 32 | (lower & 0xFFFFFFFF00000000));
    const auto part_x = static_cast<int32_t>((at.u - half) & (one - 1));
    const auto part_y = static_cast<int32_t>((at.v - half) & (one - 1));
    const TwoChannels rows = left + (((right - left) * part_x + static_cast<int32_t>(half)) >> 16);
    return Mix(__builtin_shufflevector(rows, rows, 0, 1, 2, 3),
               __builtin_shufflevector(rows, rows, 4, 5, 6, 7), part_y);
}

// ---- Filters. Pixel<false> is for positions that lie between `low` and `high` on both axes.

struct Line {
    Position start;
    Position step; // From pixel to pixel.
};

struct Nearest {
    Texels texels;

    Nearest(const vwd_resample_source& source, const vwd_matrix&) : texels(*source.image) {}
    static constexpr int64_t low = 0;
    static constexpr int64_t high = 0; // Before the image's end.
    template <bool checked>
    uint32_t Pixel(Position at) const {
        return checked ? texels.Clamped(at.u >> 16, at.v >> 16) : texels.At(at.u >> 16, at.v >> 16);
    }
};

struct BilinearFilter {
    Texels texels;

    BilinearFilter(const vwd_resample_source& source, const vwd_matrix&) : texels(*source.image) {}
    static constexpr int64_t low = half;
    static constexpr int64_t high = half;
    template <bool checked>
    uint32_t Pixel(Position at) const {
        return Join(Bilinear<checked>(texels, at));
    }
};

struct Box {
    Texels texels;
    Position samples[4];

    Box(const vwd_resample_source& source, const vwd_matrix& inverse) : texels(*source.image) {
        constexpr double places[4][2] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
        for (int i = 0; i < 4; ++i) {
            const vwd_point p =
                vwd_mx_apply2(vwd_mx_linear_part(inverse), {places[i][0] / 4, places[i][1] / 4});
            samples[i] = {Fixed(p.x), Fixed(p.y)};
        }
    }
    static constexpr int64_t low = INT64_MAX; // No position is safe by itself.
    static constexpr int64_t high = 0;
    template <bool checked>
    uint32_t Pixel(Position at) const {
        Channels sum = {};
        for (const Position& sample : samples) {
            const Position p = at + sample;
            sum += Split(texels.OrNothing(p.u >> 16, p.v >> 16));
        }
        return Join(sum >> 2);
    }
};

inline uint32_t MixLevels(Channels fine, Channels coarse, int weight) {
    return Join(fine + (((coarse - fine) * weight) >> 16));
}

struct MipNearest {
    Texels fine;
    Texels coarse;
    int weight;

    MipNearest(const vwd_resample_source& source, const vwd_matrix&)
        : fine(*source.image), coarse(*source.coarse), weight(source.weight) {}
    static constexpr int64_t low = 0;
    static constexpr int64_t high = 0;
    template <bool checked>
    uint32_t Pixel(Position at) const {
        const int64_t x = at.u >> 16;
        const int64_t y = at.v >> 16;
        if (!checked)
            return MixLevels(Split(fine.At(x, y)), Split(coarse.At(x / 2, y / 2)), weight);
        return MixLevels(Split(fine.OrNothing(x, y)), Split(coarse.OrNothing(x / 2, y / 2)),
                         weight);
    }
};

struct MipBilinear {
    Texels fine;
    Texels coarse;
    int weight;

    MipBilinear(const vwd_resample_source& source, const vwd_matrix&)
        : fine(*source.image), coarse(*source.coarse), weight(source.weight) {}
    static constexpr int64_t low = one; // Half a pixel of the coarse level.
    static constexpr int64_t high = 2 * one;
    template <bool checked>
    uint32_t Pixel(Position at) const {
        return MixLevels(Bilinear<checked>(fine, at),
                         Bilinear<checked>(coarse, {at.u >> 1, at.v >> 1}), weight);
    }
};

// ---- Rows

// Narrows [x0, x1] to where start + x · step lies between low and high.
void Clip(double start, double step, double low, double high, double& x0, double& x1) {
    if (std::fabs(step) < 1e-7)
        return;
    double first = (low - start) / step;
    double last = (high - start) / step;
    if (first > last)
        std::swap(first, last);
    x0 = std::max(x0, first);
    x1 = std::min(x1, last);
}

// The same for whole numbers: steps from `first` up to `last`, with high left out.
void Clip(int64_t start, int64_t step, int64_t low, int64_t high, int64_t& first, int64_t& last) {
    const auto divide_up = [](int64_t a, int64_t b) { // b > 0
        return a > 0 ? (a + b - 1) / b : -(-a / b);
    };
    if (low >= high) {
        last = first;
    } else if (step == 0) {
        if (start < low || start >= high)
            last = first;
    } else if (step > 0) {
        first = std::max(first, divide_up(low - start, step));
        last = std::min(last, divide_up(high - start, step));
    } else {
        first = std::max(first, divide_up(start - high + 1, -step));
        last = std::min(last, divide_up(start - low + 1, -step));
    }
}

template <typename Filter, bool checked>
inline void FillPixels(const Filter& filter, Position at, Position step, int64_t count,
                       uint32_t* out) {
    for (int64_t i = 0; i < count; ++i, at = at + step)
        out[i] = filter.template Pixel<checked>(at);
}

template <typename Filter>
GEN_WIDE void FillSpan(const Filter& filter, const vwd_resample_source& source, const Line& line,
                       int64_t count, uint32_t* out) {
    int64_t first = 0;
    int64_t last = count;
    Clip(line.start.u, line.step.u, Filter::low, source.image->width * one - Filter::high, first,
         last);
    Clip(line.start.v, line.step.v, Filter::low, source.image->height * one - Filter::high, first,
         last);
    if (first >= last)
        first = last = count;
    const auto at = [&line](int64_t i) {
        return Position{line.start.u + i * line.step.u, line.start.v + i * line.step.v};
    };
    FillPixels<Filter, true>(filter, at(0), line.step, first, out);
    FillPixels<Filter, false>(filter, at(first), line.step, last - first, out + first);
    FillPixels<Filter, true>(filter, at(last), line.step, count - last, out + last);
}

template <typename Filter>
void Resample(const vwd_resample_source& source, const vwd_real_rect& outer,
              const vwd_matrix& matrix, const vwd_rect& box, uint32_t* pixels, int stride) {
    vwd_matrix inverse;
    vwd_invert_matrix(&matrix, &inverse);
    const Filter filter(source, inverse);
    const vwd_quad quad = vwd_map_rect(outer, matrix);
    const auto [top, bottom] = std::minmax({quad[0].y, quad[1].y, quad[2].y, quad[3].y});
    const int first_row = std::max(vwd_round_to_int(top), box.y0);
    const int last_row = std::min(vwd_round_to_int(bottom), box.y1);
    constexpr int64_t worth_a_thread = 1 << 17;
    vwd_for_rows(first_row, last_row, box.x1 - box.x0, worth_a_thread, [&](int y0, int y1) {
        for (int y = y0; y < y1; ++y) {
            // Along the middle of the row.
            const vwd_point at_zero = vwd_mx_apply(inverse, {0, y + 0.5});
            double left = box.x0;
            double right = box.x1;
            Clip(at_zero.x, inverse.a, outer.x0, outer.x1, left, right);
            Clip(at_zero.y, inverse.b, outer.y0, outer.y1, left, right);
            const int x0 = vwd_round_to_int(left);
            const int x1 = vwd_round_to_int(right);
            if (x0 >= x1)
                continue;
            const Line line = {{Fixed(at_zero.x + (x0 + 0.5) * inverse.a),
                                Fixed(at_zero.y + (x0 + 0.5) * inverse.b)},
                               {Fixed(inverse.a), Fixed(inverse.b)}};
            FillSpan(filter, source, line, x1 - x0,
                     pixels + static_cast<ptrdiff_t>(y - box.y0) * stride + (x0 - box.x0));
        }
    });
}

} // namespace

vwd_filter_reach vwd_reach_of(vwd_filter filter, const vwd_image& image) {
    const double w = image.width;
    const double h = image.height;
    const double odd_w = image.width % 2;
    const double odd_h = image.height % 2;
    switch (filter) {
    case vwd_filter::nearest:
    case vwd_filter::box:
        break;
    case vwd_filter::bilinear:
        return {{-0.5, -0.5, w + 0.5, h + 0.5}, {0.5, 0.5, w - 0.5, h - 0.5}};
    case vwd_filter::mip_nearest:
        return {{0, 0, w + odd_w, h + odd_h}, {0, 0, w, h}};
    case vwd_filter::mip_bilinear:
        if (w <= 2 || h <= 2)
            return {{-1, -1, w + odd_w + 1, h + odd_h + 1}, {}};
        return {{-1, -1, w + odd_w + 1, h + odd_h + 1}, {1, 1, w - 1, h - 1}};
    }
    return {{0, 0, w, h}, {0, 0, w, h}};
}

void vwd_resample(vwd_filter filter, const vwd_resample_source& source, const vwd_matrix& matrix,
                  const vwd_rect& box, uint32_t* pixels, int stride) {
    const vwd_real_rect outer = vwd_reach_of(filter, *source.image).outer;
    switch (filter) {
    case vwd_filter::nearest:
        return Resample<Nearest>(source, outer, matrix, box, pixels, stride);
    case vwd_filter::bilinear:
        return Resample<BilinearFilter>(source, outer, matrix, box, pixels, stride);
    case vwd_filter::box:
        return Resample<Box>(source, outer, matrix, box, pixels, stride);
    case vwd_filter::mip_nearest:
        return Resample<MipNearest>(source, outer, matrix, box, pixels, stride);
    case vwd_filter::mip_bilinear:
        return Resample<MipBilinear>(source, outer, matrix, box, pixels, stride);
    }
}
