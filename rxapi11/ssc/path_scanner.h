// Sampled paths: the scanner as the other files of this module see it.
#pragma once

#include "rxapi11/ssc/scanner.h"
#include "rxapi11/ssc/sides.h"
#include "rxapi11/ssc/state.h"

// Goes through the outlines of a shape in the order in which rows meet them.
class ssc_outlines {
public:
    // With `as_they_are` the points are neither moved nor changed.
    ssc_outlines(Core& core, const ssc_path_shape& shape, bool as_they_are);

    // Hands over the outlines of all sub-paths that begin in `row` of the device or above. Those
    // with points that are not finite are left out.
    void take_until(int32_t row, ssc_outline_sink& receiver);
    // Where the next one begins.
    int32_t next_row() const {
        return position < edges.size() ? edges[position].first_row + row_offset : INT32_MAX;
    }

private:
    ssc_state& state;
    const ssc_edge_table& edges;
    size_t position = 0;
    float flatness;
    rip_point offset;
    int32_t row_offset; // rows by which the shape is moved
    bool as_they_are;
    std::optional<ssc_stroke_params> pen;
};

struct ssc_path_scanner : PoolObject {
    ssc_path_scanner(Core& core, const ssc_path_shape& shape, int32_t samples, bool as_they_are);

    ssc_state& state;
    ssc_path_shape shape;
    int32_t samples;
    int32_t row;
    ssc_outlines outlines;
    ssc_sides sides;
    pool_vector<ssc_run> runs;
};

// Fails with error 1301099 when the shape is a stroke whose matrix cannot be inverted.
bool ssc_check_shape(Core& core, const ssc_path_shape& shape);

// One row as crossings with directions, one list for each line of samples.
void ssc_edges_step(ssc_path_scanner& scanner, ssc_span_buffer& spans);
// One row as lists with levels, cut by the shape's range and clips.
void ssc_path_scanner_step(ssc_path_scanner& scanner, ssc_span_buffer& spans);
