// The handles of an item. They fade in while the mouse is near it: two on its edges to scale it, or
// one on its corner to turn it, and a button that switches between the two. Dragged, that button
// does at once what it would switch to.
#pragma once

#include "albumist/screen/bridge/node.h"
#include "albumist/views/clickable_item.h"
#include "albumist/views/item_geometry.h"

class AV_TransformableItem;

// One handle. It is only hit while it shows.
class AV_ViewControl : public AV_ClickableItem {
public:
    AV_ViewControl(AV_ControlManager& manager, const VWDX_Display& display, AV_Handle type);

    VWDX_Node& node() { return group_; }
    platform::Size size() const { return size_; }

    bool OnLButtonDown(uint32_t keys, Point point) override;
    bool OnLButtonDblClk(uint32_t, Point) override { return true; }
    uint32_t GetHelpContext() const override;
    unsigned GetToolTipId() const override;
    AV_ControlManager* GetControlManager() const override { return &manager_; }
    // Another item is so small that it could hardly be taken beside the handle.
    bool GivesWayTo(const AV_TransformableItem& item) const;

private:
    AV_ControlManager& manager_;
    const AV_Handle type_;
    platform::Size size_;
    VWDX_Node image_;
    VWDX_Node group_;
};

// All five. As an item it is the area in which the mouse makes them show.
class AV_ControlManager : public AV_ClickableItem {
public:
    explicit AV_ControlManager(AV_TransformableItem& item);
    void Retire();

    VWDX_Node& node() { return hit_group_; }
    bool IsShown(AV_Handle handle) const;    // When they are faded in.
    Point GetCentre(AV_Handle handle) const; // In the client area.
    // Whether a handle lies on the middle of an item that is hardly larger.
    bool HidesSmall(const AV_TransformableItem& item, AV_Handle handle) const;
    int alpha() const { return alpha_; }

    void Update(const AV_HandleFrame& frame);
    void SetHandleMode(AV_HandleMode mode);
    void SwitchMode(bool rotating);
    void SetEnabled(bool enabled);
    void FadeTo(int alpha);
    void RestoreIsolated(); // The others come back after one was dragged.
    void OnControlClick(AV_Handle handle, Point mouse);

    bool IsDrawnAt(Point point) const override;
    void OnMouseMove(Point point) override;
    void OnMouseLeave() override { FadeTo(0); }
    AV_Highlight QueryHighlight(AV_DragKind) const override { return AV_Highlight::look_below; }

private:
    void SetFrameMatrix(const UT_Matrix& to_scene);
    void Layout(platform::Size size);
    void MakeHandles(); // When they fade in for the first time.
    void Isolate(AV_Handle handle);
    void ShowHandles();
    int Margin() const;
    platform::Rect PlaceOf(AV_Handle handle) const; // In the frame.
    UT_Point InFrame(Point point) const;
    Point FromFrame(Point point) const;
    bool IsOnHandle(Point point) const;

    AV_TransformableItem& item_;
    std::array<RC_Ptr<AV_ViewControl>, AV_handle_count> handles_;
    AV_HandleSizes sizes_;
    VWDX_Node handles_group_;
    VWDX_Node fade_fill_;
    VWDX_Node faded_group_;
    VWDX_Node hit_area_;
    VWDX_Node hit_group_;

    AV_HandleFrame frame_;
    AV_HandleMode handle_mode_ = AV_HandleMode::all;
    std::optional<AV_Handle> isolated_;
    bool rotating_ = false;
    bool enabled_ = true;
    int alpha_ = 0;
};
