// One animation as numbers: an item comes from somewhere to its place, or fades in, or both. It
// starts and ends gently.
#pragma once

#include <cstdint>
#include <optional>

#include "albumist/foundation/geometry.h"

constexpr uint64_t ANIM_duration = 750; // Milliseconds.

// What an animation does not change is left out.
struct ANIM_Pose {
    std::optional<UT_Matrix> drag_transform;
    std::optional<int> opacity;
};

struct ANIM_ItemBase {
    double scale = 0; // Pixels to a page unit; 0 when the item does not move.
    UT_Matrix start_matrix = {};
    int start_opacity = 255;

    static constexpr ANIM_ItemBase Appear(double scale) {
        return {.scale = scale, .start_matrix = {1, 0, 0, 1, -60, 5}, .start_opacity = 80};
    }
    static constexpr ANIM_ItemBase AppearPage() { return {.start_opacity = 0}; }

    // The translation always lies on whole pixels, so that a picture is shifted and not resampled.
    ANIM_Pose Step(uint64_t elapsed) const;
};

// A unit square on a page, and the corner of that page's cell in the scene.
struct ANIM_Place {
    UT_Matrix unit_square;
    platform::Point page_corner;
};
// The drag transform that shows an item in its new place just where it was seen in its old one.
UT_Matrix ANIM_GlideStart(const ANIM_Place& from, const UT_Matrix& shown_with, const ANIM_Place& to,
                          double scale);
