#include "albumist/screen/soft/resample.h"

#include "albumist/screen/soft/filters.h"
#include "albumist/screen/soft/parallel.h"
#include "platform/base/wide.h"

namespace {

using namespace vwd_filters;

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

// Where a span is in the image: at its first pixel, and from pixel to pixel.
struct Line {
    Position start;
    Position step;
    Position At(int64_t i) const { return {start.u + i * step.u, start.v + i * step.v}; }
};

// The pixels from `first` up to `last` of a span.
template <typename Filter>
PLATFORM_WIDE void FillSpan(const Filter& filter, const Texels& image, const Line& line,
                            int64_t first, int64_t last, uint32_t* out) {
    int64_t inner = first;
    int64_t inner_end = last;
    const Position margin = filter.margin;
    Clip(line.start.u, line.step.u, margin.u, image.width * one - margin.u, inner, inner_end);
    Clip(line.start.v, line.step.v, margin.v, image.height * one - margin.v, inner, inner_end);
    inner = std::min(inner, last);
    inner_end = std::min(inner_end, last);
    int64_t i = first;
    for (; i < inner; ++i)
        *out++ = filter.Pixel(line.At(i));
    const BlockPosition steps = Along(line.step);
    for (; i + block <= inner_end; i += block, out += block)
        filter.Block(steps + line.At(i), out);
    for (; i < last; ++i)
        *out++ = filter.Pixel(line.At(i));
}

// `box` may be any part of what the image covers: its pixels are the same in every one.
template <typename Filter>
void Resample(const vwd_resample_source& source, vwd_real_rect outer, const vwd_matrix& matrix,
              const vwd_rect& box, uint32_t* pixels, int stride) {
    vwd_matrix inverse;
    vwd_invert_matrix(&matrix, &inverse);
    const Filter filter(source, vwd_mx_linear_part(inverse));
    const Texels image(*source.image);
    const vwd_quad quad = vwd_map_rect(outer, matrix);
    const vwd_rect whole = vwd_quad_box(quad);
    const auto [top, bottom] = std::minmax({quad[0].y, quad[1].y, quad[2].y, quad[3].y});
    const int first_row = std::max(vwd_round_to_int(top - Filter::spread), box.y0);
    const int last_row = std::min(vwd_round_to_int(bottom + Filter::spread), box.y1);
    const double spread_x = Filter::spread * (std::fabs(inverse.a) + std::fabs(inverse.c));
    const double spread_y = Filter::spread * (std::fabs(inverse.b) + std::fabs(inverse.d));
    outer = {outer.x0 - spread_x, outer.y0 - spread_y, outer.x1 + spread_x, outer.y1 + spread_y};
    constexpr int64_t worth_a_thread = 1 << 17;
    vwd_for_rows(first_row, last_row, box.x1 - box.x0, worth_a_thread, [&](int y0, int y1) {
        for (int y = y0; y < y1; ++y) {
            // Along the middle of the row.
            const vwd_point at_zero = vwd_mx_apply(inverse, {0, y + 0.5});
            double left = whole.x0;
            double right = whole.x1;
            Clip(at_zero.x, inverse.a, outer.x0, outer.x1, left, right);
            Clip(at_zero.y, inverse.b, outer.y0, outer.y1, left, right);
            const int start = vwd_round_to_int(left);
            const int x0 = std::max(start, box.x0);
            const int x1 = std::min(vwd_round_to_int(right), box.x1);
            if (x0 >= x1)
                continue;
            const Line line = {{Fixed(at_zero.x + (start + 0.5) * inverse.a),
                                Fixed(at_zero.y + (start + 0.5) * inverse.b)},
                               {Fixed(inverse.a), Fixed(inverse.b)}};
            FillSpan(filter, image, line, x0 - start, x1 - start,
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
        return Resample<Bilinear>(source, outer, matrix, box, pixels, stride);
    case vwd_filter::box:
        return Resample<Box>(source, outer, matrix, box, pixels, stride);
    case vwd_filter::mip_nearest:
        return Resample<MipNearest>(source, outer, matrix, box, pixels, stride);
    case vwd_filter::mip_bilinear:
        return Resample<MipBilinear>(source, outer, matrix, box, pixels, stride);
    }
}
