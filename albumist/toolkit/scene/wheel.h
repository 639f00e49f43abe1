// What a turn of the mouse wheel means.
#pragma once

#include <cmath>
#include <optional>

#include "albumist/toolkit/scene/control.h"

// The lines to scroll, down when positive. None stands for a whole page, which the settings call
// -1 lines; so does a turn that comes to exactly one line up.
inline std::optional<int> VQK_WheelLines(int turn) {
    constexpr double notch = 120;
    constexpr int page = -1;
    const int lines_per_notch = VQK_GetWheelScrollLines();
    const int lines = static_cast<int>(std::lround(lines_per_notch * -turn / notch));
    if (lines == page || lines_per_notch == page)
        return {};
    return lines;
}
