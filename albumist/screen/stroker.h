// Turns a line with a width into the outline that is filled to draw it. Nothing uses the work lists
// below: the scan converter (soft/scanner.h) has its own.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "albumist/screen/vwd.h"

struct vwd_float_point {
    float x = 0;
    float y = 0;
    bool operator==(const vwd_float_point&) const = default;
};

// What stands at a corner on one side of the line.
enum vwd_join_shape : uint8_t {
    VWD_CORNER_ROUND = 0,
    VWD_CORNER_MITER = 1,
    VWD_CORNER_BEVEL = 2,
    VWD_CORNER_INNER = 3,   // The side that the line turns to.
    VWD_CORNER_STRAIGHT = 4 // The line hardly turns: nothing.
};
struct vwd_join_record {
    vwd_join_shape left = VWD_CORNER_STRAIGHT;
    vwd_join_shape right = VWD_CORNER_STRAIGHT;
    int16_t left_count = 0; // Points of a round corner.
    int16_t right_count = 0;
};

struct vwd_stroke_shape {
    bool open = true;
    double half_width = 0.5;
    int arc_points = 2; // Steps on a half circle, even.
    int cap = VWD_CAP_BUTT;
};

// The line's points, no two neighbours equal, with one join for each; an open line's ends ignore
// theirs. An open line has one outline, in `left`; a closed one has a ring on each side. The left
// side is the one at (-dy, dx) of a step (dx, dy). Rings end where they began.
void vwd_stroke_outline_build(std::span<const vwd_float_point> line,
                              std::span<const vwd_join_record> joins, const vwd_stroke_shape& shape,
                              std::vector<vwd_float_point>& left,
                              std::vector<vwd_float_point>& right);

// Where an outline crosses a line of samples.
struct vwd_crossing {
    double x = 0;
    int winding = 0;
};

// Two sets of lists that take turns: one is read while the other one is filled. They are kept from
// row to row so that they seldom have to grow.
struct vwd_worklists {
    std::vector<std::vector<vwd_crossing>> current;
    std::vector<std::vector<vwd_crossing>> spare;
};
// Makes sure that `spare` has n lists, and empties them.
void vwd_worklists_reserve(vwd_worklists& work, size_t n);
inline void vwd_worklists_swap(vwd_worklists& work) {
    work.current.swap(work.spare);
}

// What a context keeps between strokes.
struct vwd_stroker {
    std::vector<vwd_float_point> points;
    std::vector<vwd_join_record> joins;
    std::vector<vwd_float_point> left;
    std::vector<vwd_float_point> right;
    vwd_worklists work;
};
