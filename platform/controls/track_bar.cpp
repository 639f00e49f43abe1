#include "platform/controls/track_bar.h"

#include <cmath>

#include "platform/controls/control.h"
#include "platform/controls/theme.h"

namespace platform {
namespace {

constexpr int thumb_length = 11; // Along the channel,
constexpr int thumb_width = 21;  // and across.
constexpr int channel_width = 4;
constexpr int track_margin = 8; // From the end of the channel to the edge.

Rect Transpose(const Rect& r) {
    return {r.top, r.left, r.bottom, r.right};
}

class TrackBar : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    // All geometry is that of a lying slider; an upright one changes x and y at its edges.
    Rect Lying(const Rect& rect) const { return Has(TBS_VERT) ? Transpose(rect) : rect; }
    Rect Channel() const;
    Rect Thumb() const;
    int PlaceOf(int position) const;
    int PositionsIn(int distance) const;
    int Along(Point point) const { return Has(TBS_VERT) ? point.y : point.x; }

    void SetRange(int minimum, int maximum, bool redraw);
    bool MoveTo(int64_t position);
    void Tell(uint32_t code) const;
    void Step(uint32_t code);
    void Press(Point point);
    void Drag(Point point);
    void Released() override;
    bool PressKey(uint32_t key);
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void FocusChanged(bool) override { Redraw(); }
    void Repeat() override { Step(pressed_); }
    void PaintTicks(DeviceContext& context) const;

    int minimum_ = 0;
    int maximum_ = 100;
    int position_ = 0;
    int line_ = 1;
    int page_ = 0; // 0: a fifth of the range.
    uint32_t pressed_ = SB_ENDSCROLL;
    int grabbed_at_ = 0;       // The mouse, when it took the thumb,
    int grabbed_position_ = 0; // and the slider.
    bool hot_ = false;
};

LResult TrackBar::Handle(uint32_t message, WParam wparam, LParam lparam) {
    const int number = static_cast<int>(lparam);
    switch (message) {
    case TBM_GETPOS:
        return position_;
    case TBM_SETPOS:
        if (MoveTo(number) && wparam)
            Redraw();
        return 0;
    case TBM_SETRANGEMIN:
        SetRange(number, std::max(number, maximum_), wparam != 0);
        return 0;
    case TBM_SETRANGEMAX:
        SetRange(std::min(number, minimum_), number, wparam != 0);
        return 0;
    case TBM_GETPAGESIZE:
        return page_ > 0 ? page_ : std::max((maximum_ - minimum_) / 5, 1);
    case TBM_SETPAGESIZE:
        return std::exchange(page_, number);
    case TBM_SETLINESIZE:
        return std::exchange(line_, std::max(number, 1));
    case TBM_GETTHUMBRECT:
        *FromLParam<Rect>(lparam) = Lying(Thumb());
        return 0;
    case TBM_GETCHANNELRECT:
        *FromLParam<Rect>(lparam) = Channel();
        return 0;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        Press(PointOf(lparam));
        return 0;
    case WM_MOUSEMOVE:
        Drag(PointOf(lparam));
        return 0;
    case WM_MOUSELEAVE:
        hot_ = false;
        Redraw();
        return 0;
    case WM_KEYDOWN:
        if (PressKey(static_cast<uint32_t>(wparam)))
            return 0;
        break;
    case WM_KEYUP:
        if (wparam >= VK_PRIOR && wparam <= VK_DOWN)
            Tell(SB_ENDSCROLL);
        break;
    case WM_SIZE:
        Redraw();
        return 0;
    default:
        break;
    }
    return Control::Handle(message, wparam, lparam);
}

Rect TrackBar::Channel() const {
    const Rect all = Lying(client());
    // Ticks need room on their side.
    const int middle = all.height() / 2 - (Has(TBS_NOTICKS) || Has(TBS_BOTH) ? 0 : 3);
    return {track_margin, middle - channel_width / 2,
            std::max(all.right - track_margin, track_margin + 1),
            middle - channel_width / 2 + channel_width};
}

int TrackBar::PlaceOf(int position) const {
    const Rect channel = Channel();
    const int64_t range = std::max<int64_t>(int64_t{maximum_} - minimum_, 1);
    return channel.left +
           static_cast<int>((int64_t{position} - minimum_) * (channel.width() - 1) / range);
}

int TrackBar::PositionsIn(int distance) const {
    const double length = std::max(Channel().width() - 1, 1);
    return static_cast<int>(std::lround(distance * (double(maximum_) - minimum_) / length));
}

Rect TrackBar::Thumb() const {
    const Rect channel = Channel();
    const int left = PlaceOf(position_) - thumb_length / 2;
    const int width = std::min(thumb_width, Lying(client()).height());
    const int top = (channel.top + channel.bottom) / 2 - width / 2;
    return {left, top, left + thumb_length, top + width};
}

void TrackBar::SetRange(int minimum, int maximum, bool redraw) {
    minimum_ = minimum;
    maximum_ = std::max(minimum, maximum);
    MoveTo(position_);
    if (redraw)
        Redraw();
}

bool TrackBar::MoveTo(int64_t position) {
    const int old = position_;
    position_ = static_cast<int>(std::clamp<int64_t>(position, minimum_, maximum_));
    return position_ != old;
}

void TrackBar::Tell(uint32_t code) const {
    const bool with_position = code == SB_THUMBTRACK || code == SB_THUMBPOSITION;
    SendMessage(
        parent(), Has(TBS_VERT) ? WM_VSCROLL : WM_HSCROLL,
        static_cast<WParam>(MakeLong(static_cast<int>(code), with_position ? position_ : 0)),
        static_cast<LParam>(window()));
}

void TrackBar::Step(uint32_t code) {
    const int page = static_cast<int>(SendMessage(window(), TBM_GETPAGESIZE));
    const Rect thumb = Thumb();
    const int mouse = Along(ScreenToClient(window(), GetCursorPos()));
    if (pressed_ == SB_PAGEUP && mouse >= thumb.left)
        return; // The thumb has reached the mouse.
    if (pressed_ == SB_PAGEDOWN && mouse < thumb.right)
        return;
    const int64_t by = code == SB_LINEUP     ? -line_
                       : code == SB_LINEDOWN ? line_
                       : code == SB_PAGEUP   ? -page
                                             : page;
    if (MoveTo(position_ + by))
        Redraw();
    Tell(code);
}

void TrackBar::Press(Point point) {
    SetFocus(window());
    const Rect thumb = Thumb();
    const bool on_thumb = Lying(thumb).Contains(point);
    HoldMouse(!on_thumb);
    if (on_thumb) {
        pressed_ = SB_THUMBTRACK;
        grabbed_at_ = Along(point);
        grabbed_position_ = position_;
        Redraw();
        return;
    }
    pressed_ = Along(point) < thumb.left ? SB_PAGEUP : SB_PAGEDOWN;
    Step(pressed_);
}

void TrackBar::Drag(Point point) {
    if (pressed_ == SB_THUMBTRACK) {
        // Several positions can share a pixel. Back where it was taken, the thumb has its own
        // again.
        if (!MoveTo(int64_t{grabbed_position_} + PositionsIn(Along(point) - grabbed_at_)))
            return;
        Redraw();
        Tell(SB_THUMBTRACK);
    } else if (!hot_) {
        hot_ = true;
        TrackMouseEvent(window(), TME_LEAVE);
        Redraw();
    }
}

void TrackBar::Released() {
    const uint32_t pressed = std::exchange(pressed_, SB_ENDSCROLL);
    Redraw();
    if (pressed == SB_THUMBTRACK)
        Tell(SB_THUMBPOSITION);
    Tell(SB_ENDSCROLL);
    Notify(NM_RELEASEDCAPTURE);
}

bool TrackBar::PressKey(uint32_t key) {
    switch (key) {
    case VK_LEFT:
    case VK_UP:
        Step(SB_LINEUP);
        return true;
    case VK_RIGHT:
    case VK_DOWN:
        Step(SB_LINEDOWN);
        return true;
    case VK_PRIOR:
        Step(SB_PAGEUP);
        return true;
    case VK_NEXT:
        Step(SB_PAGEDOWN);
        return true;
    case VK_HOME:
    case VK_END:
        if (MoveTo(key == VK_HOME ? minimum_ : maximum_))
            Redraw();
        Tell(key == VK_HOME ? SB_TOP : SB_BOTTOM);
        return true;
    default:
        return false;
    }
}

void TrackBar::PaintTicks(DeviceContext& context) const {
    const Rect thumb = Thumb();
    for (const int position : {minimum_, maximum_}) {
        const int x = PlaceOf(position);
        context.FillRect(Lying({x, thumb.bottom + 1, x + 1, thumb.bottom + 5}), GetTheme().line);
        if (Has(TBS_BOTH))
            context.FillRect(Lying({x, thumb.top - 5, x + 1, thumb.top - 1}), GetTheme().line);
    }
}

void TrackBar::Describe(Accessible& object) {
    object.role = AccessibleRole::slider;
    object.range = {minimum_, maximum_, position_};
}

void TrackBar::Paint(DeviceContext& context) {
    const Theme& theme = GetTheme();
    context.FillRect(client(), AskColours(WM_CTLCOLORSTATIC, context));
    if (!Has(TBS_NOTICKS))
        PaintTicks(context);
    const Rect channel = Channel();
    const Rect thumb = Thumb();
    context.SelectPen({.kind = Pen::none});
    context.SelectBrush(CreateSolidBrush(theme.line));
    context.RoundRect(Lying(channel), channel_width, channel_width);
    if (IsEnabled()) {
        context.SelectBrush(CreateSolidBrush(theme.accent));
        context.RoundRect(Lying({channel.left, channel.top, thumb.left + 2, channel.bottom}),
                          channel_width, channel_width);
    }
    const Look look = !IsEnabled()               ? Look::disabled
                      : pressed_ != SB_ENDSCROLL ? Look::pressed
                      : hot_                     ? Look::hot
                                                 : Look::normal;
    DrawButtonBox(context, Lying(thumb), look, HasFocus());
}

} // namespace

void RegisterTrackBar() {
    RegisterControl<TrackBar>("msctls_trackbar32");
}

} // namespace platform
