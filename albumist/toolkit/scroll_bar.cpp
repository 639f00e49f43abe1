#include "albumist/toolkit/scroll_bar.h"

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

VQK_ScrollBar::VQK_ScrollBar(const VWDX_Display& display, const VQK_ScrollBarIds& ids,
                             VQK_Axis axis)
    : axis_(axis), pictures_{{{display, ids.line_back, false},
                              {display, ids.line_forward, false},
                              {display, ids.track, false},
                              {display, ids.track, false}}},
      thumb_(display, ids.thumb), group_(VWDX_Node::Group(display)) {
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
    if (std::exchange(hovered_, part) != part)
        ShowStates();
}

void VQK_ScrollBar::Press(WindowHandle window, VQK_ScrollPart part) {
    Release();
    hovered_ = pressed_ = part;
    if (part != VQK_THUMB && part != VQK_NO_PART) {
        ticks_ = 0;
        timer_window_ = window;
        SetTimer(window, repeat_timer, repeat_period);
    }
    ShowStates();
}

void VQK_ScrollBar::Release() {
    if (timer_window_)
        KillTimer(std::exchange(timer_window_, 0), repeat_timer);
    hovered_ = pressed_ = VQK_NO_PART;
    ShowStates();
}

bool VQK_ScrollBar::Repeats(VQK_ScrollPart under_cursor) {
    return timer_window_ && ++ticks_ > ticks_before_repeat && under_cursor == pressed_;
}

void VQK_ScrollBar::ShowStates() {
    for (const VQK_ScrollPart part : scroll_parts) {
        VQK_State state = resting_;
        if (state == VQK_NORMAL && part == pressed_ && (part == hovered_ || part == VQK_THUMB))
            state = VQK_PRESSED;
        else if (state == VQK_NORMAL && part == hovered_ && pressed_ == VQK_NO_PART)
            state = VQK_HOVER;
        if (part == VQK_THUMB)
            thumb_.SetState(state);
        else
            pictures_[IndexOfPart(part)].SetState(state);
    }
}
