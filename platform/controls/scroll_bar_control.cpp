#include "platform/controls/scroll_bar_control.h"

#include <algorithm>

#include "platform/controls/control.h"
#include "platform/windows/scroll_bar.h"

namespace platform {
namespace {

constexpr int shortest_thumb = 12; // As the layer draws it.

class ScrollBarWindow : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    // Places along the bar.
    struct Track {
        int arrow = 0;
        int length = 0; // Without the arrows.
        int thumb = 0;  // From the bar's start.
        int thumb_length = 0;
    };

    int bar() const { return Has(SBS_VERT) ? SB_VERT : SB_HORZ; }
    int Along(Point point) const { return Has(SBS_VERT) ? point.y : point.x; }
    int64_t Steps() const {
        return int64_t{info_.maximum} - info_.minimum + 1 - std::max(info_.page, 1);
    }
    Track GetTrack() const;
    uint32_t CodeAt(int place) const;
    int SetInfo(const ScrollInfo& info, bool redraw);
    void Tell(uint32_t code, int position = 0) const;
    void Press(Point point);
    void DragThumb(Point point);
    void Released() override;
    void Paint(DeviceContext& context) override;
    void Repeat() override;

    ScrollInfo info_ = {.maximum = 100};
    uint32_t pressed_ = SB_ENDSCROLL; // The code that the held part sends.
    int grabbed_at_ = 0;
    int grabbed_position_ = 0;
};

LResult ScrollBarWindow::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case SBM_SETPOS: {
        const int old = info_.position;
        SetInfo({.mask = SIF_POS, .position = static_cast<int>(wparam)}, lparam != 0);
        return old;
    }
    case SBM_GETPOS:
        return info_.position;
    case SBM_SETSCROLLINFO:
        return SetInfo(*FromLParam<const ScrollInfo>(lparam), wparam != 0);
    case SBM_GETSCROLLINFO:
        *FromLParam<ScrollInfo>(lparam) = info_;
        return 1;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        Press(PointOf(lparam));
        return 0;
    case WM_MOUSEMOVE:
        if (pressed_ == SB_THUMBTRACK)
            DragThumb(PointOf(lparam));
        return 0;
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

void ScrollBarWindow::Repeat() {
    if (CodeAt(Along(ScreenToClient(window(), GetCursorPos()))) == pressed_)
        Tell(pressed_);
}

int ScrollBarWindow::SetInfo(const ScrollInfo& info, bool redraw) {
    if (info.mask & SIF_RANGE) {
        info_.minimum = info.minimum;
        info_.maximum = std::max(info.minimum, info.maximum);
    }
    if (info.mask & SIF_PAGE)
        info_.page = std::max(info.page, 0);
    if (info.mask & SIF_POS)
        info_.position = info.position;
    const int64_t last = info_.minimum + std::max<int64_t>(Steps(), 0);
    info_.position = static_cast<int>(std::clamp<int64_t>(info_.position, info_.minimum, last));
    info_.track_position = info_.position;
    if (redraw)
        Redraw();
    return info_.position;
}

ScrollBarWindow::Track ScrollBarWindow::GetTrack() const {
    Track track;
    const int length = Has(SBS_VERT) ? client().height() : client().width();
    track.arrow = std::min(system_metrics.scroll_height, length / 2);
    track.length = length - 2 * track.arrow;
    if (Steps() <= 0 || track.length < shortest_thumb)
        return track;
    const int64_t range = int64_t{info_.maximum} - info_.minimum + 1;
    const int64_t wanted =
        info_.page > 0 ? track.length * int64_t{info_.page} / range : system_metrics.scroll_height;
    track.thumb_length =
        static_cast<int>(std::clamp<int64_t>(wanted, shortest_thumb, track.length));
    track.thumb = track.arrow + static_cast<int>((int64_t{info_.position} - info_.minimum) *
                                                 (track.length - track.thumb_length) / Steps());
    return track;
}

uint32_t ScrollBarWindow::CodeAt(int place) const {
    const Track track = GetTrack();
    if (place < track.arrow)
        return SB_LINEUP;
    if (place >= track.arrow + track.length)
        return SB_LINEDOWN;
    if (track.thumb_length == 0)
        return SB_ENDSCROLL;
    if (place < track.thumb)
        return SB_PAGEUP;
    return place < track.thumb + track.thumb_length ? SB_THUMBTRACK : SB_PAGEDOWN;
}

void ScrollBarWindow::Tell(uint32_t code, int position) const {
    SendMessage(parent(), Has(SBS_VERT) ? WM_VSCROLL : WM_HSCROLL,
                static_cast<WParam>(MakeLong(static_cast<int>(code), position)),
                static_cast<LParam>(window()));
}

void ScrollBarWindow::Press(Point point) {
    pressed_ = CodeAt(Along(point));
    if (pressed_ == SB_ENDSCROLL)
        return;
    HoldMouse(pressed_ != SB_THUMBTRACK);
    grabbed_at_ = Along(point);
    grabbed_position_ = info_.position;
    if (pressed_ != SB_THUMBTRACK)
        Tell(pressed_);
}

void ScrollBarWindow::DragThumb(Point point) {
    const Track track = GetTrack();
    const int room = std::max(track.length - track.thumb_length, 1);
    const int64_t moved = (Along(point) - grabbed_at_) * Steps() / room;
    info_.track_position = static_cast<int>(std::clamp<int64_t>(
        grabbed_position_ + moved, info_.minimum, info_.minimum + std::max<int64_t>(Steps(), 0)));
    Tell(SB_THUMBTRACK, info_.track_position);
}

void ScrollBarWindow::Released() {
    const uint32_t pressed = std::exchange(pressed_, SB_ENDSCROLL);
    if (pressed == SB_THUMBTRACK)
        Tell(SB_THUMBPOSITION, info_.track_position);
    Tell(SB_ENDSCROLL);
}

void ScrollBarWindow::Paint(DeviceContext& context) {
    DrawScrollBar(context, client(), bar(), info_, IsEnabled() && Steps() > 0);
}

} // namespace

void RegisterScrollBar() {
    RegisterControl<ScrollBarWindow>("ScrollBar");
}

} // namespace platform
