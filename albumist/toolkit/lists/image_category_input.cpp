// How an image category list answers the mouse.

#include "albumist/toolkit/lists/image_category_list.h"
#include "albumist/toolkit/scene/wheel.h"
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

void VQK_ImageCategoryList::OnMouseMove(uint32_t, Point point) {
    BeforeDraw();
    VQK_ScrollBar& bar = pane_->bar();
    if (pressed_)
        bar.Leave();
    else
        bar.Move(FromClient(point));
    hovered_ = bar.IsHeld() ? VQK_CategoryEntry() : EntryAt(point);
    TrackMouseEvent(window(), TME_LEAVE);
    Update();
}

void VQK_ImageCategoryList::OnMouseLeave() {
    hovered_ = {};
    pane_->bar().Leave();
    Update();
}

void VQK_ImageCategoryList::OnLButtonDown(uint32_t, Point point) {
    SetFocus(window());
    SetCapture(window());
    hovered_ = pressed_ = EntryAt(point);
    pane_->bar().Press(window(), FromClient(point));
    Update();
}

void VQK_ImageCategoryList::OnLButtonUp(uint32_t keys, Point point) {
    const VQK_CategoryEntry clicked = EntryAt(point) == pressed_ ? pressed_ : VQK_CategoryEntry();
    if (GetCapture() == window())
        ReleaseCapture();
    const bool chooses = clicked.item || (clicked && clicked.category->is_choice);
    if (clicked.item)
        selection_ = clicked;
    else if (chooses)
        SelectItem({clicked.category, clicked.category->items.front().get()});
    else if (clicked)
        ToggleCategory(clicked.category);
    OnMouseMove(keys, point);
    if (chooses)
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
        StepBar(VQK_Axis::vertical, turn > 0 ? VQK_PAGE_BACK : VQK_PAGE_FORWARD);
    OnMouseMove(keys, ScreenToClient(window(), on_screen));
    return true;
}

void VQK_ImageCategoryList::OnTimer(uintptr_t id) {
    BeforeDraw();
    if (id == VQK_ScrollBar::repeat_timer)
        pane_->bar().Repeat(ScreenToParent(GetCursorPos()));
}

void VQK_ImageCategoryList::StepBar(VQK_Axis, VQK_ScrollPart part) {
    const int line = categories_.header_height();
    const int steps[] = {-line, line, -visible_height(), visible_height()};
    ScrollBy(steps[part - VQK_LINE_BACK]);
    Update();
}

void VQK_ImageCategoryList::DragBar(VQK_Axis, int start, int distance) {
    const int room = pane_->track_length() - ThumbLength();
    if (room <= 0)
        return;
    const int64_t moved = int64_t{ScrollRange()} * std::clamp(distance, -room, room) / room;
    ScrollBy(start + static_cast<int>(moved) - offset_);
    Update();
}
