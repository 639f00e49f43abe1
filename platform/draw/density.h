// How fine the screen is. All coordinates count in plain pixels: those of a screen with about 96 of
// them to the inch. On a dense screen each is 2 by 2 pixels of a window's surface. Lines, shapes
// and text come out sharp by themselves; whoever asks for a picture to show asks for `GetDensity()`
// times its size, and draws it into its plain rectangle.
#pragma once

#include "platform/draw/geometry.h"

namespace platform {

// 1 or 2, the same for as long as there are windows.
int GetDensity();
// For the host of the windows, and for tests; before the first window is made.
void SetDensity(int density);

// The density for a screen whose desktop enlarges programs by this factor.
constexpr int DensityOfScale(double scale) {
    return scale < 1.2 ? 1 : 2;
}

constexpr Point Scale(Point point, int factor) {
    return {point.x * factor, point.y * factor};
}
constexpr Size Scale(Size size, int factor) {
    return {size.width * factor, size.height * factor};
}
constexpr Rect Scale(const Rect& rect, int factor) {
    return {rect.left * factor, rect.top * factor, rect.right * factor, rect.bottom * factor};
}

} // namespace platform
