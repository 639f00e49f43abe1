// A set of whole pixels, kept as rectangles in bands: window shapes, update areas and clips.
#pragma once

#include <pixman.h>
#include <vector>

#include "platform/draw/geometry.h"

namespace platform {

class Region {
public:
    Region() { pixman_region32_init(&region_); }
    explicit Region(const Rect& rect);
    Region(const Region& other);
    Region(Region&& other) noexcept;
    Region& operator=(Region other) noexcept;
    ~Region() { pixman_region32_fini(&region_); }

    bool empty() const { return !pixman_region32_not_empty(region()); }
    Rect bounds() const;
    std::vector<Rect> Rects() const; // From the top down, each row of them from the left.
    bool Contains(Point point) const;
    bool Overlaps(const Rect& rect) const;
    bool operator==(const Region& other) const;

    void Unite(const Region& other);
    void Unite(const Rect& rect);
    void Subtract(const Region& other);
    void Subtract(const Rect& rect);
    void Intersect(const Region& other);
    void Intersect(const Rect& rect);
    void Move(Point by) { pixman_region32_translate(&region_, by.x, by.y); }

    // For pixman's own functions, which take no pointer to const.
    pixman_region32_t* region() const { return &region_; }

private:
    mutable pixman_region32_t region_;
};

Region Moved(Region region, Point by);

// A rectangle whose corners are quarters of an ellipse with this width and height. As for an
// ellipse, the right and bottom edge are not part of it: a window of w by h pixels is covered by
// (0, 0, w + 1, h + 1).
Region CreateRoundRectRgn(int left, int top, int right, int bottom, int ellipse_width,
                          int ellipse_height);

} // namespace platform
