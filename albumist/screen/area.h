// Sets of points as lists of bands. An area holds whole pixels; a region holds points of the plane
// and clips nodes.
//
// A list has its bands in order of y: a band marker, the band's y, then x values in order. Each x
// value toggles whether row y differs from the row above it. The end marker closes the list. The
// rectangle from (0, 0) to (10, 5) is
//     band 0  0 10  band 5  0 10  end
// A set has exactly one such list, so equal sets have equal lists. A complemented set stands for
// everything outside its list.
//
// Areas are plain values: copy, move and assign them, and `= {}` makes one empty.
#pragma once

#include <algorithm>
#include <cfloat>
#include <climits>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "albumist/screen/vwd.h"

struct vwd_area {
    bool complemented = false;
    vwd_rect box; // Around the listed pixels; all 0 when there are none.
    std::vector<int32_t> bands;

    bool empty() const { return bands.empty() && !complemented; }
    bool operator==(const vwd_area&) const = default;
};

struct vwd_region {
    bool complemented = false;
    vwd_real_rect box;
    std::vector<float> bands;

    bool empty() const { return bands.empty() && !complemented; }
    bool operator==(const vwd_region&) const = default;
};

constexpr int32_t vwd_area_band_marker = 0x7FFFFFFE;
constexpr int32_t vwd_area_end_marker = 0x7FFFFFFF;
constexpr int32_t vwd_area_limit = 0x7FFFFFFD; // Where a complemented area ends.
constexpr float vwd_region_band_marker = FLT_MAX;
constexpr float vwd_region_end_marker = FLT_MIN;

// The box of a complemented area is the whole plane.
vwd_rect vwd_area_get_bounds(const vwd_area& area);
void vwd_area_set_rect(vwd_area& area, const vwd_rect& rect);
vwd_area vwd_area_from_rects(vwd_context& context, std::span<const vwd_rect> rects);
inline vwd_area vwd_area_of(const vwd_rect& rect) {
    vwd_area area;
    vwd_area_set_rect(area, rect);
    return area;
}
inline vwd_area vwd_area_everything() {
    vwd_area area;
    area.complemented = true;
    return area;
}

void vwd_area_offset(vwd_area& area, int dx, int dy);
bool vwd_area_contains_point(const vwd_area& area, int x, int y);

vwd_area vwd_area_intersect(vwd_context& context, const vwd_area& a, const vwd_area& b);
vwd_area vwd_area_subtract(vwd_context& context, const vwd_area& a, const vwd_area& b);
vwd_area vwd_area_unite(vwd_context& context, const vwd_area& a, const vwd_area& b);
// The result replaces the first area, which is empty when memory runs out.
void vwd_area_intersect_in_place(vwd_context& context, vwd_area& a, const vwd_area& b);
void vwd_area_subtract_in_place(vwd_context& context, vwd_area& a, const vwd_area& b);
void vwd_area_unite_in_place(vwd_context& context, vwd_area& a, const vwd_area& b);

// From the top down, and from left to right within a band. False for a complemented area, which no
// list of rectangles can hold.
bool vwd_area_get_rects(const vwd_area& area, std::vector<vwd_rect>& rects);
void vwd_area_get_memory_usage(const vwd_area& area, vwd_memory_usage& usage, bool with_record);

// ---- An area row by row

struct vwd_row_interval {
    int x0 = 0;
    int x1 = 0; // Exclusive.
    bool operator==(const vwd_row_interval&) const = default;
};

struct vwd_area_row {
    std::span<const vwd_row_interval> intervals; // From left to right; valid up to the next row.
    bool same_as_previous = false;
    bool done = false; // No row from here on has any.
};

// Give iterators back by letting go of the pointer; the context keeps them for the next caller.
struct vwd_area_row_iterator;
struct vwd_area_row_iterator_free {
    vwd_context* context;
    void operator()(vwd_area_row_iterator* iterator) const;
};
using vwd_area_rows = std::unique_ptr<vwd_area_row_iterator, vwd_area_row_iterator_free>;

// Null for a complemented area. The area must stay as it is.
vwd_area_rows vwd_area_row_iterator_new(vwd_context& context, const vwd_area& area, int first_row);
vwd_area_row vwd_area_row_iterator_next(vwd_area_row_iterator& iterator);

// ---- Regions

vwd_region vwd_region_from_rects(vwd_context& context, std::span<const vwd_real_rect> rects);
vwd_real_rect vwd_region_get_bounds(const vwd_region& region);
void vwd_region_offset(vwd_region& region, double dx, double dy);
bool vwd_region_contains_point(const vwd_region& region, float x, float y);
vwd_region vwd_region_intersect(vwd_context& context, const vwd_region& a, const vwd_region& b);
vwd_region vwd_region_subtract(vwd_context& context, const vwd_region& a, const vwd_region& b);
vwd_region vwd_region_unite(vwd_context& context, const vwd_region& a, const vwd_region& b);
bool vwd_region_get_rects(const vwd_region& region, std::vector<vwd_real_rect>& rects);
void vwd_region_get_memory_usage(const vwd_region& region, vwd_memory_usage& usage,
                                 bool with_record);
