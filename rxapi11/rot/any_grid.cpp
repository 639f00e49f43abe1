// Loops for grids of any size and weight, and for the border of the picture: one sample after the
// other. Numbers are whole, so doubles hold their sums exactly.
#include "rxapi11/rot/scan.h"

#include <algorithm>
#include <cmath>

namespace {

using Channels = double __attribute__((vector_size(32)));
using Whole = int32_t __attribute__((vector_size(16)));

Channels channels_of(uint32_t pixel) {
    return __builtin_convertvector(Whole{int32_t(pixel & 255), int32_t(pixel >> 8 & 255),
                                         int32_t(pixel >> 16 & 255), int32_t(pixel >> 24)},
                                   Channels);
}

// For numbers that are not negative.
Channels whole_part(Channels values) {
    return __builtin_convertvector(__builtin_convertvector(values, Whole), Channels);
}

uint32_t average(Channels sum, double weights) {
    const Whole c = __builtin_convertvector(sum / weights, Whole);
    return uint32_t(c[0] | c[1] << 8 | c[2] << 16) | uint32_t(c[3]) << 24;
}

// The two pixels next to a sample along one axis.
struct Neighbours {
    int32_t first, second;
    double part; // of the second one
};
Neighbours neighbours_of(double place) {
    const double first = std::floor(place - 0.5);
    return {int32_t(first), int32_t(first) + 1, place - 0.5 - first};
}

// Puts both on the same pixel at a border, and tells whether it had to.
bool clamp(Neighbours& pixels, int32_t count) {
    if (pixels.first < 0)
        pixels.second = pixels.first = 0;
    else if (pixels.second >= count)
        pixels.second = pixels.first = count - 1;
    else
        return false;
    return true;
}

Channels blend(rot_rows& rows, const Neighbours& x, const Neighbours& y) {
    const auto blend_column = [&](int32_t column) {
        const Channels upper = channels_of(*rows.at(column, y.first));
        const Channels lower = channels_of(*rows.at(column, y.second));
        return whole_part(upper + y.part * (lower - upper));
    };
    const Channels left = blend_column(x.first), right = blend_column(x.second);
    return whole_part(left + x.part * (right - left));
}

// As rot_blend_cells does it, for one sample.
Channels blend_roughly(rot_rows& rows, const Neighbours& x, const Neighbours& y) {
    const auto step = [](Channels a, Channels b, double part) {
        const double weight = 4 * std::floor(part * 64) + 1;
        const Channels way = b - a;
        const Channels length = way < 0 ? -way : way;
        const Channels rounded = whole_part((length * weight + 127) / 255);
        return way < 0 ? a - rounded : a + rounded;
    };
    const auto blend_column = [&](int32_t column) {
        return step(channels_of(*rows.at(column, y.first)), channels_of(*rows.at(column, y.second)),
                    y.part);
    };
    return step(blend_column(x.first), blend_column(x.second), x.part);
}

// Calls sample(place) for each sample of the current pixel, which answers its channels.
template <typename Sample>
Channels sum_of_samples(const rot_scan& scan, const rot_point& down, Sample sample) {
    const rot_mapping& m = scan.mapping;
    const double* weight = scan.kernel.weights.data();
    Channels sum{};
    rot_point row = scan.cur_point;
    for (int32_t j = 0; j < m.grid_y; j++) {
        rot_point at = row;
        for (int32_t i = 0; i < m.grid_x; i++) {
            sum += *weight++ * sample(at);
            rot_step(at, m.x_substep);
        }
        rot_step(row, down);
    }
    return sum;
}

void go_on(rot_scan& scan) {
    rot_add_steps(scan.cur_point, scan.mapping.x_substep, scan.mapping.grid_x);
    scan.cur_x++;
}

template <typename Sample>
void fill(rot_scan& scan, uint32_t* output, int32_t count, Sample sample) {
    for (int32_t i = 0; i < count; i++) {
        output[i] = average(sum_of_samples(scan, scan.down, sample), scan.kernel.sum) | scan.opaque;
        go_on(scan);
    }
}

// Whether all samples of the current pixel lie in the picture: the outermost ones tell.
bool holds_pixel(const rot_scan& scan) {
    const rot_mapping& m = scan.mapping;
    rot_point left = scan.cur_point;
    for (int32_t j = 0; j < m.grid_y; j++) {
        rot_point right = left;
        rot_add_steps(right, m.x_substep, m.grid_x - 1);
        if (!scan.holds(left) || !scan.holds(right))
            return false;
        rot_step(left, m.y_substep);
    }
    return true;
}

} // namespace

void rot_fill_weighted(rot_scan& scan, uint32_t* output, int32_t count) {
    fill(scan, output, count, [&](const rot_point& at) {
        return channels_of(*scan.rows.at(int32_t(at.x), int32_t(at.y)));
    });
}

void rot_fill_bilinear_weighted(rot_scan& scan, uint32_t* output, int32_t count) {
    fill(scan, output, count, [&](const rot_point& at) {
        return blend(scan.rows, neighbours_of(at.x), neighbours_of(at.y));
    });
}

void rot_fill_bilinear_box(rot_scan& scan, uint32_t* output, int32_t count) {
    fill(scan, output, count, [&](const rot_point& at) {
        return blend_roughly(scan.rows, neighbours_of(at.x), neighbours_of(at.y));
    });
}

// The next pixel at the border; `clamped` tells whether it lacked a neighbour.
static uint32_t edge_pixel(rot_scan& scan, bool& clamped) {
    const auto sample = [&](const rot_point& at) {
        if (!scan.mapping.bilinear)
            return channels_of(*scan.rows.at(int32_t(at.x), int32_t(at.y)));
        Neighbours x = neighbours_of(at.x), y = neighbours_of(at.y);
        clamped |= clamp(x, scan.width);
        clamped |= clamp(y, scan.height);
        return blend(scan.rows, x, y);
    };
    const Channels sum = sum_of_samples(scan, scan.mapping.y_substep, sample);
    go_on(scan);
    return average(sum, scan.kernel.sum) | scan.opaque;
}

int32_t rot_edge_loop(rot_scan& scan, uint32_t* output, int32_t count) {
    int32_t done = 0;
    for (bool clamped = false; done < count && holds_pixel(scan); done++)
        output[done] = edge_pixel(scan, clamped);
    return done;
}

int32_t rot_lead_loop(rot_scan& scan, uint32_t* output, int32_t count, bool& reached) {
    reached = false;
    int32_t done = 0;
    while (done < count && !reached && holds_pixel(scan)) {
        bool clamped = false;
        output[done++] = edge_pixel(scan, clamped);
        reached = !clamped;
    }
    return done;
}
