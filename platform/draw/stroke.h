// The thin lines of small signs, such as a tick or the cross of a caption. They are a pixel and a
// half wide, have round ends, and may run between pixels, none of which a pen can do.
#pragma once

#include <initializer_list>

#include "platform/draw/device_context.h"

namespace platform {

struct StrokePoint {
    double x = 0;
    double y = 0;
};

// The points count from the middle of `place`.
void DrawStroke(DeviceContext& context, const Rect& place,
                std::initializer_list<StrokePoint> points, Colour colour);

} // namespace platform
