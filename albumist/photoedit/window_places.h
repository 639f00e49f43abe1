// Where the editor's window and its tools go on the screen, as plain geometry.
#pragma once

#include <cstdint>

#include "platform/draw/geometry.h"

struct PV_SizeLimits {
    platform::Size least;
    platform::Size most = {INT16_MAX, INT16_MAX};

    platform::Size Clamp(platform::Size size) const;
};

// The window with another size about its centre, as far as the screen allows. It moves up to leave
// room for tools of that height below it, where the screen has the room.
platform::Rect PV_ResizedWindow(const platform::Rect& window, platform::Size size,
                                const platform::Rect& screen, int tools_height);

// While a person drags an edge (a WMSZ_ code): that edge stops at the limits, the others stay.
platform::Rect PV_LimitedSizing(const platform::Rect& window, uint32_t edge,
                                const PV_SizeLimits& limits);

// Below the window's left corner, or over the window where the screen ends.
platform::Rect PV_ToolBarPlace(const platform::Rect& window, platform::Size bar,
                               const platform::Rect& screen);
