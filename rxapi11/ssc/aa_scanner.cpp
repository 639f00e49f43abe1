// Smooth paths: each pixel's coverage is computed from the outlines themselves.
#include "rxapi11/ssc/path_scanner.h"
#include "rxapi11/ssc/run_list.h"
#include "rxapi11/ssc/sweep.h"

#include <algorithm>

struct ssc_aa_path_scanner final : PoolObject, ssc_outline_sink {
    ssc_aa_path_scanner(Core& core, const ssc_path_shape& shape, const ssc_area& area)
        : state(core.state<ssc_state>()), sweep(core.state<ssc_sweep_work>()), shape(shape),
          row(shape.start_row), outlines(core, shape, false),
          tracer(shape.start_row, area, core.state<ssc_trace_memory>()) {}

    void outline(std::span<const rip_point> points) override { tracer.trace(points, row); }

    ssc_state& state;
    ssc_sweep_work& sweep;
    ssc_path_shape shape;
    int32_t row;
    ssc_outlines outlines;
    ssc_tracer tracer;
    ssc_run_list room; // where rows are written
    ssc_run_list clipped;
    ssc_runs runs;                    // of either
    pool_vector<ssc_run_list> layers; // with the draw style that paints each depth of winding
};

ssc_aa_path_scanner_ptr ssc_aa_path_scanner_new(Core& core, const ssc_path_shape& shape,
                                                const ssc_area& area) {
    if (!ssc_check_shape(core, shape))
        return nullptr;
    return ssc_aa_path_scanner_ptr(new ssc_aa_path_scanner(core, shape, area));
}

void ssc_path_scanner_free(ssc_aa_path_scanner* scanner) {
    delete scanner;
}

// Cuts a layer, in which no pixel is covered more than once.
static void clip(const ssc_aa_path_scanner& s, ssc_run_list& layer) {
    const ssc_area& area = s.tracer.painted();
    const auto& range = s.shape.range;
    if (s.shape.clips)
        ssc_clip_runs_by_stack(*s.shape.clips, range ? range->x_min : float(area.first_column),
                               range ? range->x_max : float(area.end_column), s.state, layer);
    else if (range &&
             (range->x_min > float(area.first_column) || range->x_max < float(area.end_column)))
        ssc_cut_runs_to_range(range->x_min, range->x_max, layer);
}

int32_t ssc_path_scanner_next(ssc_aa_path_scanner& s) {
    const ssc_area& area = s.tracer.painted();
    if (s.row >= area.end_row || area.first_column >= area.end_column)
        return 0;
    // An outline that begins at the very bottom of this row belongs to it already.
    s.outlines.take_until(s.row + 1, s);
    const rip_draw_style style = s.shape.draw_style;
    const bool counts = style == rip_draw_style::winding_counting;
    const ssc_runs runs = ssc_sweep_row(s.tracer, s.row++, style == rip_draw_style::odd_even,
                                        counts ? unbounded : 1, s.sweep, s.room);
    if (runs.empty())
        return 0;
    if (!counts) {
        s.runs = runs;
        if (s.shape.clips || s.shape.range) {
            s.clipped.assign(runs.begin(), runs.end());
            clip(s, s.clipped);
            s.runs = s.clipped;
        }
        return 1;
    }
    float greatest = 0;
    for (const ssc_run& run : runs)
        greatest = std::max(greatest, run.coverage);
    const auto depth = int32_t(std::ceil(greatest));
    if (s.layers.size() < size_t(depth))
        s.layers.resize(size_t(depth));
    for (int32_t i = 0; i < depth; i++) {
        ssc_output_layer(runs, i, s.layers[size_t(i)]);
        clip(s, s.layers[size_t(i)]);
    }
    return depth;
}

ssc_runs ssc_row_runs(const ssc_aa_path_scanner& s, int32_t list) {
    if (s.shape.draw_style == rip_draw_style::winding_counting)
        return s.layers[size_t(list)];
    return s.runs;
}
