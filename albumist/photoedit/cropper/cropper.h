// A photo under a crop frame: the frame's line, its four corner handles, the round handle that
// turns it, and a shade over what is cut away. The handles fade in as the mouse comes near.
//
// It has no window. Its owner puts root() into a scene, hands on the mouse, redraws after each call
// and keeps the rectangles that come back:
//
//     button down:  if (!cropper.BeginHandleDrag(point)) turned = cropper.SwapOrientation(point);
//     mouse move:   cropper.IsDragging() ? cropper.DragTo(point) : cropper.UpdateHoverAlpha(point);
//     button up:    if (cropper.IsDragging()) changed = cropper.EndDrag(point);
//
// Points are window pixels; rectangles are in the photo's space (crop_frame.h).
#pragma once

#include <array>
#include <vector>

#include "albumist/photoedit/cropper/crop_frame.h"
#include "albumist/screen/bridge/node.h"
#include "albumist/screen/bridge/picture.h"
#include "platform/windows/window.h"

platform::CursorShape CursorOfHandle(std::optional<CropHandle> handle);

class AB_PhotoCropper {
public:
    using Point = platform::Point;

    explicit AB_PhotoCropper(const VWDX_Display& display);
    VWDX_Node& root() { return groups_.back(); }

    void SetShadeNode(const platform::Rect& client); // The background.
    // The placement maps the picture's real pixels to the window. Empty pixels show nothing.
    void SetPhoto(const VWDX_Pixels& pixels);
    void PlacePhoto(const vwd_matrix& placement) { photo_.SetTransform(placement); }
    // A coarser picture below the photo, for where the photo's own pixels do not reach yet.
    void SetStandIn(const VWDX_Pixels& pixels);
    void PlaceStandIn(const vwd_matrix& placement) { stand_in_.SetTransform(placement); }
    void ApplyViewMatrix(const vwd_matrix& view); // From the photo's space to the window.

    // Without a rectangle nothing is shaded and nothing can be grabbed.
    void SetCrop(const CropRules& rules, const std::optional<UT_Rect>& crop);
    bool IsCropShown() const { return shown_; }
    const CropRules& rules() const { return rules_; }
    bool IsInDrawableRange() const;

    void UpdateHoverAlpha(Point point);
    bool IsOnMoveHandle(Point point) const;
    std::optional<CropHandle> HandleUnder(Point point) const; // During a drag, the dragged one.
    // The turned frame when the point is on the round handle. It is the owner's to set.
    std::optional<UT_Rect> SwapOrientation(Point point) const;

    bool BeginHandleDrag(Point point); // False beside the frame.
    void BeginNewFrame(Point point);
    bool IsDragging() const { return drag_.has_value(); }
    void DragTo(Point point);
    std::optional<UT_Rect> EndDrag(Point point); // None after a mere click, which changes nothing.
    void CancelDrag();

private:
    static constexpr size_t corner_count = 4; // Clockwise from the top left; then the round one.

    UT_Rect OnScreen(const UT_Rect& rect) const;
    UT_Point InPhoto(UT_Point point) const;
    std::optional<size_t> PictureAt(Point point) const;
    void BeginDrag(const UT_Rect& frame, CropHandle handle, Point point);
    void RebuildNodes();
    void PlaceHandlesOnRect(const UT_Rect& on_screen);
    void ChooseMoveHandlePicture();

    CropRules rules_;
    UT_Rect crop_;
    bool shown_ = false;
    vwd_matrix view_;
    std::optional<CropDrag> drag_;
    Point pressed_at_;
    UT_Point grab_offset_; // From the mouse to the corner that it holds.
    bool drag_started_ = false;

    struct Handle {
        VWDX_Node node;
        platform::Size size;
        UT_Point centre;
        bool visible = false;

        void Place(UT_Point at, bool shown);
    };
    std::array<Handle, corner_count + 1> handles_;
    VWDX_Node outline_, hover_, shade_, crop_area_, photo_, stand_in_, paper_, background_, client_;
    std::vector<VWDX_Node> groups_; // The root is the last.
};
