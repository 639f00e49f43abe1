// The geometry of a crop frame, without any window. It lives in the photo's own space, where y
// grows upwards: the edge that is at the top on the screen is ymax.
#pragma once

#include <optional>

#include "albumist/foundation/geometry.h"

enum class CropHandle {
    top_left,
    top,
    top_right,
    right,
    bottom_right,
    bottom,
    bottom_left,
    left,
    inside,
    count
};

struct CropRules {
    UT_Rect limits;       // The frame never leaves them.
    double aspect = 0;    // Width by height; 0 leaves the shape free.
    bool may_turn = true; // Between landscape and portrait.
};

// One drag of a handle. A handle that is dragged across the opposite one changes its name.
class CropDrag {
public:
    CropDrag(const CropRules& rules, const UT_Rect& frame, CropHandle handle, UT_Point start);

    void DragTo(UT_Point point);
    // The frame at the end; one without width or height gets that of a pixel.
    UT_Rect Finish(double pixel) const;

    const UT_Rect& frame() const { return frame_; }
    CropHandle handle() const { return handle_; }
    double aspect() const { return rules_.aspect; }

private:
    UT_Point SizeAt(UT_Point point);

    CropRules rules_;
    UT_Rect first_frame_;
    UT_Rect frame_;
    CropHandle handle_;
    UT_Point start_;
    UT_Point anchor_; // What stays in its place.
};

// Turned a quarter about its centre, and fitted into the limits.
UT_Rect TurnedFrame(const UT_Rect& frame, const CropRules& rules);

// These two count in window pixels, so ymin is the top.
std::optional<CropHandle> HandleAt(const UT_Rect& frame, UT_Point point);
int HoverAlpha(const UT_Rect& frame, UT_Point point); // How well the handles show, 0 to 255.
