#include "rxapi11/ssc/glyph.h"

#include "rxapi11/ssc/dropout.h"
#include "rxapi11/ssc/path_scanner.h"

#include <algorithm>

namespace {

// The pixels that a glyph's raster covers.
struct Frame {
    int32_t first_column, first_row, end_column, end_row;
};

Frame frame_of(const rip_path& path, double extent) {
    const rip_box box = rip_path_bbox(path);
    return {ssc_floor(box.x0 - extent), ssc_floor(box.y0 - extent), -ssc_floor(-(box.x1 + extent)),
            -ssc_floor(-(box.y1 + extent))};
}

ssc_glyph_bitmap empty_raster(const Frame& frame) {
    ssc_glyph_bitmap raster;
    raster.width = frame.end_column - frame.first_column;
    raster.height = frame.end_row - frame.first_row;
    raster.x_offset = -frame.first_column;
    raster.y_offset = -frame.first_row;
    return raster;
}

// Planes are added as deeper windings turn up.
void need_planes(ssc_glyph_bitmap& raster, size_t row_bytes, int32_t planes) {
    constexpr size_t most = size_t(1) << 31;
    if (planes <= raster.planes)
        return;
    const size_t size = row_bytes * size_t(raster.height);
    if (size > most / size_t(planes))
        throw std::bad_alloc();
    raster.data.resize(size * size_t(planes));
    raster.planes = planes;
}

Ref<rip_path> transpose(const rip_path& path) {
    auto transposed = make_counted<rip_path>();
    pool_vector<rip_point> points;
    for (const auto& edge : path.edges) {
        points.clear();
        for (const rip_point p : edge->points())
            points.push_back({p.y, p.x});
        transposed->edges.push_back(
            rip_edge::make(points, edge->segments(), edge->open, edge->added_line));
    }
    return transposed;
}

void set_bits(uint8_t* row, int32_t x, int32_t count) {
    const int32_t end = x + count;
    const auto first_mask = uint8_t(0xFF >> (x & 7));
    const auto last_mask = uint8_t(~(0xFF >> (end & 7)));
    if (x / 8 == end / 8) {
        row[x / 8] |= first_mask & last_mask;
        return;
    }
    row[x / 8] |= first_mask;
    for (int32_t i = x / 8 + 1; i < end / 8; i++)
        row[i] = 0xFF;
    if (last_mask)
        row[end / 8] |= last_mask;
}

// Makes a one-bit raster in two passes: along its rows, then along its columns as rows of the
// transposed path.
class BitmapMaker {
public:
    BitmapMaker(Core& core, const ssc_path_shape& shape, ssc_dropout mode, float widen,
                const Frame& frame, ssc_glyph_bitmap& raster)
        : core(core), shape(shape), mode(mode), widen(widen), frame(frame), raster(raster),
          row_bytes((size_t(raster.width) + 7) / 8) {
        need_planes(raster, row_bytes, 1);
    }

    bool make(const rip_path& path, double margin) {
        const bool finds_dropouts =
            ssc_dropout::first_pixel <= mode && mode <= ssc_dropout::nearest_pixel_no_stubs;
        ssc_dropout_record along_rows;
        ssc_dropout_record along_columns;
        if (finds_dropouts) {
            along_rows.reset(frame.first_row, frame.end_row, frame.first_column, frame.end_column);
            along_columns.reset(frame.first_column, frame.end_column, frame.first_row,
                                frame.end_row);
        }
        if (!rows(path, margin, finds_dropouts ? &along_rows : nullptr))
            return false;
        if (mode == ssc_dropout::rows_only)
            return true;
        if (!columns(path, margin, finds_dropouts ? &along_columns : nullptr))
            return false;
        if (finds_dropouts)
            ssc_dropout_fill(raster, along_rows, along_columns, mode);
        return true;
    }

private:
    // Calls `set` with each run of each line.
    template <typename Set>
    bool scan(const rip_path& path, double margin, int32_t first, int32_t end,
              ssc_dropout_record* record, const Set& set) {
        const ssc_edge_table edges = ssc_cull_edges(path, float(margin));
        shape.edges = &edges;
        shape.start_row = first;
        const auto scanner = ssc_path_scanner_new(core, shape);
        if (!scanner)
            return false;
        ssc_span_buffer& spans = scanner->state.spans;
        pool_vector<ssc_run>& runs = scanner->runs;
        for (int32_t line = first; line < end; line++) {
            ssc_path_scanner_step(*scanner, spans);
            ssc_span_list& crossings = spans.in_use()[0];
            if (widen != 0)
                ssc_adjust_crossings(crossings, widen);
            if (record)
                ssc_dropout_runs(crossings, line, *record, runs);
            else if (mode == ssc_dropout::keep_thin)
                ssc_runs_keep_thin(crossings, runs);
            else
                ssc_runs_centre(crossings, runs);
            for (const ssc_run& run : runs)
                set(line, run);
        }
        return true;
    }

    bool rows(const rip_path& path, double margin, ssc_dropout_record* record) {
        const auto set = [&](int32_t line, ssc_run run) {
            if (!limit(run, frame.first_column, raster.width))
                return;
            for (int32_t plane = 0; plane < run.level; plane++)
                set_bits(row(plane, line - frame.first_row), run.x, run.count);
        };
        return scan(path, margin, frame.first_row, frame.end_row, record, set);
    }

    bool columns(const rip_path& path, double margin, ssc_dropout_record* record) {
        const auto set = [&](int32_t line, ssc_run run) {
            if (!limit(run, frame.first_row, raster.height))
                return;
            const int32_t column = line - frame.first_column;
            const auto bit = uint8_t(0x80 >> (column & 7));
            for (int32_t plane = 0; plane < run.level; plane++)
                for (int32_t y = run.x; y < run.x + run.count; y++)
                    row(plane, y)[column / 8] |= bit;
        };
        const auto transposed = transpose(path);
        // The pen is turned over with the path.
        rip_stroke_style pen;
        if (shape.stroke) {
            pen = *shape.stroke;
            std::swap(pen.matrix.a, pen.matrix.b);
            std::swap(pen.matrix.c, pen.matrix.d);
            shape.stroke = &pen;
        }
        return scan(*transposed, margin, frame.first_column, frame.end_column, record, set);
    }

    // Makes a run relative to the raster and sees to its planes. Widened spans can reach out.
    bool limit(ssc_run& run, int32_t origin, int32_t size) {
        const int32_t start = std::max(run.x - origin, 0);
        const int32_t end = std::min(run.x - origin + run.count, size);
        run.x = start;
        run.count = end - start;
        if (start >= end)
            return false;
        need_planes(raster, row_bytes, run.level);
        return true;
    }

    uint8_t* row(int32_t plane, int32_t y) {
        return &raster.data[(size_t(plane) * size_t(raster.height) + size_t(y)) * row_bytes];
    }

    Core& core;
    ssc_path_shape shape;
    const ssc_dropout mode;
    const float widen;
    const Frame frame;
    ssc_glyph_bitmap& raster;
    const size_t row_bytes;
};

ssc_path_shape glyph_shape(rip_draw_style draw_style, const rip_stroke_style* stroke,
                           float flatness) {
    ssc_path_shape shape;
    shape.draw_style = draw_style;
    shape.stroke = stroke;
    shape.flatness = flatness;
    return shape;
}

} // namespace

std::optional<ssc_glyph_bitmap> ssc_path_bitmap(Core& core, const rip_path& path,
                                                rip_draw_style draw_style,
                                                const rip_stroke_style* stroke, ssc_dropout mode,
                                                float flatness, float widen) {
    if (path.edges.empty())
        return ssc_glyph_bitmap();
    const double extent = std::max(ssc_stroke_extent(stroke), 0.0);
    const Frame frame = frame_of(path, extent);
    ssc_glyph_bitmap raster = empty_raster(frame);
    BitmapMaker maker(core, glyph_shape(draw_style, stroke, flatness), mode, widen, frame, raster);
    const bool known = ssc_dropout::rows_only <= mode && mode <= ssc_dropout::none;
    if (known && !maker.make(path, extent))
        return std::nullopt;
    return raster;
}

std::optional<ssc_glyph_bitmap> ssc_path_alphamap(Core& core, const rip_path& path,
                                                  rip_draw_style draw_style,
                                                  const rip_stroke_style* stroke, float flatness) {
    if (path.edges.empty())
        return ssc_glyph_bitmap();
    const double extent = std::max(ssc_stroke_extent(stroke), 0.0);
    const Frame frame = frame_of(path, extent);
    ssc_glyph_bitmap raster = empty_raster(frame);
    const auto width = size_t(raster.width);
    need_planes(raster, width, 1);

    const ssc_edge_table edges = ssc_cull_edges(path, float(extent));
    ssc_path_shape shape = glyph_shape(draw_style, stroke, flatness);
    shape.edges = &edges;
    shape.start_row = frame.first_row;
    const auto scanner =
        ssc_aa_path_scanner_new(core, shape, {frame.first_column, frame.end_column, frame.end_row});
    if (!scanner)
        return std::nullopt;
    for (int32_t y = 0; y < raster.height; y++) {
        const int32_t lists = ssc_path_scanner_next(*scanner);
        need_planes(raster, width, lists);
        for (int32_t plane = 0; plane < lists; plane++) {
            const size_t row = (size_t(plane) * size_t(raster.height) + size_t(y)) * width;
            for (const ssc_run& run : ssc_row_runs(*scanner, plane))
                std::fill_n(&raster.data[row + size_t(run.x - frame.first_column)], run.count,
                            uint8_t(run.coverage * 255 + 0.5f));
        }
    }
    return raster;
}
