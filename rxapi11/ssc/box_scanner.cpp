// Boxes: most of what a page paints. Without a clip their runs are known before the first row.
#include "rxapi11/ssc/clip_stack.h"
#include "rxapi11/ssc/coverage.h"
#include "rxapi11/ssc/scanner.h"
#include "rxapi11/ssc/state.h"

#include <array>

struct ssc_box_scanner : PoolObject {
    explicit ssc_box_scanner(ssc_state& state) : state(state) {}

    ssc_state& state;
    double x0, x1, y0, y1;
    int32_t first_row;
    int32_t last_row;
    int32_t row;
    int32_t samples; // 0 for whole pixels
    const ssc_clip_stack* clips;
    std::array<ssc_run, 3> full_row; // of a row that lies wholly inside
    size_t full_runs = 0;
    std::array<ssc_run, 3> end_row; // of the first or last row
    pool_vector<ssc_run> clipped;
};

// The runs of the columns from x0 to x1 when the part `height` of the row is covered.
static size_t box_coverage_runs(std::array<ssc_run, 3>& runs, double x0, double x1, double height) {
    size_t count = 0;
    const auto add = [&](int32_t x, int32_t width, double coverage) {
        runs[count++] = {.x = x, .count = width, .coverage = float(coverage)};
    };
    const auto add_part = [&](int32_t x, double coverage) {
        if (coverage >= ssc_least_coverage)
            add(x, 1, coverage);
    };
    const int32_t first = ssc_floor(x0);
    const int32_t last = ssc_floor(x1);
    if (first == last) {
        add_part(first, (x1 - x0) * height);
        return count;
    }
    add_part(first, (first + 1 - x0) * height);
    if (first + 1 < last)
        add(first + 1, last - first - 1, height);
    add_part(last, (x1 - last) * height);
    return count;
}

ssc_box_scanner_ptr ssc_box_scanner_new(Core& core, const rip_box& box, int32_t samples,
                                        int32_t start_row, const ssc_clip_stack* clips) {
    ssc_box_scanner_ptr scanner(new ssc_box_scanner(core.state<ssc_state>()));
    ssc_box_scanner& s = *scanner;
    s.x0 = box.x0;
    s.x1 = box.x1;
    s.y0 = box.y0;
    s.y1 = box.y1;
    s.row = start_row;
    s.samples = samples;
    s.clips = clips;
    if (samples > 0) {
        s.first_row = ssc_floor(s.y0);
        s.last_row = ssc_floor(s.y1);
        s.full_runs = box_coverage_runs(s.full_row, s.x0, s.x1, 1);
        return scanner;
    }
    s.first_row = ssc_centre_column(s.y0);
    s.last_row = ssc_centre_column(s.y1) - 1;
    const int32_t first = ssc_centre_column(s.x0);
    const int32_t end = ssc_centre_column(s.x1);
    if (first < end) {
        s.full_row[0] = {.x = first, .count = end - first, .level = 1};
        s.full_runs = 1;
    }
    return scanner;
}

void ssc_scanner_free(ssc_box_scanner* scanner) {
    delete scanner;
}

static bool sample_inside(const ssc_box_scanner& box, int32_t line) {
    const double y = box.row + (line + 0.5) / box.samples;
    return box.y0 < y && y <= box.y1;
}

static ssc_runs next_aliased_clipped(ssc_box_scanner& box) {
    ssc_span_buffer& spans = box.state.spans;
    spans.make_room(1)[0].assign({{box.x0, 1}, {box.x1, 0}});
    ssc_clip_span_buffer(*box.clips, spans);
    ssc_runs_centre(spans.in_use()[0], box.clipped);
    return box.clipped;
}

static ssc_runs next_aa(ssc_box_scanner& box, bool ends_here) {
    if (!ends_here)
        return ssc_runs(box.full_row).first(box.full_runs);
    int32_t covered = 0;
    for (int32_t line = 0; line < box.samples; line++)
        covered += sample_inside(box, line);
    const double height = double(covered) / box.samples;
    return ssc_runs(box.end_row).first(box_coverage_runs(box.end_row, box.x0, box.x1, height));
}

static ssc_runs next_aa_clipped(ssc_box_scanner& box, bool ends_here) {
    ssc_span_buffer& spans = box.state.spans;
    const auto lists = spans.make_room(size_t(box.samples));
    for (int32_t line = 0; line < box.samples; line++)
        if (!ends_here || sample_inside(box, line))
            lists[size_t(line)].assign({{box.x0, 1}, {box.x1, 0}});
    ssc_clip_span_buffer(*box.clips, spans);
    ssc_merge_sublists(spans.in_use(), spans.spare);
    ssc_coverage_runs(spans.spare, box.samples, ssc_least_coverage, box.clipped);
    return box.clipped;
}

ssc_runs ssc_scanner_next_in_range(ssc_box_scanner& box) {
    ssc_runs runs;
    if (box.first_row <= box.row && box.row <= box.last_row && box.x0 <= box.x1) {
        const bool ends_here = box.row == box.first_row || box.row == box.last_row;
        if (box.samples > 0)
            runs = box.clips ? next_aa_clipped(box, ends_here) : next_aa(box, ends_here);
        else if (box.clips)
            runs = next_aliased_clipped(box);
        else
            runs = ssc_runs(box.full_row).first(box.full_runs);
    }
    box.row++;
    return runs;
}
