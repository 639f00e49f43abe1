#include "albumist/photoedit/viewport.h"

#include <cmath>

#include "platform/windows/system.h"

void PV_Viewport::SetPhoto(const UT_Rect& photo_bounds, int pixel_width) {
    constexpr double most_enlargement = 7.9;
    bounds = photo_bounds;
    least_zoom = least_side / std::min(bounds.Width(), bounds.Height());
    most_zoom = std::max(least_zoom, most_enlargement * pixel_width / bounds.Width());
    SetZoom(zoom);
}

void PV_Viewport::SetZoom(double wanted) {
    constexpr double near = 0.00001;
    zoom = wanted - least_zoom < near ? least_zoom : most_zoom - wanted < near ? most_zoom : wanted;
}

platform::Size PV_Viewport::PhotoSize() const {
    return {int(std::lround(bounds.Width() * zoom)), int(std::lround(bounds.Height() * zoom))};
}

vwd_matrix PV_Viewport::Matrix() const {
    return {zoom, 0, 0, -zoom, origin.x - zoom * bounds.xmin, origin.y + zoom * bounds.ymax};
}

UT_Point PV_Viewport::InPhoto(UT_Point at) const {
    return {bounds.xmin + (at.x - origin.x) / zoom, bounds.ymax - (at.y - origin.y) / zoom};
}

UT_Point PV_Viewport::PointAtCentre(const Rect& area) const {
    return InPhoto({(area.left + area.right) / 2.0, (area.top + area.bottom) / 2.0});
}

void PV_Viewport::CentreOn(UT_Point point, const Rect& area) {
    origin = {int(std::lround((area.left + area.right) / 2.0 - (point.x - bounds.xmin) * zoom)),
              int(std::lround((area.top + area.bottom) / 2.0 - (bounds.ymax - point.y) * zoom))};
    KeepPhotoInArea(area);
}

void PV_Viewport::KeepPhotoInArea(const Rect& area) {
    const auto keep = [](int start, int length, int first, int last) {
        return length < last - first ? (first + last - length) / 2
                                     : std::clamp(start, last - length, first);
    };
    const Size size = PhotoSize();
    origin = {keep(origin.x, size.width, area.left, area.right),
              keep(origin.y, size.height, area.top, area.bottom)};
}

platform::Size PV_Viewport::SizeBesideBars(Size window) const {
    const Size photo = PhotoSize();
    Size left = window;
    for (int pass = 0; pass < 2; ++pass) { // One bar may call for the other.
        if (photo.width > left.width - 2 * margin)
            left.height = window.height - platform::system_metrics.scroll_height;
        if (photo.height > left.height - 2 * margin)
            left.width = window.width - platform::system_metrics.scroll_width;
    }
    return left;
}

platform::Rect PV_ShiftedInto(const platform::Rect& rect, const platform::Rect& area) {
    return platform::MakeRect({std::max(std::min(rect.left, area.right - rect.width()), area.left),
                               std::max(std::min(rect.top, area.bottom - rect.height()), area.top)},
                              rect.size());
}
