// The choice of the interior loop, and the loops for nearly all photos: one sample a pixel, or two
// by two. Upright pictures have loops of their own.
#include "rxapi11/rot/scan.h"
#include "rxapi11/rot/track.h"

#include <algorithm>

namespace {

// Names tell the sampling, the grid and the orientation.
constexpr rot_loop near_weighted = {"rot_loop_near_weighted", rot_fill_weighted};
constexpr rot_loop near_box = {"rot_loop_near_box", rot_fill_weighted};
constexpr rot_loop near_box_row = {"rot_loop_near_box_row", rot_fill_weighted};
constexpr rot_loop near_box_col = {"rot_loop_near_box_col", rot_fill_weighted};
constexpr rot_loop near_box2 = {"rot_loop_near_box2", rot_fill_box2};
constexpr rot_loop near_box2_row = {"rot_loop_near_box2_row", rot_fill_box2_row};
constexpr rot_loop near_box2_col = {"rot_loop_near_box2_col", rot_fill_box2};
constexpr rot_loop near_single = {"rot_loop_near_single", rot_fill_single};
constexpr rot_loop near_single_row = {"rot_loop_near_single_row", rot_fill_single_row};
constexpr rot_loop bilin_weighted = {"rot_loop_bilin_weighted", rot_fill_bilinear_weighted};
constexpr rot_loop bilin_box = {"rot_loop_bilin_box", rot_fill_bilinear_box};
constexpr rot_loop bilin_single = {"rot_loop_bilin_single", rot_fill_bilinear};
constexpr rot_loop bilin_single_row = {"rot_loop_bilin_single_row", rot_fill_bilinear_row};
constexpr rot_loop bilin_single_col = {"rot_loop_bilin_single_col", rot_fill_bilinear};

const rot_loop& choose(const rot_mapping& m, bool unit) {
    const bool single = m.grid_x == 1 && m.grid_y == 1;
    const bool rows = m.orientation == rot_orientation::along_rows;
    const bool columns = m.orientation == rot_orientation::along_columns;
    if (m.bilinear) {
        if (single)
            return rows ? bilin_single_row : columns ? bilin_single_col : bilin_single;
        return unit ? bilin_box : bilin_weighted;
    }
    if (!unit)
        return near_weighted;
    if (m.grid_x == 2 && m.grid_y == 2)
        return rows ? near_box2_row : columns ? near_box2_col : near_box2;
    if (single && !columns)
        return rows ? near_single_row : near_single;
    if (m.grid_y > 10)
        return near_box;
    return rows ? near_box_row : columns ? near_box_col : near_box;
}

} // namespace

void rot_pick_loops(rot_scan& scan) {
    scan.interior = &choose(scan.mapping, scan.kernel.unit);
    scan.down = scan.mapping.y_substep;
    // Where the page goes along columns, all rows of samples read the same row of the picture.
    if (scan.interior == &near_box_col || scan.interior == &near_box2_col)
        scan.down.y = 0;
}

void rot_fill_single(rot_scan& scan, uint32_t* output, int32_t count) {
    rot_point at = scan.cur_point;
    for (int32_t i = 0; i < count; i++) {
        output[i] = *scan.rows.at(int32_t(at.x), int32_t(at.y)) | scan.opaque;
        rot_step(at, scan.mapping.x_substep);
    }
    scan.cur_point = at;
    scan.cur_x += count;
}

// Places are passed by value, here and below, so that they stay in registers.
static rot_point find_quads(rot_scan& scan, rot_quads& quads, int32_t count, rot_point at) {
    const rot_point step = scan.mapping.x_substep, down = scan.down;
    const auto find = [&](rot_point sample) {
        return scan.rows.at(int32_t(sample.x), int32_t(sample.y));
    };
    for (int32_t i = 0; i < count; i++) {
        const rot_point right = {at.x + step.x, at.y + step.y};
        const rot_point below = {at.x + down.x, at.y + down.y};
        quads.samples[0][i] = find(at);
        quads.samples[1][i] = find(right);
        quads.samples[2][i] = find(below);
        quads.samples[3][i] = find({below.x + step.x, below.y + step.y});
        at = {right.x + step.x, right.y + step.y};
    }
    return at;
}

void rot_fill_box2(rot_scan& scan, uint32_t* output, int32_t count) {
    rot_quads quads;
    for (int32_t done = 0; done < count; done += rot_block) {
        const int32_t pixels = std::min(rot_block, count - done);
        scan.cur_point = find_quads(scan, quads, pixels, scan.cur_point);
        rot_average(quads, output + done, pixels, scan.opaque);
    }
    scan.cur_x += count;
}

struct Tracks {
    rot_track x, y;
};

static Tracks find_cells(rot_rows& rows, rot_cells& cells, int32_t count, Tracks at) {
    for (int32_t i = 0; i < count; i++) {
        at.x.locate(at.y.locate(false));
        cells.upper[i] = rows.at(at.x.pixel(), at.y.pixel(), 1);
        cells.lower[i] = rows.at(at.x.pixel(), at.y.pixel() + 1, 1);
        cells.down[i] = rot_weight_of(at.y.step());
        cells.right[i] = rot_weight_of(at.x.step());
        at.x.advance();
        at.y.advance();
    }
    return at;
}

void rot_fill_bilinear(rot_scan& scan, uint32_t* output, int32_t count) {
    const rot_point& step = scan.mapping.x_substep;
    Tracks at = {{scan.cur_point.x, step.x}, {scan.cur_point.y, step.y}};
    rot_cells cells;
    for (int32_t done = 0; done < count; done += rot_block) {
        const int32_t pixels = std::min(rot_block, count - done);
        at = find_cells(scan.rows, cells, pixels, at);
        rot_blend_cells(cells, output + done, pixels, scan.opaque);
    }
    scan.cur_point = {at.x.place(), at.y.place()};
    scan.cur_x += count;
}

// The pixels of the samples on a row of the picture; offsets count from the result.
static const uint32_t* find_run(rot_scan& scan, const rot_columns& columns, int32_t samples,
                                int32_t row) {
    const rot_range touched = columns.touched(samples);
    const uint32_t* pixels = scan.rows.run(touched, row);
    return pixels ? pixels + (columns.first - touched.begin) : nullptr;
}

void rot_fill_single_row(rot_scan& scan, uint32_t* output, int32_t count) {
    rot_columns& columns = scan.columns[0];
    rot_find_columns(columns, scan.cur_point.x, scan.mapping.x_substep.x, count);
    const uint32_t* row = find_run(scan, columns, count, int32_t(scan.cur_point.y));
    if (!row)
        return rot_fill_single(scan, output, count);
    rot_pick(row, columns.offsets.data(), output, count, scan.opaque);
    scan.cur_point.x = columns.places[size_t(count)];
    scan.cur_x += count;
}

static rot_clustered_row with_clusters(const rot_scan& scan, const rot_columns& columns,
                                       const uint32_t* pixels, double y) {
    const uint32_t* next = scan.rows.foresee(columns.first, y + scan.mapping.y_step.y);
    return {pixels, next ? next : pixels, columns.clusters.data()};
}

void rot_fill_box2_row(rot_scan& scan, uint32_t* output, int32_t count) {
    const rot_point at = scan.cur_point;
    const rot_point below = {at.x + scan.down.x, at.y + scan.down.y};
    const double step = scan.mapping.x_substep.x;
    rot_columns& upper = scan.columns[0];
    rot_columns& lower = scan.columns[scan.down.x == 0 ? 0 : 1];
    rot_find_clusters(upper, at.x, step, 2 * count);
    rot_find_clusters(lower, below.x, step, 2 * count);
    const uint32_t* upper_row = find_run(scan, upper, upper.count, int32_t(at.y));
    const uint32_t* lower_row = find_run(scan, lower, lower.count, int32_t(below.y));
    if (!upper_row || !lower_row)
        return rot_fill_box2(scan, output, count);
    if (upper.clusters.empty() || lower.clusters.empty())
        rot_average_rows(upper_row, upper.offsets.data(), lower_row, lower.offsets.data(), output,
                         count, scan.opaque);
    else
        rot_average_clusters(with_clusters(scan, upper, upper_row, at.y),
                             with_clusters(scan, lower, lower_row, below.y), output, count,
                             scan.opaque);
    scan.cur_point.x = upper.places[size_t(2 * count)];
    scan.cur_x += count;
}

// Blends the two rows first, which pays unless most of their pixels are passed over.
void rot_fill_bilinear_row(rot_scan& scan, uint32_t* output, int32_t count) {
    rot_columns& columns = scan.columns[0];
    rot_find_neighbours(columns, scan.cur_point.x, scan.mapping.x_substep.x, count);
    const rot_range touched = columns.touched(count);
    const int32_t width = touched.end + 1 - touched.begin;
    rot_track y(scan.cur_point.y, 0);
    y.locate(true);
    const uint32_t* upper = scan.rows.run({touched.begin, touched.end + 1}, y.pixel());
    const uint32_t* lower = scan.rows.run({touched.begin, touched.end + 1}, y.pixel() + 1);
    if (!upper || !lower || width > 2 * count)
        return rot_fill_bilinear(scan, output, count);

    scan.blended.resize(std::max(scan.blended.size(), size_t(rot_whole_groups(width))));
    rot_blend_down(upper, lower, rot_weight_of(y.step()), scan.blended.data(), width);
    rot_blend_right(scan.blended.data() + (columns.first - touched.begin), columns.offsets.data(),
                    columns.weights.data(), output, count, scan.opaque);
    scan.cur_point.x = columns.places[size_t(count)];
    scan.cur_x += count;
}
