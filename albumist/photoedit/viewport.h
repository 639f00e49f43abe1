// Which part of a photo a window shows, and how large. No window is needed to work that out.
#pragma once

#include "albumist/foundation/geometry.h"
#include "albumist/screen/vwd.h"

struct PV_Viewport {
    using Point = platform::Point;
    using Size = platform::Size;
    using Rect = platform::Rect;

    static constexpr int margin = 5;       // White, all around the client area.
    static constexpr int least_side = 142; // Of the photo: what the narrowest window holds.
    static constexpr double step = 1.414;

    UT_Rect bounds = {.xmax = 1, .ymax = 1}; // Of the photo, in its own space.
    double least_zoom = 1;
    double most_zoom = 1;
    double zoom = 1; // Window pixels for one unit of the photo.
    Point origin;    // The photo's top left corner in the window.

    void SetPhoto(const UT_Rect& photo_bounds, int pixel_width);
    void SetZoom(double wanted);
    bool CanZoomIn() const { return zoom < most_zoom; }
    bool CanZoomOut() const { return zoom > least_zoom; }

    Size PhotoSize() const;
    vwd_matrix Matrix() const;
    UT_Point InPhoto(UT_Point in_window) const;
    UT_Point PointAtCentre(const Rect& area) const;
    // As far as that leaves no gap; a photo that is smaller than the area lies in its middle.
    void CentreOn(UT_Point point, const Rect& area);
    void KeepPhotoInArea(const Rect& area);
    // What is left of a window's size once the scroll bars that the photo needs have their room.
    Size SizeBesideBars(Size window) const;
};

platform::Rect PV_ShiftedInto(const platform::Rect& rect, const platform::Rect& area);
