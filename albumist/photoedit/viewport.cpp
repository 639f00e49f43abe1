#include "albumist/photoedit/viewport.h"

#include <cmath>

using namespace platform;

namespace {

constexpr int both_margins = 2 * PV_Viewport::margin;

int NearestPixel(double value) {
    return static_cast<int>(std::lround(value));
}

// Where the photo begins along one axis.
int KeptBetween(int start, int length, int first, int last) {
    if (length < last - first)
        return (first + last - length) / 2;
    return std::clamp(start, last - length, first);
}

} // namespace

void PV_Viewport::SetPhoto(const UT_Rect& photo_bounds, int pixel_width) {
    constexpr double most_enlargement = 7.9;
    bounds = photo_bounds;
    least_zoom = least_side / std::min(bounds.Width(), bounds.Height());
    most_zoom = std::max(least_zoom, most_enlargement * pixel_width / bounds.Width());
    SetZoom(zoom);
}

void PV_Viewport::SetZoom(double wanted) {
    constexpr double near = 0.00001;
    if (wanted - least_zoom < near)
        zoom = least_zoom;
    else if (most_zoom - wanted < near)
        zoom = most_zoom;
    else
        zoom = wanted;
}

double PV_Viewport::ZoomToFit(Size view) const {
    return std::min((view.width - both_margins) / bounds.Width(),
                    (view.height - both_margins) / bounds.Height());
}

Size PV_Viewport::PhotoSize() const {
    return {NearestPixel(bounds.Width() * zoom), NearestPixel(bounds.Height() * zoom)};
}

Rect PV_Viewport::VisiblePart() const {
    return Intersect(Move(area, -origin), MakeRect({}, PhotoSize()));
}

UT_Rect PV_Viewport::AreaOfPart(const Rect& part) const {
    const double across = bounds.Width() / PhotoSize().width;
    const double down = bounds.Height() / PhotoSize().height;
    return {.xmin = bounds.xmin + part.left * across,
            .xmax = bounds.xmin + part.right * across,
            .ymin = bounds.ymax - part.bottom * down,
            .ymax = bounds.ymax - part.top * down};
}

vwd_matrix PV_Viewport::Matrix() const {
    return {zoom, 0, 0, -zoom, origin.x - zoom * bounds.xmin, origin.y + zoom * bounds.ymax};
}

UT_Point PV_Viewport::InPhoto(Point at) const {
    return {bounds.xmin + (at.x - origin.x) / zoom, bounds.ymax - (at.y - origin.y) / zoom};
}

UT_Point PV_Viewport::PointAtCentre() const {
    const UT_Point corner = InPhoto(area.corner());
    return {corner.x + area.width() / 2.0 / zoom, corner.y - area.height() / 2.0 / zoom};
}

void PV_Viewport::SetViewSize(Size view) {
    const Size photo = PhotoSize();
    const Size whole = {view.width - both_margins, view.height - both_margins};
    Size left = whole;
    for (int pass = 0; pass < 2; ++pass) { // One bar may call for the other.
        if (photo.width > left.width)
            left.height = whole.height - system_metrics.scroll_height;
        if (photo.height > left.height)
            left.width = whole.width - system_metrics.scroll_width;
    }
    area = MakeRect({margin, margin}, {std::max(left.width, 0), std::max(left.height, 0)});
}

Size PV_Viewport::ViewSizeWithin(Size room) const {
    const Size photo = PhotoSize();
    Size size = {photo.width + both_margins, photo.height + both_margins};
    const bool too_wide = size.width > room.width;
    const bool too_tall = size.height > room.height;
    if (too_wide)
        size.height += system_metrics.scroll_height;
    if (too_tall)
        size.width += system_metrics.scroll_width;
    return {std::min(size.width, room.width), std::min(size.height, room.height)};
}

void PV_Viewport::CentreOn(UT_Point point) {
    origin = {NearestPixel(area.left + area.width() / 2.0 - (point.x - bounds.xmin) * zoom),
              NearestPixel(area.top + area.height() / 2.0 - (bounds.ymax - point.y) * zoom)};
    KeepPhotoInArea();
}

void PV_Viewport::ScrollTo(Point position) {
    origin = area.corner() - position;
    KeepPhotoInArea();
}

void PV_Viewport::KeepPhotoInArea() {
    const Size size = PhotoSize();
    origin = {KeptBetween(origin.x, size.width, area.left, area.right),
              KeptBetween(origin.y, size.height, area.top, area.bottom)};
}
