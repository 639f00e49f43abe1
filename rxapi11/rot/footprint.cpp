#include "rxapi11/rot/footprint.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// How far before or behind a sample the pixels may begin that it needs, and a little more.
constexpr double reach = 1.5;

// The pixels from `low` to `high` that exist.
rot_range pixels_between(double low, double high, int32_t count) {
    return {int32_t(std::clamp(std::floor(low), 0.0, double(count))),
            int32_t(std::clamp(std::floor(high) + 1, 0.0, double(count)))};
}

} // namespace

rot_footprint rot_footprint::of(const rot_mapping& mapping, rot_point first, int64_t across,
                                int64_t down) {
    const auto reached = [](const rot_point& from, const rot_point& step, int64_t samples) {
        const double steps = double(std::max<int64_t>(samples - 1, 0));
        return rot_point{from.x + step.x * steps, from.y + step.y * steps};
    };
    const rot_point right = reached(first, mapping.x_substep, across);
    return {{first, right, reached(right, mapping.y_substep, down),
             reached(first, mapping.y_substep, down)}};
}

rot_range rot_footprint::rows(int32_t height) const {
    const auto [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return pixels_between(low - reach, high + reach, height);
}

// Cuts the parallelogram along the lines above and below the row.
rot_range rot_footprint::columns(int32_t row, int32_t width) const {
    const double top = row - reach, bottom = row + 1 + reach;
    double low = std::numeric_limits<double>::infinity(), high = -low;
    const auto add = [&](double x) {
        low = std::min(low, x);
        high = std::max(high, x);
    };
    for (size_t i = 0; i < corners.size(); i++) {
        const rot_point& a = corners[i];
        const rot_point& b = corners[(i + 1) % corners.size()];
        if (a.y >= top && a.y <= bottom)
            add(a.x);
        for (const double line : {top, bottom})
            if ((a.y < line) != (b.y < line))
                add(a.x + (b.x - a.x) * ((line - a.y) / (b.y - a.y)));
    }
    return low > high ? rot_range{0, 0} : pixels_between(low - reach, high + reach, width);
}
