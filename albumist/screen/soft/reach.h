// How far pictures reach. They are whole wherever somebody looks, and need not go on much further:
// a photo that is shown a hundred times larger than the window would fill all memory.
#pragma once

#include <algorithm>
#include <cstdint>

#include "albumist/screen/bounds.h"

// The places in a run have 16 bits. No picture is larger than this, so wherever it touches an
// output all of it has places.
constexpr int vwd_largest_picture = 16000;

inline bool vwd_fits_runs(const vwd_rect& box) {
    return int64_t{box.x1} - box.x0 <= vwd_largest_picture &&
           int64_t{box.y1} - box.y0 <= vwd_largest_picture;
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

// What has been drawn is kept while it is this near, so that going to and fro draws nothing again.
inline vwd_rect vwd_kept_for(const vwd_rect& view) {
    const vwd_rect near = vwd_reach_for(view, false);
    const int x = (view.x1 - view.x0) / 4;
    const int y = (view.y1 - view.y0) / 4;
    return {near.x0 - x, near.y0 - y, near.x1 + x, near.y1 + y};
}

// The part of a picture to be drawn: all of it, unless it is larger than the reach; nothing when it
// lies outside. The reach becomes that of the picture.
inline vwd_rect vwd_part_within(const vwd_rect& picture, vwd_rect& reach) {
    const vwd_rect part = vwd_common(picture, reach);
    if (part.empty() || (part != picture && (vwd_pixel_count(picture) > vwd_pixel_count(reach) ||
                                             !vwd_fits_runs(picture))))
        return part;
    reach = vwd_everywhere;
    return picture;
}
