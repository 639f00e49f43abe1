#include "rxapi11/ssc/run_list.h"

#include "rxapi11/ssc/clip_stack.h"
#include "rxapi11/ssc/coverage.h"

#include <algorithm>

void ssc_cut_runs_to_range(float x_min, float x_max, ssc_run_list& runs) {
    const int32_t first = ssc_floor(x_min);
    const int32_t last = ssc_floor(x_max);
    // How much of the pixels in which the range begins and ends is inside.
    const float first_part = float(first) + 1 - std::max(x_min, float(first));
    const float last_part = x_max - float(last);
    ssc_run_list cut;
    cut.reserve(runs.size() + 2);
    const auto add = [&](int32_t x, int32_t end, float coverage) {
        if (x < end && coverage > 0)
            cut.push_back({.x = x, .count = end - x, .coverage = coverage});
    };
    for (const ssc_run& run : runs) {
        const int32_t end = run.x + run.count;
        if (end <= first || run.x > last)
            continue;
        if (first == last) {
            add(first, first + 1, run.coverage * (x_max - x_min));
            continue;
        }
        int32_t x = run.x;
        if (x <= first) {
            add(first, first + 1, run.coverage * first_part);
            x = first + 1;
        }
        add(x, std::min(end, last), run.coverage);
        if (end > last)
            add(last, last + 1, run.coverage * last_part);
    }
    runs.swap(cut);
}

void ssc_intersect_runs(ssc_runs a, ssc_runs b, ssc_run_list& product) {
    product.clear();
    for (size_t i = 0, j = 0; i < a.size() && j < b.size();) {
        const int32_t a_end = a[i].x + a[i].count;
        const int32_t b_end = b[j].x + b[j].count;
        const int32_t x = std::max(a[i].x, b[j].x);
        const int32_t end = std::min(a_end, b_end);
        if (x < end)
            product.push_back(
                {.x = x, .count = end - x, .coverage = a[i].coverage * b[j].coverage});
        if (a_end < b_end)
            i++;
        else
            j++;
    }
}

void ssc_clip_runs_by_stack(const ssc_clip_stack& clips, double x0, double x1, ssc_state& state,
                            ssc_run_list& runs) {
    if (runs.empty())
        return;
    ssc_span_buffer& spans = state.spans;
    for (ssc_span_list& list : spans.make_room(clips.samples))
        list.assign({{x0, 1}, {x1, 0}});
    ssc_clip_span_buffer(clips, spans);
    ssc_merge_sublists(spans.in_use(), spans.spare);
    ssc_coverage_runs(spans.spare, int32_t(clips.samples), 0, state.clip_runs);
    ssc_intersect_runs(runs, state.clip_runs, state.spare_runs);
    runs.swap(state.spare_runs);
}

void ssc_output_layer(ssc_runs runs, int32_t depth, ssc_run_list& layer) {
    layer.clear();
    for (const ssc_run& run : runs) {
        const float coverage = std::min(run.coverage - float(depth), 1.0f);
        if (!(coverage > 0))
            continue;
        if (!layer.empty() && layer.back().coverage == coverage &&
            layer.back().x + layer.back().count >= run.x)
            layer.back().count = run.x + run.count - layer.back().x;
        else
            layer.push_back({.x = run.x, .count = run.count, .coverage = coverage});
    }
}
