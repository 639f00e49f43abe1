#include "platform/windows/scroll_bar.h"

#include <algorithm>

#include "platform/draw/stroke.h"
#include "platform/windows/input.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

// Places along the bar, from its start.
struct Layout {
    int length = 0;
    int arrow = 0; // The length of each.
    int thumb = 0;
    int thumb_length = 0; // 0 when there is nothing to scroll.

    int track() const { return length - 2 * arrow; }
    int room() const { return track() - thumb_length; }
};

constexpr int shortest_thumb = 12;

Layout Arrange(const Rect& rect, int bar, const ScrollInfo& info) {
    Layout layout;
    layout.length = bar == SB_VERT ? rect.height() : rect.width();
    layout.arrow = std::min(system_metrics.scroll_height, layout.length / 2);
    const int64_t range = int64_t{info.maximum} - info.minimum + 1;
    const int64_t steps = range - std::max(info.page, 1);
    if (steps <= 0 || layout.track() < shortest_thumb)
        return layout;
    const int64_t wanted =
        info.page > 0 ? layout.track() * int64_t{info.page} / range : system_metrics.scroll_height;
    layout.thumb_length = static_cast<int>(
        std::clamp<int64_t>(wanted, shortest_thumb, std::max(layout.track(), shortest_thumb)));
    layout.thumb = layout.arrow + static_cast<int>((int64_t{info.position} - info.minimum) *
                                                   layout.room() / steps);
    return layout;
}

Rect Part(const Rect& rect, int bar, int from, int to) {
    return bar == SB_VERT ? Rect{rect.left, rect.top + from, rect.right, rect.top + to}
                          : Rect{rect.left + from, rect.top, rect.left + to, rect.bottom};
}

void DrawArrow(DeviceContext& context, const Rect& rect, int bar, int direction) {
    const Colour colour = GetSysColor(COLOR_GRAYTEXT);
    const double tip = 1.5 * direction;
    if (bar == SB_VERT)
        DrawStroke(context, rect, {{-3, -tip}, {0, tip}, {3, -tip}}, colour);
    else
        DrawStroke(context, rect, {{-tip, -3}, {tip, 0}, {-tip, 3}}, colour);
}

// What a press at a place along the bar does; SB_THUMBTRACK for the thumb.
uint32_t CodeAt(const Layout& layout, int place) {
    if (place < layout.arrow)
        return SB_LINEUP;
    if (place >= layout.length - layout.arrow)
        return SB_LINEDOWN;
    if (layout.thumb_length == 0)
        return SB_ENDSCROLL;
    if (place < layout.thumb)
        return SB_PAGEUP;
    return place < layout.thumb + layout.thumb_length ? SB_THUMBTRACK : SB_PAGEDOWN;
}

void SendScroll(WindowHandle window, int bar, uint32_t code, int position = 0) {
    SendMessage(window, bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL,
                static_cast<WParam>(MakeLong(static_cast<int>(code), position)));
}

constexpr uintptr_t repeat_timer = 0xFFF0;
constexpr int first_repeat = 250;
constexpr int next_repeats = 50;

} // namespace

void DrawScrollBar(DeviceContext& context, const Rect& rect, int bar, const ScrollInfo& info,
                   bool enabled) {
    const Layout layout = Arrange(rect, bar, info);
    context.FillRect(rect, GetSysColor(COLOR_SCROLLBAR));
    if (!enabled)
        return;
    DrawArrow(context, Part(rect, bar, 0, layout.arrow), bar, -1);
    DrawArrow(context, Part(rect, bar, layout.length - layout.arrow, layout.length), bar, 1);
    if (layout.thumb_length == 0)
        return;
    const Rect thumb = Part(rect, bar, layout.thumb, layout.thumb + layout.thumb_length);
    context.SelectPen({.kind = Pen::none});
    context.SelectBrush(CreateSolidBrush(GetSysColor(COLOR_GRAYTEXT)));
    context.RoundRect(Inflate(thumb, bar == SB_VERT ? -6 : -1, bar == SB_VERT ? -1 : -6), 4, 4);
}

void FollowScrollBar(WindowHandle window, int bar, const Rect& rect, Point on_screen) {
    if (!IsScrollBarEnabled(window, bar))
        return;
    const auto place_of = [&](Point point) {
        const Point inside = point - GetWindowRect(window).corner() - rect.corner();
        return bar == SB_VERT ? inside.y : inside.x;
    };
    const ScrollInfo start = GetScrollInfo(window, bar);
    const Layout layout = Arrange(rect, bar, start);
    const int pressed = place_of(on_screen);
    const uint32_t code = CodeAt(layout, pressed);
    int position = start.position;
    SetCapture(window);
    if (code != SB_THUMBTRACK && code != SB_ENDSCROLL) {
        SendScroll(window, bar, code);
        SetTimer(window, repeat_timer, first_repeat);
    }
    for (Message message; GetCapture() == window && GetInnerMessage(message);) {
        if (message.message == WM_LBUTTONUP) {
            ReleaseCapture();
        } else if (message.message == WM_MOUSEMOVE && code == SB_THUMBTRACK) {
            const int64_t steps =
                int64_t{start.maximum} - start.minimum + 1 - std::max(start.page, 1);
            const int64_t moved =
                (place_of(message.point) - pressed) * steps / std::max(layout.room(), 1);
            position = static_cast<int>(
                std::clamp<int64_t>(start.position + moved, start.minimum, start.minimum + steps));
            SetTrackPosition(window, bar, position);
            SendScroll(window, bar, SB_THUMBTRACK, position);
        } else if (message.message == WM_TIMER && message.wparam == repeat_timer &&
                   message.window == window) {
            SetTimer(window, repeat_timer, next_repeats);
            const Layout now = Arrange(rect, bar, GetScrollInfo(window, bar));
            if (CodeAt(now, place_of(GetCursorPos())) == code)
                SendScroll(window, bar, code);
        } else if (message.message != WM_MOUSEMOVE) {
            DispatchMessage(message);
        }
    }
    KillTimer(window, repeat_timer);
    if (code == SB_THUMBTRACK)
        SendScroll(window, bar, SB_THUMBPOSITION, position);
    SendScroll(window, bar, SB_ENDSCROLL);
}

} // namespace platform
