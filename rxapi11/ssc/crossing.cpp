#include "rxapi11/ssc/crossing.h"

#include "rxapi11/ssc/clip_stack.h"

#include <cstdlib>

static void fill_odd_even(ssc_span_list& list) {
    int32_t level = 0;
    for (ssc_crossing& crossing : list)
        crossing.value = level ^= 1;
}

// Keeps the crossings at which the winding leaves 0 or comes back to it.
void ssc_fill_nonzero(ssc_span_list& list) {
    size_t kept = 0;
    int32_t winding = 0;
    for (const ssc_crossing crossing : list) {
        const int32_t before = winding;
        winding += crossing.value;
        if (before == 0 || winding == 0)
            list[kept++] = {crossing.x, before == 0};
    }
    list.resize(kept);
}

static void fill_winding_count(ssc_span_list& list) {
    int32_t winding = 0;
    for (ssc_crossing& crossing : list) {
        winding += crossing.value;
        crossing.value = std::abs(winding);
    }
}

void ssc_apply_fill_rule(rip_draw_style draw_style, std::span<ssc_span_list> lists) {
    for (ssc_span_list& list : lists) {
        switch (draw_style) {
        case rip_draw_style::odd_even:
            fill_odd_even(list);
            break;
        case rip_draw_style::nonzero_winding:
        case rip_draw_style::stroked:
            ssc_fill_nonzero(list);
            break;
        case rip_draw_style::winding_counting:
            fill_winding_count(list);
            break;
        case rip_draw_style::count:
            break;
        }
    }
}

// At equal x a clip's boundary goes first outside every span and last inside one, so that no empty
// span is written.
void ssc_clip_span_list(std::span<const double> clip, bool inside, const ssc_span_list& list,
                        ssc_span_list& cut) {
    cut.clear();
    bool open = inside;
    int32_t level = 0;
    size_t c = 0;
    size_t s = 0;
    while (c < clip.size() && s < list.size()) {
        const ssc_crossing& crossing = list[s];
        const bool clip_first = level == 0 ? clip[c] <= crossing.x : clip[c] < crossing.x;
        if (clip_first) {
            if (level != 0)
                cut.push_back({clip[c], open ? 0 : level});
            open = !open;
            c++;
        } else {
            if (open)
                cut.push_back(crossing);
            level = crossing.value;
            s++;
        }
    }
    if (c == clip.size() && inside)
        cut.insert(cut.end(), list.begin() + ptrdiff_t(s), list.end());
}

void ssc_clip_span_buffer_range(double x_min, double x_max, ssc_span_buffer& spans) {
    const double range[] = {x_min, x_max};
    for (ssc_span_list& list : spans.in_use()) {
        ssc_clip_span_list(range, false, list, spans.spare);
        list.swap(spans.spare);
    }
}

// A single list is cut by the clip's middle line of samples.
void ssc_clip_span_buffer(const ssc_clip_stack& clips, ssc_span_buffer& spans) {
    const ssc_clip_level& level = clips.top_level();
    const auto lists = spans.in_use();
    for (size_t i = 0; i < lists.size(); i++) {
        const size_t line = lists.size() == 1 ? level.lists.size() / 2 : i;
        ssc_clip_span_list(level.lists[line], level.inside, lists[i], spans.spare);
        lists[i].swap(spans.spare);
    }
}

void ssc_runs_centre(const ssc_span_list& list, pool_vector<ssc_run>& runs) {
    runs.clear();
    if (list.empty())
        return;
    int32_t start = ssc_centre_column(list[0].x);
    for (size_t i = 1; i < list.size(); i++) {
        const int32_t end = ssc_centre_column(list[i].x);
        const int32_t level = list[i - 1].value;
        if (level > 0 && start < end)
            runs.push_back({.x = start, .count = end - start, .level = level});
        start = end;
    }
}

// Adds a run that may share its first pixel with the run before it; the higher level wins.
static void add_touching_run(pool_vector<ssc_run>& runs, ssc_run run) {
    if (!runs.empty() && runs.back().x + runs.back().count > run.x) {
        ssc_run& last = runs.back();
        if (last.count == 1) {
            if (run.level >= last.level) {
                last.count = run.count;
                last.level = run.level;
                return;
            }
            run.x++;
            run.count--;
        } else {
            if (run.level <= last.level)
                return;
            last.count--;
        }
    }
    if (run.count > 0)
        runs.push_back(run);
}

void ssc_runs_keep_thin(const ssc_span_list& list, pool_vector<ssc_run>& runs) {
    constexpr double thinnest = 0.1;
    runs.clear();
    if (list.empty())
        return;
    double start = list[0].x;
    int32_t first = ssc_centre_column(start);
    for (size_t i = 1; i < list.size(); i++) {
        const double end = list[i].x;
        const int32_t level = list[i - 1].value;
        // What follows a span that is too thin is measured from that span's start.
        if (level != 0 && end - start < thinnest)
            continue;
        const int32_t after = ssc_centre_column(end);
        if (level != 0) {
            ssc_run run = {.x = first, .count = after - first, .level = level};
            if (run.count == 0) {
                run.count = 1;
                if (end - first < first - start)
                    run.x--;
            }
            add_touching_run(runs, run);
        }
        start = end;
        first = after;
    }
}
