// Boxes of the page and how the builder cuts them.
#pragma once

#include "rxapi11/sur/object.h"

#include <algorithm>
#include <cmath>

inline rip_box sur_intersection(const rip_box& a, const rip_box& b) {
    return {std::max(a.x0, b.x0), std::max(a.y0, b.y0), std::min(a.x1, b.x1), std::min(a.y1, b.y1)};
}

inline rip_box sur_union(const rip_box& a, const rip_box& b) {
    return {std::min(a.x0, b.x0), std::min(a.y0, b.y0), std::max(a.x1, b.x1), std::max(a.y1, b.y1)};
}

// The box with its sides moved out; endless sides stay where they are.
inline rip_box sur_grown(const rip_box& box, float left, float top, float right, float bottom) {
    return {box.x0 == -unbounded ? box.x0 : box.x0 - left,
            box.y0 == -unbounded ? box.y0 : box.y0 - top,
            box.x1 == unbounded ? box.x1 : box.x1 + right,
            box.y1 == unbounded ? box.y1 : box.y1 + bottom};
}

// What a filter reads to paint this box.
inline rip_box sur_read_by(const sur_filter& filter, const rip_box& box) {
    return sur_grown(box, float((filter.columns - 1) / 2), float((filter.rows - 1) / 2),
                     float(filter.columns / 2), float(filter.rows / 2));
}

// The pixels that a box touches.
inline pixel_box sur_pixels(const rip_box& box) {
    const int x = int(std::floor(box.x0)), y = int(std::floor(box.y0));
    return {x, y, int(std::ceil(box.x1)) - x, int(std::ceil(box.y1)) - y};
}

inline void sur_set_pixels(sur_object& object, const pixel_box& box) {
    object.first_column = box.x;
    object.first_row = box.y;
    object.end_column = box.x + box.width;
    object.end_row = box.y + box.height;
}

inline pixel_box sur_pixels_of(const sur_object& object) {
    return {object.first_column, object.first_row, object.width(),
            object.end_row - object.first_row};
}
