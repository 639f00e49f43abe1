// The geometry of items, their drags and their handles. Nothing here knows a window or the album.
//
// An item is the unit square under a matrix, in page units.
#pragma once

#include <span>

#include "albumist/foundation/geometry.h"

// The smallest rectangle, turned like the photo, around it and all that is attached to it.
UT_Matrix AV_PhotoFrame(const UT_Matrix& photo, std::span<const UT_Matrix> attached);

// ---- Drags, as transforms in page units

UT_Matrix AV_MoveMatrix(platform::Point pixels, double view_scale);

struct AV_SizeLimits {
    double widest = 0; // Of its upright bounds.
    double tallest = 0;
    double shortest_side = 0; // One that is smaller already does not shrink.
};

double AV_DragFactor(UT_Point centre, UT_Point start, UT_Point now);
UT_Matrix AV_ScaleMatrix(const UT_Matrix& item, UT_Point centre, double factor,
                         const AV_SizeLimits& limits);

double AV_DragAngle(UT_Point centre, UT_Point start, UT_Point now);
// An item that would not fit any more shrinks as it turns.
UT_Matrix AV_RotateMatrix(const UT_Matrix& item, UT_Point centre, double angle,
                          const AV_SizeLimits& limits);

bool AV_IsInvertible(const UT_Matrix& matrix);
bool AV_ScalesUniformly(const UT_Matrix& matrix);
bool AV_KeepsShape(const UT_Matrix& matrix); // It only moves, turns and scales.

// ---- Handles

enum class AV_Handle {
    bottom_edge,
    right_edge,
    corner,
    switch_to_scaling,
    switch_to_rotating,
    count
};
constexpr auto AV_handle_count = static_cast<int>(AV_Handle::count);
enum class AV_HandleMode { all, rotation_only, none };
using AV_HandleSizes = std::array<platform::Size, AV_handle_count>;

// Pixels from the item's upper left corner, along its top edge and down its left one.
struct AV_HandleFrame {
    UT_Matrix to_scene;
    platform::Size size;
};
AV_HandleFrame AV_FrameOfHandles(const UT_Matrix& item, const UT_Matrix& view_matrix);

// The upper left corner of a handle's picture in that frame.
platform::Point AV_HandlePosition(AV_Handle handle, platform::Size item,
                                  const AV_HandleSizes& sizes);
// Whether it would be in the way of a hand that aims at a point of the frame.
bool AV_IsInTheWay(AV_Handle handle, platform::Size item, const AV_HandleSizes& sizes,
                   platform::Point aim);
// An item is taken by its middle, so none of its handles may lie there.
bool AV_CoversMiddle(AV_Handle handle, platform::Size item, const AV_HandleSizes& sizes);
// It then has no handle on its right edge.
bool AV_IsNarrow(platform::Size item, const AV_HandleSizes& sizes);

// The handles show while the mouse is within `margin` of the item, and fade in one more pixel.
platform::Rect AV_FadeRect(platform::Size item, int margin);
int GetFadeAlpha(UT_Point mouse, platform::Size item, int margin);
