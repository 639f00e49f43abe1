#include "albumist/toolkit/scene/container.h"

#include "albumist/toolkit/scene/root.h"

using namespace platform;

void VQK_Container::Build(VQK_Root& root) {
    Attach(root, false);
    children_group_ = VWDX_Node::Group(GetDisplay());
}

void VQK_Container::BuildEmbedded(VQK_Root& root, const VQK_FrameIds* frame_ids) {
    Build(root);
    GetContent().SetChild(0, children_group_);
    embedded_frame_.reset();
    if (frame_ids) {
        embedded_frame_.emplace(GetDisplay(), *frame_ids);
        embedded_frame_->SetState(VQK_NORMAL);
        GetContent().SetChild(1, embedded_frame_->GetNode());
    }
}

void VQK_Container::AddChild(VQK_Control& control) {
    children_group_.AppendChild(control.GetNode());
}

void VQK_Container::Relayout() {
    const Rect place = RectInParent();
    const Rect own = MakeRect({}, place.size());
    GetNode().MoveTo(place.corner());
    SetRect(own);
    if (embedded_frame_)
        embedded_frame_->Place(own);
    GetRoot().UpdateOutputArea(); // Windows in it that paint themselves have moved along.
}
