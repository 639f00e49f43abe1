#include "albumist/screen/area.h"

#include <utility>

#include "albumist/screen/band_set.h"

using namespace vwd_band_set;

namespace {

// The old area goes first, so that it is empty when the new one cannot be had.
template <typename Function>
void Replace(vwd_context& context, vwd_area& a, const vwd_area& b, Function function) {
    const vwd_area old = std::exchange(a, {});
    a = function(context, old, &a == &b ? old : b);
}

} // namespace

vwd_rect vwd_area_get_bounds(const vwd_area& area) {
    return Bounds(area);
}

void vwd_area_set_rect(vwd_area& area, const vwd_rect& rect) {
    area = FromRect<vwd_area>(rect);
}

vwd_area vwd_area_from_rects(vwd_context& context, std::span<const vwd_rect> rects) {
    return FromRects<vwd_area>(context, rects);
}

void vwd_area_offset(vwd_area& area, int dx, int dy) {
    Offset(area, dx, dy);
}

bool vwd_area_contains_point(const vwd_area& area, int x, int y) {
    return Contains(area, x, y);
}

vwd_area vwd_area_intersect(vwd_context& context, const vwd_area& a, const vwd_area& b) {
    return Intersect(context, a, b);
}

vwd_area vwd_area_subtract(vwd_context& context, const vwd_area& a, const vwd_area& b) {
    return Subtract(context, a, b);
}

vwd_area vwd_area_unite(vwd_context& context, const vwd_area& a, const vwd_area& b) {
    return Unite(context, a, b);
}

void vwd_area_intersect_in_place(vwd_context& context, vwd_area& a, const vwd_area& b) {
    Replace(context, a, b, Intersect<vwd_area>);
}

void vwd_area_subtract_in_place(vwd_context& context, vwd_area& a, const vwd_area& b) {
    Replace(context, a, b, Subtract<vwd_area>);
}

void vwd_area_unite_in_place(vwd_context& context, vwd_area& a, const vwd_area& b) {
    Replace(context, a, b, Unite<vwd_area>);
}

bool vwd_area_get_rects(const vwd_area& area, std::vector<vwd_rect>& rects) {
    return GetRects(area, rects);
}

void vwd_area_get_memory_usage(const vwd_area& area, vwd_memory_usage& usage, bool with_record) {
    AddMemoryUsage(area, usage, with_record);
}

// ---- Rows

void vwd_area_row_iterator_free::operator()(vwd_area_row_iterator* iterator) const {
    auto& idle = context->area_work->idle_iterators;
    std::unique_ptr<vwd_area_row_iterator> owned(iterator);
    if (idle.size() < idle.capacity()) // Giving back must not fail.
        idle.push_back(std::move(owned));
}

vwd_area_rows vwd_area_row_iterator_new(vwd_context& context, const vwd_area& area, int first_row) {
    if (area.complemented)
        return {nullptr, {&context}};
    auto& idle = context.area_work->idle_iterators;
    std::unique_ptr<vwd_area_row_iterator> iterator;
    if (idle.empty()) {
        idle.reserve(16);
        iterator = std::make_unique<vwd_area_row_iterator>();
    } else {
        iterator = std::move(idle.back());
        idle.pop_back();
    }
    Start(iterator->walker, area);
    iterator->y = first_row;
    iterator->fresh = true;
    return {iterator.release(), {&context}};
}

vwd_area_row vwd_area_row_iterator_next(vwd_area_row_iterator& iterator) {
    auto& walker = iterator.walker;
    bool changed = std::exchange(iterator.fresh, false);
    while (walker.next && *walker.next <= iterator.y) {
        ApplyBand(walker);
        changed = true;
    }
    if (changed) {
        iterator.intervals.clear();
        for (size_t i = 0; i + 1 < walker.row.size(); i += 2)
            iterator.intervals.push_back({walker.row[i], walker.row[i + 1]});
    }
    ++iterator.y;
    return {iterator.intervals, !changed, !walker.next};
}

void vwd_area_work_get_memory_usage(const vwd_area_work& work, vwd_memory_usage& usage) {
    const auto bytes = [](const auto& buffers) {
        const size_t words = buffers.a.row.capacity() + buffers.a.scratch.capacity() +
                             buffers.b.row.capacity() + buffers.b.scratch.capacity() +
                             buffers.result.capacity() + buffers.previous.capacity() +
                             buffers.words.capacity();
        return words * sizeof(buffers.words[0]);
    };
    usage.bands += sizeof(work) + bytes(work.areas) + bytes(work.regions) +
                   work.idle_iterators.size() * sizeof(vwd_area_row_iterator);
}
