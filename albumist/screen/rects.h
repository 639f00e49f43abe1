// Arithmetic on rectangles of pixels.
#pragma once

#include <algorithm>

#include "albumist/screen/vwd.h"

// The smallest rectangle that holds both.
inline vwd_rect vwd_around(const vwd_rect& a, const vwd_rect& b) {
    if (a.empty())
        return b;
    if (b.empty())
        return a;
    return {std::min(a.x0, b.x0), std::min(a.y0, b.y0), std::max(a.x1, b.x1), std::max(a.y1, b.y1)};
}

// Areas that need not be exact are put together of coarse cells, which keeps their lists short.
constexpr int vwd_cell = 50; // Pixels
inline int vwd_cell_start(int x) {
    return (x >= 0 ? x / vwd_cell : -((vwd_cell - 1 - x) / vwd_cell)) * vwd_cell;
}
inline int vwd_cell_end(int x) {
    return vwd_cell_start(x + vwd_cell - 1);
}

// It may be empty with any numbers.
inline vwd_rect vwd_common(const vwd_rect& a, const vwd_rect& b) {
    return {std::max(a.x0, b.x0), std::max(a.y0, b.y0), std::min(a.x1, b.x1), std::min(a.y1, b.y1)};
}

inline bool vwd_meet(const vwd_rect& a, const vwd_rect& b) {
    return !vwd_common(a, b).empty();
}

inline bool vwd_covers(const vwd_rect& outer, const vwd_rect& inner) {
    return inner.empty() || (inner.x0 >= outer.x0 && inner.y0 >= outer.y0 && inner.x1 <= outer.x1 &&
                             inner.y1 <= outer.y1);
}

inline vwd_rect vwd_moved(const vwd_rect& rect, int dx, int dy) {
    return {rect.x0 + dx, rect.y0 + dy, rect.x1 + dx, rect.y1 + dy};
}

// An area without end has more than can be counted.
inline int64_t vwd_pixel_count(const vwd_rect& rect) {
    if (rect.empty())
        return 0;
    const auto width = static_cast<uint64_t>(int64_t{rect.x1} - rect.x0);
    const auto height = static_cast<uint64_t>(int64_t{rect.y1} - rect.y0);
    return static_cast<int64_t>(std::min<uint64_t>(width * height, INT64_MAX));
}

inline vwd_rect vwd_widened(const vwd_rect& rect, int margin) {
    return {rect.x0 - margin, rect.y0 - margin, rect.x1 + margin, rect.y1 + margin};
}

// A caller's list, which may be missing.
inline std::span<const vwd_rect> vwd_rects(int count, const vwd_rect* rects) {
    return {rects, rects ? static_cast<size_t>(std::max(count, 0)) : 0};
}
