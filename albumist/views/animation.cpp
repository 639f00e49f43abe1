#include "albumist/views/animation.h"

#include <cmath>

#include "albumist/views/item_geometry.h"

ANIM_Pose ANIM_ItemBase::Step(uint64_t elapsed) const {
    const double left = 1 - double(std::min(elapsed, ANIM_duration)) / ANIM_duration;
    const double weight = 3 * left * left - 2 * left * left * left;
    const auto between = [&](double start, double end) { return end + weight * (start - end); };
    const auto on_pixels = [&](double start) {
        return std::floor(between(start, 0) * scale) / scale;
    };

    ANIM_Pose pose;
    if (const UT_Matrix& m = start_matrix; scale != 0)
        pose.drag_transform = {between(m.a, 1), between(m.b, 0), between(m.c, 0),
                               between(m.d, 1), on_pixels(m.tx), on_pixels(m.ty)};
    if (start_opacity != 255)
        pose.opacity = static_cast<int>(between(start_opacity, 255));
    return pose;
}

UT_Matrix ANIM_GlideStart(const ANIM_Place& from, const UT_Matrix& shown_with, const ANIM_Place& to,
                          double scale) {
    return to.unit_square.Inverse()
        .Multiply(from.unit_square)
        .Multiply(shown_with)
        .Multiply(AV_MoveMatrix(from.page_corner - to.page_corner, scale));
}
