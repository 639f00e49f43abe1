// A skinned window that other skinned windows lie in. Their nodes count from its outer corner, so
// they move with it for nothing.
#pragma once

#include <optional>

#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/scene/control.h"
#include "platform/classes/window_object.h"

class VQK_Container : public VQK_Control {
public:
    // Attaches it and makes the group of the children, which the caller puts into the content.
    void Build(VQK_Root& root);
    // The same for a window in another: the children in slot 0, over an optional frame in slot 1.
    void BuildEmbedded(VQK_Root& root, const VQK_FrameIds* frame_ids);

    VWDX_Node& GetChildrenGroup() { return children_group_; }
    void AddChild(VQK_Control& control); // Behind those that are there.

protected:
    void Relayout() override;
    void TellTexts(platform::Accessible&) override {} // Its children do.

private:
    VWDX_Node children_group_;
    std::optional<VQK_FrameSkin> embedded_frame_;
};

// The nearest window around a child window that is a T; null without one.
template <class T>
T* VQK_FindAround(platform::WindowHandle window) {
    while (platform::GetWindowStyle(window) & platform::WS_CHILD) {
        window = platform::GetParent(window);
        if (T* found = dynamic_cast<T*>(platform::CWnd::FromHandle(window)))
            return found;
    }
    return nullptr;
}
