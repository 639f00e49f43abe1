// Quick ways with many areas, and with areas that are long lists.
#pragma once

#include "albumist/screen/vwd_int.h"

// Whether two areas can have pixels in common.
inline bool vwd_may_meet(const vwd_area& a, const vwd_area& b) {
    if (a.complemented || b.complemented)
        return true;
    return a.box.x0 < b.box.x1 && b.box.x0 < a.box.x1 && a.box.y0 < b.box.y1 && b.box.y0 < a.box.y1;
}

// Unites many areas at once.
class vwd_area_sum {
public:
    explicit vwd_area_sum(vwd_context& context) : context_(context) {}

    void Add(const vwd_area& area);
    vwd_area Finish() const;

private:
    vwd_context& context_;
    std::vector<vwd_rect> part_;
    std::vector<vwd_rect> rects_;
    vwd_area unbounded_;
};

// An area cut into strips. What lies in a few rows then meets a few strips, not the whole list.
class vwd_striped_area {
public:
    static constexpr size_t worth_it = 512; // Numbers in the list.

    bool empty() const { return strips_.empty(); }
    void Cut(vwd_context& context, const vwd_area& area);
    vwd_area Intersect(vwd_context& context, const vwd_area& bounded) const;

private:
    size_t StripAt(int y) const;

    std::vector<vwd_area> strips_;
    int top_ = 0;
    int height_ = 1; // Of each strip. The outer ones go on without end.
};
