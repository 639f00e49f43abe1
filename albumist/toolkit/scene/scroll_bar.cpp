#include "albumist/toolkit/scene/scroll_bar.h"

#include "platform/windows/input.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/system.h"

using namespace platform;

namespace {

constexpr uint32_t repeat_period = 70;
constexpr int ticks_before_repeat = 2;

// From the front to the back.
constexpr VQK_ScrollPart scroll_parts[] = {VQK_LINE_BACK, VQK_LINE_FORWARD, VQK_THUMB,
                                           VQK_PAGE_BACK, VQK_PAGE_FORWARD};

size_t IndexOfPart(VQK_ScrollPart part) {
    return static_cast<size_t>(part - VQK_LINE_BACK);
}

} // namespace

VQK_ScrollBar::VQK_ScrollBar(VQK_Control& control, VQK_Scrolled& scrolled,
                             const VQK_ScrollBarIds& ids, VQK_Axis axis)
    : control_(control), scrolled_(scrolled),
      axis_(axis), pictures_{{{control.GetDisplay(), ids.line_back, false},
                              {control.GetDisplay(), ids.line_forward, false},
                              {control.GetDisplay(), ids.track, false},
                              {control.GetDisplay(), ids.track, false}}},
      thumb_(control.GetDisplay(), ids.thumb), group_(VWDX_Node::Group(control.GetDisplay())) {
    for (const VQK_ScrollPart part : scroll_parts)
        group_.AppendChild(part == VQK_THUMB ? thumb_.GetNode()
                                             : pictures_[IndexOfPart(part)].GetNode());
    ShowStates();
}

void VQK_ScrollBar::Place(const Rect& bar, int thumb_offset, int thumb_length) {
    const bool vertical = axis_ == VQK_Axis::vertical;
    const auto between = [&](int from, int to) {
        return vertical ? Rect{bar.left, from, bar.right, to} : Rect{from, bar.top, to, bar.bottom};
    };
    const int arrow = vertical ? system_metrics.scroll_height : system_metrics.scroll_width;
    const int start = (vertical ? bar.top : bar.left) + arrow;
    const int end = (vertical ? bar.bottom : bar.right) - arrow;
    const int thumb = start + thumb_offset;
    const int middle = std::min(thumb + thumb_length / 2, end);
    pictures_[IndexOfPart(VQK_LINE_BACK)].Place(between(start - arrow, start));
    pictures_[IndexOfPart(VQK_LINE_FORWARD)].Place(between(end, end + arrow));
    pictures_[IndexOfPart(VQK_PAGE_BACK)].Place(between(start, middle));
    pictures_[IndexOfPart(VQK_PAGE_FORWARD)].Place(between(middle, end));
    thumb_.Place(between(thumb, thumb + thumb_length));
}

const Rect& VQK_ScrollBar::GetPartRect(VQK_ScrollPart part) const {
    return part == VQK_THUMB ? thumb_.GetRect() : pictures_.at(IndexOfPart(part)).GetRect();
}

VQK_ScrollPart VQK_ScrollBar::HitPart(Point point) const {
    if (resting_ == VQK_NORMAL)
        for (const VQK_ScrollPart part : scroll_parts)
            if (GetPartRect(part).Contains(point))
                return part;
    return VQK_NO_PART;
}

void VQK_ScrollBar::SetRestingState(VQK_State state) {
    if (std::exchange(resting_, state) != state)
        ShowStates();
}

void VQK_ScrollBar::Hover(VQK_ScrollPart part) {
    if (std::exchange(hovered_, part) == part)
        return;
    ShowStates();
    control_.Redraw();
}

void VQK_ScrollBar::Press(WindowHandle window, Point point) {
    const VQK_ScrollPart part = HitPart(point);
    if (part == VQK_NO_PART)
        return;
    const VQK_RedrawLock lock(control_);
    Release();
    has_captured_ = GetCapture() != window;
    if (has_captured_)
        SetCapture(window);
    window_ = window;
    hovered_ = held_ = part;
    press_point_ = point;
    press_position_ = scrolled_.GetBarPosition(axis_);
    ShowStates();
    control_.Redraw();
    if (part == VQK_THUMB)
        return;
    ticks_ = 0;
    SetTimer(window, repeat_timer, repeat_period);
    scrolled_.StepBar(axis_, part);
}

void VQK_ScrollBar::Move(Point point) {
    if (held_ != VQK_THUMB)
        return Hover(HitPart(point));
    const Point moved = point - press_point_;
    scrolled_.DragBar(axis_, press_position_, axis_ == VQK_Axis::vertical ? moved.y : moved.x);
}

void VQK_ScrollBar::Leave() {
    if (!IsHeld())
        Hover(VQK_NO_PART);
}

void VQK_ScrollBar::Release() {
    if (!IsHeld())
        return;
    const WindowHandle window = std::exchange(window_, 0);
    hovered_ = held_ = VQK_NO_PART;
    KillTimer(window, repeat_timer);
    if (std::exchange(has_captured_, false) && GetCapture() == window)
        ReleaseCapture();
    ShowStates();
    control_.Redraw();
}

void VQK_ScrollBar::Repeat(Point cursor) {
    if (IsHeld() && held_ != VQK_THUMB && ++ticks_ > ticks_before_repeat &&
        HitPart(cursor) == held_)
        scrolled_.StepBar(axis_, held_);
}

void VQK_ScrollBar::ShowStates() {
    for (const VQK_ScrollPart part : scroll_parts) {
        VQK_State state = resting_;
        if (state == VQK_NORMAL && part == held_ && (part == hovered_ || part == VQK_THUMB))
            state = VQK_PRESSED;
        else if (state == VQK_NORMAL && part == hovered_ && held_ == VQK_NO_PART)
            state = VQK_HOVER;
        if (part == VQK_THUMB)
            thumb_.SetState(state);
        else
            pictures_[IndexOfPart(part)].SetState(state);
    }
}
