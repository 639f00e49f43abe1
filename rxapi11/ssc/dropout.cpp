#include "rxapi11/ssc/dropout.h"

#include <algorithm>

void ssc_dropout_record::reset(int32_t first_line, int32_t end_line, int32_t first_position,
                               int32_t end_position) {
    line_origin = first_line;
    position_origin = first_position;
    lines = end_line - first_line;
    positions = end_position - first_position;
    first_inked_line = lines;
    first_inked_position = positions;
    grid.assign(size_t(lines) * (size_t(positions) + 1), 0);
}

int32_t ssc_dropout_record::crossings(int32_t line, int32_t gap) const {
    if (line < 0 || line >= lines || gap < 0 || gap > positions)
        return 0;
    return grid[size_t(line) * (size_t(positions) + 1) + size_t(gap)];
}

void ssc_dropout_record::count_crossing(int32_t line, int32_t gap) {
    if (line < 0 || line >= lines || gap < 0 || gap > positions)
        return;
    uint8_t& count = grid[size_t(line) * (size_t(positions) + 1) + size_t(gap)];
    count += count < 255;
}

void ssc_adjust_crossings(ssc_span_list& crossings, double widen) {
    for (size_t i = 0; i < crossings.size(); i++) {
        ssc_crossing& crossing = crossings[i];
        crossing.x += crossing.value > 0 ? -widen : widen;
        if (i > 0)
            crossing.x = std::max(crossing.x, crossings[i - 1].x);
    }
}

void ssc_dropout_runs(const ssc_span_list& crossings, int32_t line, ssc_dropout_record& record,
                      pool_vector<ssc_run>& runs) {
    runs.clear();
    if (crossings.empty())
        return;
    const int32_t record_line = line - record.line_origin;
    const int32_t origin = record.position_origin;
    int32_t start = ssc_centre_column(crossings[0].x);
    for (size_t i = 0; i + 1 < crossings.size(); i++) {
        const double x = crossings[i].x;
        const double end_x = crossings[i + 1].x;
        const int32_t level = crossings[i].value;
        const int32_t end = ssc_centre_column(end_x);
        record.count_crossing(record_line, start - origin);
        if (level > 0) {
            if (start < end) {
                runs.push_back({.x = start, .count = end - start, .level = level});
                record.first_inked_position = std::min(record.first_inked_position, start - origin);
            } else {
                const int32_t chosen = end_x - start >= start - x ? start : start - 1;
                record.candidates.push_back({record_line, start - 1 - origin, chosen - origin});
            }
            record.first_inked_line = std::min(record.first_inked_line, record_line);
        }
        start = end;
    }
    record.count_crossing(record_line, start - origin);
}

// A stub is the end of a thin part: the outline does not go on both before and after this line.
static bool is_stub(const ssc_dropout_candidate& candidate, const ssc_dropout_record& own,
                    const ssc_dropout_record& other) {
    const int32_t line = candidate.line;
    const int32_t gap = candidate.before + 1;
    if (line == 0 || gap < 0)
        return true;
    const auto around = [&](int32_t next_line, int32_t other_gap) {
        return own.crossings(next_line, gap) + other.crossings(gap, other_gap) +
               other.crossings(gap - 1, other_gap);
    };
    return around(line + 1, line + 1) == 0 || around(line - 1, line) == 0;
}

namespace {

// The first plane of a raster, as lines of one pass.
class Plane {
public:
    Plane(ssc_glyph_bitmap& raster, bool lines_are_rows)
        : raster(raster), row_bytes((size_t(raster.width) + 7) / 8),
          lines_are_rows(lines_are_rows) {}

    int32_t positions() const { return lines_are_rows ? raster.width : raster.height; }
    bool get(int32_t line, int32_t position) const {
        return byte(line, position) & bit(line, position);
    }
    void set(int32_t line, int32_t position) { byte(line, position) |= bit(line, position); }

private:
    uint8_t& byte(int32_t line, int32_t position) const {
        const int32_t x = lines_are_rows ? position : line;
        const int32_t y = lines_are_rows ? line : position;
        return raster.data[size_t(y) * row_bytes + size_t(x / 8)];
    }
    uint8_t bit(int32_t line, int32_t position) const {
        return uint8_t(0x80 >> ((lines_are_rows ? position : line) & 7));
    }

    ssc_glyph_bitmap& raster;
    size_t row_bytes;
    bool lines_are_rows;
};

} // namespace

static void fill_candidates(Plane plane, const ssc_dropout_record& own,
                            const ssc_dropout_record& other, int32_t first_inked,
                            ssc_dropout mode) {
    const bool nearest =
        mode == ssc_dropout::nearest_pixel || mode == ssc_dropout::nearest_pixel_no_stubs;
    const bool no_stubs =
        mode == ssc_dropout::first_pixel_no_stubs || mode == ssc_dropout::nearest_pixel_no_stubs;
    for (const ssc_dropout_candidate& candidate : own.candidates) {
        // Both pixels stay within what is inked anyway.
        const int32_t before = candidate.before + (candidate.before < first_inked);
        const int32_t after = candidate.before + (candidate.before + 1 < plane.positions());
        if (before < first_inked || before >= plane.positions())
            continue;
        const int32_t chosen = candidate.chosen + (candidate.chosen < first_inked);
        if (no_stubs && is_stub(candidate, own, other))
            continue;
        if (!plane.get(candidate.line, before) && !plane.get(candidate.line, after))
            plane.set(candidate.line, nearest ? std::min(chosen, plane.positions() - 1) : before);
    }
}

void ssc_dropout_fill(ssc_glyph_bitmap& raster, const ssc_dropout_record& along_rows,
                      const ssc_dropout_record& along_columns, ssc_dropout mode) {
    const int32_t left = std::min(along_rows.first_inked_position, along_columns.first_inked_line);
    const int32_t top = std::min(along_columns.first_inked_position, along_rows.first_inked_line);
    fill_candidates(Plane(raster, true), along_rows, along_columns, left, mode);
    fill_candidates(Plane(raster, false), along_columns, along_rows, top, mode);
}
