#include "albumist/toolkit/lists/list_pane.h"

#include "platform/windows/windows.h"

using namespace platform;

VQK_ListPane::VQK_ListPane(VQK_Control& control, VQK_Scrolled& scrolled,
                           const VQK_FrameIds& frame_ids, const VQK_ScrollBarIds& bar_ids,
                           int margin)
    : control_(control), margin_(margin), frame_(control.GetDisplay(), frame_ids),
      bar_(control, scrolled, bar_ids), items_(VWDX_Node::Group(control.GetDisplay())),
      clip_(VWDX_Node::Rectangle(control.GetDisplay())),
      clipped_items_(VWDX_Node::Group(control.GetDisplay(), VWD_GROUP_IN, {items_, clip_})) {
    control.GetContent().AppendChild(clipped_items_);
    control.GetContent().AppendChild(bar_.GetNode());
    control.GetContent().AppendChild(frame_.GetNode());
    frame_.SetState(VQK_NORMAL);
}

void VQK_ListPane::Place(const Rect& rect, bool with_bar) {
    Rect area = Inflate(rect, -margin_, -margin_);
    area.right = std::max(area.right - (with_bar ? system_metrics.scroll_width : 0), area.left);
    area.bottom = std::max(area.bottom, area.top);
    if (rect == frame_.GetRect() && area == area_)
        return;
    area_ = area;
    control_.SetRect(rect);
    frame_.Place(rect);
    clip_.Cover(MakeRect({}, area.size()));
    clipped_items_.MoveTo(area.corner());
}

// A disabled bar is blank, and would be a white strip on the grey of a disabled frame.
void VQK_ListPane::SetEnabled(bool enabled) {
    frame_.SetState(enabled ? VQK_NORMAL : VQK_DISABLED);
    bar_.GetNode().Show(enabled);
}

Rect VQK_ListPane::bar_rect() const {
    return {area_.right, area_.top, area_.right + system_metrics.scroll_width, area_.bottom};
}

int VQK_ListPane::track_length() const {
    return std::max(area_.height() - 2 * system_metrics.scroll_height, 0);
}

void VQK_ListPane::LayOutLater() {
    if (!std::exchange(outdated_, true))
        control_.RedrawSoon();
}

void VQK_TellParent(WindowHandle list, int notice) {
    SendMessage(GetParent(list), WM_COMMAND,
                static_cast<WParam>(MakeLong(static_cast<int>(GetDlgCtrlID(list)), notice)),
                static_cast<LParam>(list));
}
