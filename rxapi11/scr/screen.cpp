#include "rxapi11/scr/screen.h"

#include "rxapi11/general/samples.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

int64_t modulo(int64_t value, int64_t period) {
    return (value % period + period) % period;
}

size_t bytes_for(int64_t dots) {
    return size_t(dots + 7) / 8;
}

struct choice {
    size_t screen = 0;
    int64_t repeat = 1;
    double mismatch = INFINITY;
};

// Fine screens are not enlarged: their few levels would show.
choice choose_screen(const scr_set& set, double cell_size) {
    constexpr double near_enough = 1.118033988749895, least_to_enlarge = 10;
    choice best;
    for (int64_t repeat = 1;; repeat++) {
        for (size_t i = 0; i < set.screens.size(); i++) {
            const double size = set.effective_size(i);
            const double ratio = size * double(repeat) / cell_size;
            const double mismatch = std::max(ratio, 1 / ratio);
            if ((repeat == 1 || i == 0 || size >= least_to_enlarge) && mismatch < best.mismatch)
                best = {i, repeat, mismatch};
        }
        if (best.mismatch <= near_enough || cell_size < double(repeat) * least_to_enlarge)
            return best;
    }
}

scr_screen::separation transformed(const scr_cell& cell, const uint8_t* thresholds,
                                   const scr_transform& by) {
    scr_screen::separation made{cell, {}};
    if (by.a == 0)
        std::swap(made.cell.width, made.cell.height);
    made.thresholds.resize(size_t(cell.width) * size_t(cell.height));
    // The middle of a dot is moved; twice its place is a whole number.
    for (int64_t j = 0; j < cell.height; j++)
        for (int64_t i = 0; i < cell.width; i++) {
            const int64_t x = (by.a * (2 * i + 1) + by.b * (2 * j + 1) + 2 * by.e) >> 1;
            const int64_t y = (by.c * (2 * i + 1) + by.d * (2 * j + 1) + 2 * by.f) >> 1;
            made.thresholds[size_t(modulo(y, made.cell.height) * made.cell.width +
                                   modulo(x, made.cell.width))] = *thresholds++;
        }
    return made;
}

// The thresholds of `count` dots from `position` on in a row of a cell, without going round.
void copy_thresholds(const uint8_t* cell_row, int64_t position, int64_t repeat, size_t count,
                     uint8_t* to) {
    if (repeat == 1) {
        std::memcpy(to, cell_row + position, count);
        return;
    }
    for (size_t i = 0; i < count; i++)
        to[i] = cell_row[(position + int64_t(i)) / repeat];
}

void fill_thresholds(const scr_screen::separation& separation, int64_t repeat, int64_t x, int64_t y,
                     std::span<uint8_t> row) {
    const scr_cell& cell = separation.cell;
    const int64_t width = cell.width * repeat, height = cell.height * repeat;
    const bool by_columns = cell.shifts_in_y && cell.shift != 0;
    const double step = ((by_columns ? cell.height : cell.width) - cell.shift) * double(repeat);
    double down = double(y) + (by_columns ? double(x / width) * step : 0);
    int64_t position =
        modulo(x + (by_columns ? 0 : std::llround(step * double(y / height))), width);
    for (size_t done = 0; done < row.size(); position = 0) {
        if (!by_columns && done >= size_t(width)) { // It repeats from here on.
            const size_t period = done - done % size_t(width);
            const size_t count = std::min(period, row.size() - done);
            std::memcpy(&row[done], &row[done - period], count);
            done += count;
            continue;
        }
        const int64_t cell_row = modulo(std::llround(down), height) / repeat;
        const size_t count = std::min(size_t(width - position), row.size() - done);
        copy_thresholds(&separation.thresholds[size_t(cell_row * cell.width)], position, repeat,
                        count, &row[done]);
        done += count;
        down += by_columns ? step : 0;
    }
}

// Turns each threshold into 1 or 0. The two usual forms have loops that can be vectorised.
template <int step>
void compare_at_step(uint8_t* __restrict row, const uint8_t* __restrict samples, size_t count) {
    for (size_t i = 0; i < count; i++)
        row[i] = row[i] < samples[i * step];
}

void compare(uint8_t* row, const scr_samples& samples) {
    if (samples.dots_each == 1 && samples.step == 1)
        return compare_at_step<1>(row, samples.first, size_t(samples.count));
    if (samples.dots_each == 1 && samples.step == 4)
        return compare_at_step<4>(row, samples.first, size_t(samples.count));
    for (ptrdiff_t i = 0; i < samples.count; i++)
        for (int dot = 0; dot < samples.dots_each; dot++, row++)
            *row = *row < samples.first[i * samples.step];
}

} // namespace

std::unique_ptr<scr_screen> scr_screen_new(Core& core, const scr_set& set, double frequency,
                                           double resolution, int separations) {
    constexpr double largest_cell = 1e4;
    const double wanted = resolution / frequency;
    const choice chosen = choose_screen(set, wanted > 0.5 ? std::min(wanted, largest_cell) : 0.5);
    double factor;
    const scr_set_screen& definition = set.definition(chosen.screen, factor);
    auto screen = std::make_unique<scr_screen>();
    screen->replication = chosen.repeat * int64_t(factor);
    screen->frequency = resolution / (double(screen->replication) * definition.size);
    const size_t own = definition.separations.size();
    for (size_t wanted_ink = 0; wanted_ink < size_t(separations); wanted_ink++) {
        scr_transform transform;
        for (size_t round = 0; round < wanted_ink / own; round++)
            transform = transform.then(definition.transform);
        const scr_separation* separation = &definition.separations[wanted_ink % own];
        for (; separation->like; separation = &definition.separations[*separation->like])
            transform = transform.then(separation->transform);
        const scr_cell& cell = separation->cell;
        if (cell.offset + size_t(cell.width) * size_t(cell.height) > set.data.size()) {
            error_issue(core, 604012, set.name);
            return nullptr;
        }
        screen->separations.push_back(transformed(cell, &set.data[cell.offset], transform));
    }
    return screen;
}

void scr_halftone_scanline(scr_screen& screen, int separation, int x, int y,
                           const scr_samples& samples, uint8_t* bits) {
    const size_t dots = size_t(samples.count) * size_t(samples.dots_each);
    const size_t bytes = bytes_for(int64_t(dots));
    screen.row.resize(bytes * 8);
    uint8_t* row = screen.row.data();
    fill_thresholds(screen.separations[size_t(separation)], screen.replication, x, y, {row, dots});
    compare(row, samples);
    std::fill(row + dots, row + bytes * 8, 0);
    for (size_t i = 0; i < bytes; i++) {
        uint64_t eight;
        std::memcpy(&eight, row + i * 8, 8);
        bits[i] = uint8_t(eight * 0x8040201008040201 >> 56); // Gathers the lowest bit of each byte.
    }
}

void gen_screen_scanline(scr_screen& screen, const gen_screening& row) {
    const size_t channels = row.planes.size();
    const int64_t padded_dots = int64_t(row.padded_width) * row.dots_each;
    const size_t used = bytes_for(int64_t(row.width) * row.dots_each);
    for (size_t channel = 0; channel < channels; channel++) {
        const size_t byte = row.opacity && channel + 1 == channels ? 3 : channel;
        const uint8_t* first = row.source + size_t(row.first_pixel) * 4 + byte;
        uint8_t* plane = row.planes[channel];
        scr_halftone_scanline(screen, int(channel), row.x, row.y,
                              {first, row.width, 4, row.dots_each}, plane);
        std::fill(plane + used, plane + std::max(used, bytes_for(padded_dots)), 0);
        if (row.inverted && !row.interleaved)
            gen_invert_bytes({plane, bytes_for(padded_dots)});
    }
    if (!row.interleaved)
        return;
    const std::vector<const uint8_t*> planes(row.planes.begin(), row.planes.end());
    gen_interleave_bits(planes, row.interleaved, int(padded_dots));
    if (row.inverted)
        gen_invert_bytes({row.interleaved, bytes_for(padded_dots * int64_t(channels))});
}
