// Smooth paths: each pixel's coverage is computed from the outlines themselves.
#include "rxapi11/ssc/path_scanner.h"
#include "rxapi11/ssc/run_list.h"
#include "rxapi11/ssc/sweep.h"

#include <algorithm>
#include <cstring>
#include <optional>

// The scanner works ahead, so that the outlines of a small shape are traced and added up while they
// are in the processor's cache, and only their runs wait for the page to come to their rows.
struct ssc_aa_path_scanner final : PoolObject, ssc_outline_sink {
    ssc_aa_path_scanner(Core& core, const ssc_path_shape& shape, const ssc_area& area)
        : counts(shape.draw_style == rip_draw_style::winding_counting),
          cut(shape.clips || shape.range), core(core), shape(shape), area(area),
          row(area.first_column < area.end_column ? shape.start_row : area.end_row),
          outlines(core, shape, false) {}

    void outline(std::span<const rip_point> points) override { tracer->trace(points, row); }
    [[gnu::noinline]] void work_ahead();
    ssc_runs next_row();

    // What each row needs stands together.
    const ssc_run* next = nullptr; // row of those ahead, as the sweep writes them
    const ssc_run* end = nullptr;
    ssc_runs runs;     // of the current row
    const bool counts; // each depth of winding is a list
    const bool cut;

    Core& core;
    ssc_path_shape shape;
    ssc_area area;
    int32_t row; // the next one to be worked out
    ssc_outlines outlines;
    std::unique_ptr<ssc_run[], ssc_pool_release> ahead;
    std::optional<ssc_tracer> tracer;
    ssc_trace_memory memory; // between two parts of a large shape
    ssc_run_list clipped;
    pool_vector<ssc_run_list> layers; // by depth of winding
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
    const ssc_area& area = s.area;
    const auto& range = s.shape.range;
    if (s.shape.clips)
        ssc_clip_runs_by_stack(*s.shape.clips, range ? range->x_min : float(area.first_column),
                               range ? range->x_max : float(area.end_column),
                               s.core.state<ssc_state>(), layer);
    else if (range &&
             (range->x_min > float(area.first_column) || range->x_max < float(area.end_column)))
        ssc_cut_runs_to_range(range->x_min, range->x_max, layer);
}

void ssc_aa_path_scanner::work_ahead() {
    constexpr size_t enough = 2048; // runs
    auto& shared = core.state<ssc_trace_memory>();
    auto& sweep = core.state<ssc_sweep_work>();
    if (tracer)
        std::swap(shared, memory);
    else
        tracer.emplace(row, area, shared);
    sweep.used = 0;
    while (row < area.end_row && sweep.used < enough) {
        // An outline that begins at the very bottom of a row belongs to it already.
        outlines.take_until(row + 1, *this);
        row = ssc_sweep_rows(*tracer, row, std::min(area.end_row, outlines.next_row() - 1), enough,
                             shape.draw_style == rip_draw_style::odd_even, counts ? unbounded : 1,
                             sweep);
    }
    const size_t bytes = sweep.used * sizeof(ssc_run);
    ahead.reset(static_cast<ssc_run*>(sqm_alloc(sqm_thread_pool(), bytes)));
    if (!ahead)
        throw std::bad_alloc();
    std::memcpy(ahead.get(), sweep.rows.data(), bytes);
    next = ahead.get();
    end = next + sweep.used;
    if (row < area.end_row)
        std::swap(shared, memory);
    else if (shared.room > ssc_trace_memory::usual_room)
        shared = {};
}

ssc_runs ssc_aa_path_scanner::next_row() {
    if (next == end) {
        if (row >= area.end_row)
            return {};
        work_ahead();
    }
    const ssc_run* const head = next;
    next += head->count + 1;
    return {head + 1, size_t(head->count)};
}

// Rows that are cut, or that are told by depth of winding. It is a function of its own, as most
// rows are neither.
[[gnu::noinline]] static int32_t make_lists(ssc_aa_path_scanner& s, ssc_runs runs) {
    if (runs.empty())
        return 0;
    if (!s.counts) {
        s.clipped.assign(runs.begin(), runs.end());
        clip(s, s.clipped);
        s.runs = s.clipped;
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

int32_t ssc_path_scanner_next(ssc_aa_path_scanner& s) {
    s.runs = s.next_row();
    return s.counts || s.cut ? make_lists(s, s.runs) : !s.runs.empty();
}

ssc_runs ssc_row_runs(const ssc_aa_path_scanner& s, int32_t list) {
    return s.counts ? ssc_runs(s.layers[size_t(list)]) : s.runs;
}
