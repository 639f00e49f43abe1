#include "platform/windows/frame.h"

#include "platform/windows/caption.h"
#include "platform/windows/input.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/painting.h"
#include "platform/windows/scroll_bar.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

// Twice the radius of the corners.
constexpr int window_corner = 16;
constexpr int field_corner = 12;
constexpr std::string_view caption_mouse_property = "caption mouse";

// How wide the border is on each side.
int BorderOf(uint32_t style, uint32_t extended_style) {
    const bool sizable = style & WS_THICKFRAME && !(style & WS_CHILD);
    if (sizable)
        return system_metrics.frame;
    if ((style & WS_CAPTION) == WS_CAPTION || extended_style & WS_EX_DLGMODALFRAME)
        return system_metrics.frame - 1;
    if (extended_style & WS_EX_CLIENTEDGE) // Its round corners keep clear of the client area.
        return 2 * system_metrics.border;
    return style & (WS_BORDER | WS_DLGFRAME) || extended_style & WS_EX_STATICEDGE
               ? system_metrics.border
               : 0;
}

bool HasCaption(uint32_t style) {
    return (style & WS_CAPTION) == WS_CAPTION;
}

struct Frame {
    explicit Frame(WindowHandle window)
        : style(GetWindowStyle(window)), extended_style(GetWindowExStyle(window)),
          rect(MakeRect({}, GetWindowRect(window).size())),
          border(BorderOf(style, extended_style)) {}

    uint32_t style;
    uint32_t extended_style;
    Rect rect; // From the window's corner, like all others.
    int border;

    Rect Caption() const {
        return {border, border, rect.right - border,
                border + (HasCaption(style) ? system_metrics.caption_height : 0)};
    }
    Rect ScrollBar(int bar) const {
        const Rect inside = InsideFrame(rect, style, extended_style);
        if (bar == SB_VERT && style & WS_VSCROLL)
            return {inside.right, inside.top, inside.right + system_metrics.scroll_width,
                    inside.bottom};
        if (bar == SB_HORZ && style & WS_HSCROLL)
            return {inside.left, inside.bottom, inside.right,
                    inside.bottom + system_metrics.scroll_height};
        return {};
    }
};

int EdgeHit(const Frame& frame, Point p) {
    constexpr int corner = 18; // How far along an edge its corner can be taken.
    const bool left = p.x < frame.border;
    const bool right = p.x >= frame.rect.right - frame.border;
    const bool top = p.y < frame.border;
    const bool bottom = p.y >= frame.rect.bottom - frame.border;
    if (!left && !right && !top && !bottom)
        return HTNOWHERE;
    if (!(frame.style & WS_THICKFRAME) || frame.style & WS_CHILD)
        return HTBORDER;
    const bool near_left = p.x < corner;
    const bool near_right = p.x >= frame.rect.right - corner;
    const bool near_top = p.y < corner;
    const bool near_bottom = p.y >= frame.rect.bottom - corner;
    if ((top && near_left) || (left && near_top))
        return HTTOPLEFT;
    if ((top && near_right) || (right && near_top))
        return HTTOPRIGHT;
    if ((bottom && near_left) || (left && near_bottom))
        return HTBOTTOMLEFT;
    if ((bottom && near_right) || (right && near_bottom))
        return HTBOTTOMRIGHT;
    return left ? HTLEFT : right ? HTRIGHT : top ? HTTOP : HTBOTTOM;
}

bool IsRoundWindow(uint32_t style) {
    return HasCaption(style) && !(style & (WS_CHILD | WS_MAXIMIZE));
}

void DrawFrameBorder(DeviceContext& context, const Frame& frame) {
    const Colour face = GetSysColor(COLOR_BTNFACE);
    const Colour line = GetSysColor(COLOR_WINDOWFRAME);
    const bool is_field = frame.style & WS_CHILD && frame.extended_style & WS_EX_CLIENTEDGE;
    const bool is_round = IsRoundWindow(frame.style);
    // The shape of a round window has steps, and what they leave outside the curve is the line's.
    context.FillRect(frame.rect, is_round ? line : face);
    if (is_field || is_round) {
        const int corner = is_field ? field_corner : window_corner;
        context.SelectPen({Pen::solid, 1, line});
        context.SelectBrush(CreateSolidBrush(is_field ? GetSysColor(COLOR_WINDOW) : face));
        context.RoundRect(frame.rect, corner, corner);
    } else if (frame.border > 0) {
        context.FrameRect(frame.rect, CreateSolidBrush(line));
    }
}

void PaintFrameParts(WindowHandle window) {
    const Frame frame(window);
    const WindowContext context = GetWindowDC(window);
    if (!context)
        return;
    const Rect client = GetClientRect(window);
    const Point offset = ClientToScreen(window, Point()) - GetWindowRect(window).corner();
    context->ExcludeClipRect(Move(client, offset));
    DrawFrameBorder(*context, frame);
    if (HasCaption(frame.style))
        DrawCaption(*context, window, frame.Caption(),
                    GetPropAs<CaptionMouse>(window, caption_mouse_property));
    for (const int bar : {SB_HORZ, SB_VERT})
        if (const Rect rect = frame.ScrollBar(bar); !rect.empty())
            DrawScrollBar(*context, rect, bar, GetScrollInfo(window, bar),
                          IsScrollBarEnabled(window, bar));
}

void ShowCaptionMouse(WindowHandle window, CaptionMouse mouse) {
    if (GetPropAs<CaptionMouse>(window, caption_mouse_property) == mouse)
        return;
    SetProp(window, caption_mouse_property, mouse);
    PaintFrameParts(window);
}

// Follows a pressed caption button; true when it is released on itself.
bool FollowButton(WindowHandle window, int hit_code) {
    const auto is_over = [&](Point point) {
        return CaptionButtonRect(window, Frame(window).Caption(), hit_code)
            .Contains(point - GetWindowRect(window).corner());
    };
    const CaptionMouse held = {hit_code, true};
    SetCapture(window);
    ShowCaptionMouse(window, held);
    bool clicked = false;
    for (Message message; GetCapture() == window && GetInnerMessage(message);) {
        if (message.message == WM_LBUTTONUP) {
            clicked = is_over(message.point);
            ReleaseCapture();
        } else if (message.message == WM_MOUSEMOVE) {
            ShowCaptionMouse(window, is_over(message.point) ? held : CaptionMouse());
        } else {
            DispatchMessage(message);
        }
    }
    ShowCaptionMouse(window, {});
    return clicked;
}

} // namespace

Rect InsideFrame(const Rect& window, uint32_t style, uint32_t extended_style) {
    const int border = BorderOf(style, extended_style);
    Rect inside = Inflate(window, -border, -border);
    if (HasCaption(style))
        inside.top += system_metrics.caption_height;
    if (style & WS_VSCROLL)
        inside.right -= system_metrics.scroll_width;
    if (style & WS_HSCROLL)
        inside.bottom -= system_metrics.scroll_height;
    inside.right = std::max(inside.right, inside.left);
    inside.bottom = std::max(inside.bottom, inside.top);
    return inside;
}

Rect AdjustWindowRectEx(const Rect& client, uint32_t style, bool menu, uint32_t extended_style) {
    // Scroll bars stand inside the frame and do not count.
    const uint32_t frame = style & ~(WS_VSCROLL | WS_HSCROLL);
    constexpr Rect probe = {0, 0, 1000, 1000};
    const Rect inside = InsideFrame(probe, frame, extended_style);
    return {client.left - inside.left,
            client.top - inside.top - (menu ? system_metrics.menu_height : 0),
            client.right + probe.right - inside.right,
            client.bottom + probe.bottom - inside.bottom};
}

int FrameHitTest(WindowHandle window, Point on_screen) {
    const Rect rect = GetWindowRect(window);
    if (!rect.Contains(on_screen))
        return HTNOWHERE;
    if (GetClientRect(window).Contains(ScreenToClient(window, on_screen)))
        return HTCLIENT;
    const Frame frame(window);
    const Point point = on_screen - rect.corner();
    if (const int edge = EdgeHit(frame, point); edge != HTNOWHERE)
        return edge;
    if (frame.Caption().Contains(point))
        return CaptionHitTest(window, frame.Caption(), point);
    if (frame.ScrollBar(SB_VERT).Contains(point))
        return HTVSCROLL;
    return frame.ScrollBar(SB_HORZ).Contains(point) ? HTHSCROLL : HTBORDER;
}

void PaintDefaultFrame(WindowHandle window) {
    PaintFrameParts(window);
}

void ShapeFrame(WindowHandle window, Size size) {
    const uint32_t style = GetWindowStyle(window);
    if (!HasCaption(style) || style & WS_CHILD)
        return;
    const Region shape =
        CreateRoundRectRgn(0, 0, size.width + 1, size.height + 1, window_corner, window_corner);
    SetWindowRgn(window, IsRoundWindow(style) ? &shape : nullptr, false);
}

void HoverFramePart(WindowHandle window, int hit_code) {
    if (!HasCaption(GetWindowStyle(window)) || GetCapture() == window)
        return;
    const bool on_button = !CaptionButtonRect(window, Frame(window).Caption(), hit_code).empty();
    if (on_button)
        TrackMouseEvent(window, TME_LEAVE | TME_NONCLIENT);
    ShowCaptionMouse(window, on_button ? CaptionMouse{hit_code} : CaptionMouse());
}

void InvalidateFrame(WindowHandle window) {
    const Region nothing_inside;
    RedrawWindow(window, nullptr, &nothing_inside, RDW_INVALIDATE | RDW_FRAME | RDW_NOCHILDREN);
}

void PressFramePart(WindowHandle window, int hit_code, Point on_screen) {
    const LParam point = MakeLong(on_screen);
    switch (hit_code) {
    case HTCAPTION:
        SendMessage(window, WM_SYSCOMMAND, SC_MOVE + HTCAPTION, point);
        break;
    case HTMINBUTTON:
        if (FollowButton(window, hit_code))
            SendMessage(window, WM_SYSCOMMAND, SC_MINIMIZE, point);
        break;
    case HTMAXBUTTON:
        if (FollowButton(window, hit_code))
            SendMessage(window, WM_SYSCOMMAND, IsZoomed(window) ? SC_RESTORE : SC_MAXIMIZE, point);
        break;
    case HTCLOSE:
        if (FollowButton(window, hit_code))
            SendMessage(window, WM_SYSCOMMAND, SC_CLOSE, point);
        break;
    case HTHELP:
        if (FollowButton(window, hit_code))
            SendMessage(window, WM_SYSCOMMAND, SC_CONTEXTHELP, point);
        break;
    case HTVSCROLL:
    case HTHSCROLL: {
        const int bar = hit_code == HTVSCROLL ? SB_VERT : SB_HORZ;
        FollowScrollBar(window, bar, Frame(window).ScrollBar(bar), on_screen);
        break;
    }
    default:
        if (hit_code >= HTLEFT && hit_code <= HTBOTTOMRIGHT)
            SendMessage(window, WM_SYSCOMMAND,
                        SC_SIZE + static_cast<WParam>(hit_code - HTLEFT) + WMSZ_LEFT, point);
    }
}

} // namespace platform
