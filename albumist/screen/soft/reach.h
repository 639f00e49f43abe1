// How far pictures reach. They are whole wherever somebody looks, and need not go on much further:
// a photo that is shown a hundred times larger than the window would fill all memory.
#pragma once

#include <algorithm>
#include <cstdint>

#include "albumist/screen/vwd.h"

// Of pictures that miss nothing.
constexpr vwd_rect vwd_everywhere = {-(1 << 30), -(1 << 30), 1 << 30, 1 << 30};

inline bool vwd_covers(const vwd_rect& outer, const vwd_rect& inner) {
    return inner.empty() || (inner.x0 >= outer.x0 && inner.y0 >= outer.y0 && inner.x1 <= outer.x1 &&
                             inner.y1 <= outer.y1);
}

inline vwd_rect vwd_common(const vwd_rect& a, const vwd_rect& b) {
    return {std::max(a.x0, b.x0), std::max(a.y0, b.y0), std::min(a.x1, b.x1), std::min(a.y1, b.y1)};
}

inline vwd_rect vwd_moved(const vwd_rect& rect, int dx, int dy) {
    return {rect.x0 + dx, rect.y0 + dy, rect.x1 + dx, rect.y1 + dy};
}

inline vwd_rect vwd_moved_reach(const vwd_rect& reach, int dx, int dy) {
    return reach == vwd_everywhere ? reach : vwd_moved(reach, dx, dy);
}

// The view and some room around it. Pictures that move get more of it, so that few steps of a
// scroll need new ones; what changes its size is drawn anew all the time and gets little.
inline vwd_rect vwd_reach_for(const vwd_rect& view, bool moving) {
    constexpr int least = 64;
    const int x = least + (moving ? (view.x1 - view.x0) / 2 : 0);
    const int y = least + (moving ? (view.y1 - view.y0) / 2 : 0);
    return {view.x0 - x, view.y0 - y, view.x1 + x, view.y1 + y};
}

// The part of a picture to be drawn: all of it, unless it is larger than the reach; nothing when it
// lies outside. The reach becomes that of the picture.
inline vwd_rect vwd_part_within(const vwd_rect& picture, vwd_rect& reach) {
    const auto pixels = [](const vwd_rect& r) { return int64_t{r.x1 - r.x0} * (r.y1 - r.y0); };
    const vwd_rect part = vwd_common(picture, reach);
    if (part.empty() || (part != picture && pixels(picture) > pixels(reach)))
        return part;
    reach = vwd_everywhere;
    return picture;
}
