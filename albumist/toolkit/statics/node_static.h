// A static that shows whatever node it is given, aligned by the node's bounds, over an optional
// frame.
#pragma once

#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/scene/child_window.h"
#include "platform/classes/control_objects.h"

class VQK_NodeStatic : public VQK_ChildWindow<platform::CStatic> {
public:
    // Before the window is subclassed.
    void Init(VQK_Root& root, const VQK_FrameIds* frame_ids = nullptr,
              const VQK_SizeHint& hint = {});

    // Takes the node, or none, in place of the one before, and sets its transform. The bounds are
    // in the node's own coordinates.
    void SetContent(VWDX_Node node, const platform::Rect& bounds,
                    VQK_Align horizontal = VQK_Align::centre,
                    VQK_Align vertical = VQK_Align::centre);
    // For the node that it has.
    void SetContentBounds(const platform::Rect& bounds);
    VWDX_Node& GetContentNode() { return shown_; }

protected:
    static constexpr int picture_inset = 3; // Pictures keep clear of the frame.

    void PreSubclassWindow() override { Join(window()); }
    void Relayout() override;

private:
    void PlaceContent();

    VWDX_Node shown_;
    platform::Rect bounds_;
    VQK_Align horizontal_ = VQK_Align::centre;
    VQK_Align vertical_ = VQK_Align::centre;
    std::optional<VQK_FrameSkin> frame_skin_;
};
