// Which part of a photo a window shows, and how large. No window is needed to work that out.
//
// The photo has a space of its own, in which y grows upwards. In the window it lies on whole
// pixels, inside a white margin and beside the scroll bars that it needs.
#pragma once

#include "albumist/foundation/geometry.h"
#include "albumist/screen/vwd.h"
#include "platform/windows/system.h"

struct PV_Viewport {
    using Point = platform::Point;
    using Size = platform::Size;
    using Rect = platform::Rect;

    static constexpr int margin = 5;
    static constexpr double step = 1.414; // Of the zoom.
    // The photo's shorter side is at least what the narrowest window holds.
    static constexpr int least_side =
        platform::system_metrics.minimum_width - 2 * platform::system_metrics.frame - 2 * margin;

    UT_Rect bounds = {.xmax = 1, .ymax = 1}; // Of the photo, in its own space.
    double least_zoom = 1;
    double most_zoom = 1;
    double zoom = 1; // Window pixels for one unit of the photo.
    Rect area;       // The client area without its margin.
    Point origin;    // The photo's top left corner in the client area.

    void SetPhoto(const UT_Rect& photo_bounds, int pixel_width);
    void SetZoom(double wanted); // As far as its range allows.
    double ZoomToFit(Size view) const;
    bool CanZoomIn() const { return zoom < most_zoom; }
    bool CanZoomOut() const { return zoom > least_zoom; }

    Size PhotoSize() const;
    Rect VisiblePart() const; // Counted from the photo's corner.
    // What such a part shows. The photo is taken to end on whole pixels, so its edges stay crisp.
    UT_Rect AreaOfPart(const Rect& part) const;
    vwd_matrix Matrix() const;
    UT_Point InPhoto(Point in_window) const;
    UT_Point PointAtCentre() const;

    // A view's size includes its margin and its scroll bars.
    void SetViewSize(Size view);
    // The view that shows as much of the photo as fits into `room`, and nothing beside it.
    Size ViewSizeWithin(Size room) const;

    // Both leave no gap; a photo that is smaller than the area lies in its middle.
    void CentreOn(UT_Point point);
    void ScrollTo(Point position);
    Point ScrollPosition() const { return area.corner() - origin; }

private:
    void KeepPhotoInArea();
};
