// Small shapes and readable rows for the tests of this folder.
#pragma once

#include "rxapi11/ssc/scanner.h"

#include <cmath>
#include <gmock/gmock.h>
#include <initializer_list>
#include <vector>

inline Ref<const rip_edge> polygon(std::vector<rip_point> points) {
    points.push_back(points[0]);
    const std::vector<rip_segment> lines(points.size() - 1, rip_segment::line);
    return rip_edge::make(points, lines, false, false);
}
inline Ref<const rip_edge> open_line(const std::vector<rip_point>& points) {
    const std::vector<rip_segment> lines(points.size() - 1, rip_segment::line);
    return rip_edge::make(points, lines, true, false);
}
inline Ref<const rip_edge> rectangle(float x0, float y0, float x1, float y1) {
    return polygon({{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}});
}
inline rip_path path_of(std::initializer_list<Ref<const rip_edge>> edges) {
    rip_path path;
    path.edges.assign(edges.begin(), edges.end());
    return path;
}

// A row as one value a column.
using Row = std::vector<double>;

inline Row row_of_runs(ssc_runs runs, int32_t columns) {
    Row row(size_t(columns), 0.0);
    for (const ssc_run& run : runs)
        for (int32_t x = run.x; x < run.x + run.count; x++)
            row.at(size_t(x)) += run.coverage;
    return row;
}
inline Row row_of_levels(ssc_runs runs, int32_t columns) {
    Row row(size_t(columns), 0.0);
    for (const ssc_run& run : runs)
        for (int32_t x = run.x; x < run.x + run.count; x++)
            row.at(size_t(x)) += run.level;
    return row;
}

inline auto near_row(const Row& expected, double tolerance = 1e-6) {
    return testing::Pointwise(testing::DoubleNear(tolerance), expected);
}

// The coverage of a smooth path, row by row.
inline std::vector<Row> smooth_rows(const rip_path& path, ssc_path_shape shape, int32_t columns,
                                    int32_t rows) {
    Core core;
    const auto edges = ssc_cull_edges(path, float(ssc_stroke_extent(shape.stroke)));
    shape.edges = &edges;
    const auto scanner = ssc_aa_path_scanner_new(core, shape, {0, columns, rows});
    std::vector<Row> result;
    for (int32_t y = shape.start_row; y < rows; y++)
        result.push_back(ssc_path_scanner_next(*scanner) > 0
                             ? row_of_runs(ssc_row_runs(*scanner, 0), columns)
                             : Row(size_t(columns), 0.0));
    return result;
}
