#include "albumist/toolkit/statics/node_static.h"

using namespace platform;

namespace {

enum NodeStaticSlot { shown_node_slot, node_frame_slot };

// How far what reaches from `from` to `to` must move to lie between `start` and `end`.
int ShiftInto(int start, int end, int from, int to, VQK_Align alignment) {
    if (alignment == VQK_Align::centre)
        return (start + end - from - to) / 2;
    return alignment == VQK_Align::start ? start - from : end - to;
}

} // namespace

void VQK_NodeStatic::Init(VQK_Root& root, const VQK_FrameIds* frame_ids, const VQK_SizeHint& hint) {
    Attach(root, true);
    SetSizeHint(hint);
    if (!frame_ids)
        return;
    GetContent().SetChild(node_frame_slot, frame_skin_.emplace(GetDisplay(), *frame_ids).GetNode());
    frame_skin_->SetState(VQK_NORMAL);
}

void VQK_NodeStatic::SetContent(VWDX_Node node, const Rect& bounds, VQK_Align horizontal,
                                VQK_Align vertical) {
    if (!IsAttached())
        return;
    shown_.Detach();
    shown_ = std::move(node);
    GetContent().SetChild(shown_node_slot, shown_);
    horizontal_ = horizontal;
    vertical_ = vertical;
    SetContentBounds(bounds);
}

void VQK_NodeStatic::SetContentBounds(const Rect& bounds) {
    bounds_ = bounds;
    PlaceContent();
    Redraw();
}

void VQK_NodeStatic::Relayout() {
    SetRect(RectInParent());
    if (frame_skin_)
        frame_skin_->Place(RectInParent());
    PlaceContent();
}

void VQK_NodeStatic::PlaceContent() {
    if (!shown_ || !IsJoined())
        return;
    const Rect rect = RectInParent();
    shown_.MoveTo({ShiftInto(rect.left, rect.right, bounds_.left, bounds_.right, horizontal_),
                   ShiftInto(rect.top, rect.bottom, bounds_.top, bounds_.bottom, vertical_)});
}
