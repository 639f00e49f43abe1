#include "albumist/photoedit/window_places.h"

#include "platform/windows/windows.h"

using namespace platform;

namespace {

// Of one that is too large, the top left corner stays in sight.
Rect ShiftedInto(const Rect& rect, const Rect& area) {
    const int left = std::max(std::min(rect.left, area.right - rect.width()), area.left);
    const int top = std::max(std::min(rect.top, area.bottom - rect.height()), area.top);
    return MakeRect({left, top}, rect.size());
}

} // namespace

Size PV_SizeLimits::Clamp(Size size) const {
    return {std::max(std::min(size.width, most.width), least.width),
            std::max(std::min(size.height, most.height), least.height)};
}

Rect PV_ResizedWindow(const Rect& window, Size size, const Rect& screen, int tools_height) {
    size = {std::min(size.width, screen.width()), std::min(size.height, screen.height())};
    const Point shift = {(window.width() - size.width) / 2, (window.height() - size.height) / 2};
    Rect area = screen;
    area.bottom -= tools_height;
    return ShiftedInto(MakeRect(window.corner() + shift, size), area);
}

Rect PV_LimitedSizing(const Rect& window, uint32_t edge, const PV_SizeLimits& limits) {
    const Size size = limits.Clamp(window.size());
    Point corner = window.corner();
    if (edge == WMSZ_LEFT || edge == WMSZ_TOPLEFT || edge == WMSZ_BOTTOMLEFT)
        corner.x = window.right - size.width;
    if (edge == WMSZ_TOP || edge == WMSZ_TOPLEFT || edge == WMSZ_TOPRIGHT)
        corner.y = window.bottom - size.height;
    return MakeRect(corner, size);
}

Rect PV_ToolBarPlace(const Rect& window, Size bar, const Rect& screen) {
    return ShiftedInto(MakeRect({window.left, window.bottom}, bar), screen);
}
