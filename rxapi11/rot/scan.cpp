#include "rxapi11/rot/scan.h"

#include <algorithm>
#include <cmath>
#include <limits>

void rot_start_scan(rot_scan& scan) {
    const rot_mapping& m = scan.mapping;
    const rip_matrix& to_source = m.to_source;
    const double x = scan.band.x + 0.5 / m.grid_x, y = scan.band.y + 0.5 / m.grid_y;
    scan.row_start = {to_source.a * x + to_source.c * y + to_source.e,
                      to_source.b * x + to_source.d * y + to_source.f};
    scan.row_end = scan.row_start;
    rot_add_steps(scan.row_end, m.x_substep, int64_t(scan.band.width) * m.grid_x - 1);
    scan.cur_point = scan.row_start;
    scan.cur_x = scan.band.x;
    scan.cur_row = scan.chunk_end = scan.band.y;
}

static bool row_outside(const rot_scan& scan) {
    const rot_point &a = scan.row_start, &b = scan.row_end;
    return (a.x < 0 && b.x < 0) || (a.y < 0 && b.y < 0) ||
           (a.x >= scan.width && b.x >= scan.width) || (a.y >= scan.height && b.y >= scan.height);
}

// The part of the picture under some rows of the page, beginning with the current one.
static rot_footprint footprint(const rot_scan& scan, int32_t rows) {
    return rot_footprint::of(scan.mapping, scan.row_start,
                             int64_t(scan.band.width) * scan.mapping.grid_x,
                             int64_t(rows) * scan.mapping.grid_y);
}

bool rot_go_to_row(rot_scan& scan, int32_t row) {
    if (row > scan.cur_row) {
        const int64_t steps = (int64_t(row) - scan.cur_row) * scan.mapping.grid_y;
        rot_add_steps(scan.row_start, scan.mapping.y_substep, steps);
        rot_add_steps(scan.row_end, scan.mapping.y_substep, steps);
        scan.cur_point = scan.row_start;
        scan.cur_x = scan.band.x;
        scan.cur_row = row;
        scan.has_limits = false;
    }
    if (row_outside(scan))
        return false;
    if (row >= scan.chunk_end) {
        const int32_t rows = std::min(scan.chunk_rows, scan.band.y + scan.band.height - row);
        scan.chunk_end = row + rows;
        scan.rows.set_footprint(footprint(scan, rows));
    }
    scan.rows.keep(footprint(scan, 1).rows(scan.height));
    return true;
}

static void skip_pixel(rot_scan& scan) {
    rot_add_steps(scan.cur_point, scan.mapping.x_substep, scan.mapping.grid_x);
    scan.cur_x++;
}

// Whether all samples of the current pixel lie inside the picture and not on its border.
static bool is_whole_pixel(const rot_scan& scan) {
    rot_point row = scan.cur_point;
    for (int32_t j = 0; j < scan.mapping.grid_y; j++) {
        rot_point at = row;
        for (int32_t i = 0; i < scan.mapping.grid_x; i++) {
            if (!scan.holds(at) || at.x == 0 || at.y == 0)
                return false;
            rot_step(at, scan.mapping.x_substep);
        }
        rot_step(row, scan.mapping.y_substep);
    }
    return true;
}

// How many whole pixels fit between a sample and the side that it moves to. `margin` keeps it away
// from that side.
static int32_t rot_steps_to_edge(const rot_scan& scan, const rot_point& from, double margin) {
    constexpr double most = std::numeric_limits<int32_t>::max() / 2;
    const auto steps = [&](double place, double step, double size) {
        if (std::fabs(step) <= 0.00001)
            return most;
        const double way = step > 0 ? size - margin - place : margin - place;
        return std::clamp(std::trunc(way * (1 / step)), 0.0, most);
    };
    return int32_t(std::min(steps(from.x, scan.mapping.x_step.x, scan.width),
                            steps(from.y, scan.mapping.x_step.y, scan.height)));
}

static void find_limits(rot_scan& scan) {
    int32_t safe = std::numeric_limits<int32_t>::max(), inside = safe;
    rot_point sample = scan.cur_point;
    for (int32_t j = 0; j < scan.mapping.grid_y; j++) {
        safe = std::min(safe, rot_steps_to_edge(scan, sample, scan.mapping.bilinear ? 0.5 : 0));
        inside = std::min(inside, rot_steps_to_edge(scan, sample, 0));
        rot_step(sample, scan.mapping.y_substep);
    }
    // Sums of many steps are not exact, so a pixel in 10,000 is left to the border.
    const int32_t margin = int32_t(std::ceil(inside * 0.0001));
    scan.safe_end_x = scan.cur_x + std::max(safe - 1, 0) - margin + 1;
    scan.has_limits = true;
}

// The pixels of the picture as they are.
static rot_span copy_row(rot_scan& scan, int32_t count) {
    const int32_t column = int32_t(scan.cur_point.x);
    count = std::min(count, scan.width - column);
    const uint32_t* pixels = scan.rows.run({column, column + count}, int32_t(scan.cur_point.y));
    if (!pixels)
        return {};
    const rot_span span = {pixels, scan.cur_x, count};
    rot_add_steps(scan.cur_point, scan.mapping.x_substep, count);
    scan.cur_x += count;
    return span;
}

static rot_span rot_filtered_row(rot_scan& scan, int32_t count) {
    const int32_t first_x = scan.cur_x;
    uint32_t* output = scan.output.data();
    const int32_t interior = std::clamp(scan.safe_end_x - first_x, 0, count);
    int32_t done = 0;
    if (interior > 0) {
        bool reached = true;
        if (scan.mapping.bilinear)
            done = rot_lead_loop(scan, output, interior, reached);
        if (reached && done < interior) {
            scan.interior->fill(scan, output + done, interior - done);
            done = interior;
        }
    }
    if (interior < count)
        done += rot_edge_loop(scan, output + done, count - done);
    if (scan.unpremultiply)
        rot_unpremultiply(output, done);
    return {output, first_x, done};
}

rot_span rot_produce_row(rot_scan& scan, int32_t x, int32_t count) {
    if (scan.cur_x < x) {
        rot_add_steps(scan.cur_point, scan.mapping.x_substep,
                      (int64_t(x) - scan.cur_x) * scan.mapping.grid_x);
        scan.cur_x = x;
    }
    const int32_t end = x + count;
    while (scan.cur_x < end && !scan.holds(scan.cur_point))
        skip_pixel(scan);
    while (scan.cur_x < end && !is_whole_pixel(scan))
        skip_pixel(scan);
    if (scan.cur_x >= end)
        return {};
    count = end - scan.cur_x;
    if (scan.mapping.copies)
        return copy_row(scan, count);

    if (!scan.has_limits)
        find_limits(scan);
    scan.output.resize(std::max(scan.output.size(), size_t(rot_whole_groups(count) + rot_group)));
    return rot_filtered_row(scan, count);
}

rot_span rot_grey_span(rot_scan& scan, int32_t x, int32_t count) {
    scan.output.assign(size_t(count), rot_grey);
    return {scan.output.data(), x, count};
}
