#include "albumist/screen/band_set.h"

using namespace vwd_band_set;

vwd_region vwd_region_from_rects(vwd_context& context, std::span<const vwd_real_rect> rects) {
    return FromRects<vwd_region>(context, rects);
}

vwd_real_rect vwd_region_get_bounds(const vwd_region& region) {
    return Bounds(region);
}

void vwd_region_offset(vwd_region& region, double dx, double dy) {
    Offset(region, dx, dy);
}

bool vwd_region_contains_point(const vwd_region& region, float x, float y) {
    return Contains(region, x, y);
}

vwd_region vwd_region_intersect(vwd_context& context, const vwd_region& a, const vwd_region& b) {
    return Intersect(context, a, b);
}

vwd_region vwd_region_subtract(vwd_context& context, const vwd_region& a, const vwd_region& b) {
    return Subtract(context, a, b);
}

vwd_region vwd_region_unite(vwd_context& context, const vwd_region& a, const vwd_region& b) {
    return Unite(context, a, b);
}

bool vwd_region_get_rects(const vwd_region& region, std::vector<vwd_real_rect>& rects) {
    return GetRects(region, rects);
}

void vwd_region_get_memory_usage(const vwd_region& region, vwd_memory_usage& usage,
                                 bool with_record) {
    AddMemoryUsage(region, usage, with_record);
}
