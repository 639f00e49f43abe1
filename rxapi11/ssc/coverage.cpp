#include "rxapi11/ssc/coverage.h"

void ssc_merge_sublists(std::span<const ssc_span_list> lists, ssc_span_list& merged) {
    merged.clear();
    // A list's place is the number of its crossings that were taken. Rows have few lines of
    // samples, so looking at each head is quicker than any tree.
    constexpr size_t most = 64;
    size_t taken[most] = {};
    lists = lists.first(lists.size() < most ? lists.size() : most);
    int32_t inside = 0;
    while (true) {
        const ssc_crossing* nearest = nullptr;
        size_t from = 0;
        for (size_t i = 0; i < lists.size(); i++) {
            if (taken[i] == lists[i].size())
                continue;
            const ssc_crossing& head = lists[i][taken[i]];
            if (!nearest || head.x < nearest->x) {
                nearest = &head;
                from = i;
            }
        }
        if (!nearest)
            return;
        inside += nearest->value != 0 ? 1 : -1;
        merged.push_back({nearest->x, inside});
        taken[from]++;
    }
}

void ssc_coverage_runs(const ssc_span_list& merged, int32_t count, double least,
                       pool_vector<ssc_run>& runs) {
    runs.clear();
    if (merged.size() < 2)
        return;
    const auto emit = [&](int32_t x, int32_t width, double coverage) {
        if (coverage >= least && coverage > 0)
            runs.push_back({.x = x, .count = width, .coverage = float(coverage)});
    };
    int32_t column = ssc_floor(merged[0].x);
    double covered = 0; // of the pixel in `column`
    for (size_t i = 1; i < merged.size(); i++) {
        const double start = merged[i - 1].x;
        const double end = merged[i].x;
        const int32_t end_column = ssc_floor(end);
        const double density = double(merged[i - 1].value) / count;
        if (column == end_column) {
            covered += (end - start) * density;
            continue;
        }
        emit(column, 1, covered + (column + 1 - start) * density);
        if (column + 1 < end_column)
            emit(column + 1, end_column - column - 1, density);
        covered = (end - end_column) * density;
        column = end_column;
    }
    emit(column, 1, covered);
}
