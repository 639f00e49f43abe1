#include "platform/draw/region.h"

#include <cmath>
#include <utility>

namespace platform {

Region::Region(const Rect& rect) {
    pixman_region32_init(&region_);
    Unite(rect);
}

Region::Region(const Region& other) {
    pixman_region32_init(&region_);
    pixman_region32_copy(&region_, other.region());
}

Region::Region(Region&& other) noexcept {
    pixman_region32_init(&region_);
    std::swap(region_, other.region_);
}

Region& Region::operator=(Region other) noexcept {
    std::swap(region_, other.region_);
    return *this;
}

Rect Region::bounds() const {
    const pixman_box32_t* box = pixman_region32_extents(&region_);
    return {box->x1, box->y1, box->x2, box->y2};
}

std::vector<Rect> Region::Rects() const {
    int count = 0;
    const pixman_box32_t* boxes = pixman_region32_rectangles(&region_, &count);
    std::vector<Rect> rects;
    rects.reserve(static_cast<size_t>(count));
    for (int i = 0; i < count; i++)
        rects.push_back({boxes[i].x1, boxes[i].y1, boxes[i].x2, boxes[i].y2});
    return rects;
}

bool Region::Contains(Point point) const {
    return pixman_region32_contains_point(&region_, point.x, point.y, nullptr);
}

bool Region::Overlaps(const Rect& rect) const {
    if (rect.empty())
        return false;
    pixman_box32_t box = {rect.left, rect.top, rect.right, rect.bottom};
    return pixman_region32_contains_rectangle(&region_, &box) != PIXMAN_REGION_OUT;
}

bool Region::operator==(const Region& other) const {
    return pixman_region32_equal(&region_, &other.region_);
}

void Region::Unite(const Region& other) {
    pixman_region32_union(&region_, &region_, other.region());
}

void Region::Unite(const Rect& rect) {
    if (!rect.empty())
        pixman_region32_union_rect(&region_, &region_, rect.left, rect.top,
                                   static_cast<unsigned>(rect.width()),
                                   static_cast<unsigned>(rect.height()));
}

void Region::Subtract(const Region& other) {
    pixman_region32_subtract(&region_, &region_, other.region());
}

void Region::Subtract(const Rect& rect) {
    if (!rect.empty())
        Subtract(Region(rect));
}

void Region::Intersect(const Region& other) {
    pixman_region32_intersect(&region_, &region_, other.region());
}

void Region::Intersect(const Rect& rect) {
    Intersect(Region(rect));
}

Region Moved(Region region, Point by) {
    region.Move(by);
    return region;
}

Region CreateRoundRectRgn(int left, int top, int right, int bottom, int ellipse_width,
                          int ellipse_height) {
    const Rect rect = {std::min(left, right), std::min(top, bottom), std::max(left, right) - 1,
                       std::max(top, bottom) - 1};
    if (rect.empty())
        return {};
    const double a = std::min(std::abs(ellipse_width), rect.width()) / 2.0;
    const double b = std::min(std::abs(ellipse_height), rect.height()) / 2.0;

    // Each row of the corners reaches as far as its middle lies within the ellipse.
    const int corner_rows = static_cast<int>(std::ceil(b));
    Region region(Rect{rect.left, rect.top + corner_rows, rect.right, rect.bottom - corner_rows});
    for (int row = 0; row < corner_rows; row++) {
        const double y = (b - row - 0.5) / b;
        const int inset =
            static_cast<int>(std::lround(a - a * std::sqrt(std::max(0.0, 1 - y * y))));
        region.Unite(
            Rect{rect.left + inset, rect.top + row, rect.right - inset, rect.top + row + 1});
        region.Unite(
            Rect{rect.left + inset, rect.bottom - row - 1, rect.right - inset, rect.bottom - row});
    }
    return region;
}

} // namespace platform
