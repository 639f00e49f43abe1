// How an image category list answers the mouse.

#include "albumist/toolkit/image_category_list.h"
#include "albumist/toolkit/wheel.h"
#include "platform/classes/application.h"

using namespace platform;

Point VQK_ImageCategoryList::FromClient(Point point) const {
    return ScreenToParent(ClientToScreen(window(), point));
}

VQK_CategoryEntry VQK_ImageCategoryList::EntryAt(Point in_client) {
    BeforeDraw();
    const Point point = FromClient(in_client);
    if (!pane_->area().Contains(point))
        return {};
    return categories_.At(point - pane_->area().corner() + Point{0, offset_});
}

VQK_ScrollPart VQK_ImageCategoryList::PartAt(Point in_client) {
    BeforeDraw();
    return pane_->bar().HitPart(FromClient(in_client));
}

void VQK_ImageCategoryList::OnMouseMove(uint32_t, Point point) {
    VQK_ScrollBar& bar = pane_->bar();
    if (bar.pressed() == VQK_THUMB)
        DragThumb(point.y);
    bar.Hover(pressed_ ? VQK_NO_PART : PartAt(point));
    hovered_ = bar.pressed() == VQK_NO_PART ? EntryAt(point) : VQK_CategoryEntry();
    TrackMouseEvent(window(), TME_LEAVE);
    Update();
}

void VQK_ImageCategoryList::OnMouseLeave() {
    hovered_ = {};
    pane_->bar().Hover(VQK_NO_PART);
    Update();
}

void VQK_ImageCategoryList::OnLButtonDown(uint32_t, Point point) {
    SetFocus(window());
    SetCapture(window());
    hovered_ = pressed_ = EntryAt(point);
    if (const VQK_ScrollPart part = PartAt(point); part != VQK_NO_PART) {
        pane_->bar().Press(window(), part);
        drag_start_y_ = point.y;
        drag_start_offset_ = offset_;
        Step(part);
    }
    Update();
}

void VQK_ImageCategoryList::OnLButtonUp(uint32_t keys, Point point) {
    const VQK_CategoryEntry clicked = EntryAt(point) == pressed_ ? pressed_ : VQK_CategoryEntry();
    if (GetCapture() == window())
        ReleaseCapture();
    if (clicked.item)
        selection_ = clicked;
    else if (clicked)
        ToggleCategory(clicked.category);
    OnMouseMove(keys, point);
    if (clicked.item)
        VQK_TellParent(window(), VQK_ITEM_CLICKED);
}

void VQK_ImageCategoryList::OnCaptureChanged() {
    pressed_ = {};
    pane_->bar().Release();
    Changed();
}

void VQK_ImageCategoryList::OnRButtonDown(uint32_t, Point point) {
    const VQK_CategoryEntry entry = EntryAt(point);
    if (!entry.item)
        return;
    context_message_.clear();
    context_item_ = entry;
    VQK_TellParent(window(), VQK_ITEM_RIGHT_CLICKED);
    if (!context_message_.empty())
        AfxMessageBox(context_message_);
}

bool VQK_ImageCategoryList::OnMouseWheel(uint32_t keys, int turn, Point on_screen) {
    if (const std::optional<int> lines = VQK_WheelLines(turn))
        ScrollBy(*lines * categories_.header_height());
    else
        Step(turn > 0 ? VQK_PAGE_BACK : VQK_PAGE_FORWARD);
    OnMouseMove(keys, ScreenToClient(window(), on_screen));
    return true;
}

void VQK_ImageCategoryList::OnTimer(uintptr_t id) {
    VQK_ScrollBar& bar = pane_->bar();
    if (id != VQK_ScrollBar::repeat_timer ||
        !bar.Repeats(PartAt(ScreenToClient(window(), GetCursorPos()))))
        return;
    Step(bar.pressed());
    Update();
}

void VQK_ImageCategoryList::Step(VQK_ScrollPart part) {
    const int line = categories_.header_height();
    const int steps[] = {-line, line, -visible_height(), visible_height(), 0};
    ScrollBy(steps[part - VQK_LINE_BACK]);
}

void VQK_ImageCategoryList::DragThumb(int y) {
    const int room = pane_->track_length() - ThumbLength();
    if (room <= 0)
        return;
    const int64_t moved =
        int64_t{ScrollRange()} * std::clamp(y - drag_start_y_, -room, room) / room;
    ScrollBy(drag_start_offset_ + static_cast<int>(moved) - offset_);
}
