#include "platform/windows/frame.h"

#include "platform/windows/input.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/painting.h"
#include "platform/windows/scroll_bar.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

constexpr int caption_buttons[] = {HTCLOSE, HTMAXBUTTON, HTMINBUTTON, HTHELP};

// How wide the border is on each side.
int BorderOf(uint32_t style, uint32_t extended_style) {
    const bool sizable = style & WS_THICKFRAME && !(style & WS_CHILD);
    if (sizable)
        return system_metrics.frame;
    if ((style & WS_CAPTION) == WS_CAPTION || extended_style & WS_EX_DLGMODALFRAME)
        return system_metrics.frame - 1;
    const uint32_t edges = WS_EX_CLIENTEDGE | WS_EX_STATICEDGE;
    return style & (WS_BORDER | WS_DLGFRAME) || extended_style & edges ? system_metrics.border : 0;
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
    // The buttons stand at the right, the one to close at the end.
    Rect Button(int hit_code) const {
        if (!HasCaption(style) || !(style & WS_SYSMENU))
            return {};
        int place = 0;
        if (hit_code == HTMAXBUTTON && style & WS_MAXIMIZEBOX)
            place = 1;
        else if (hit_code == HTMINBUTTON && style & WS_MINIMIZEBOX)
            place = style & WS_MAXIMIZEBOX ? 2 : 1;
        else if (hit_code == HTHELP && extended_style & WS_EX_CONTEXTHELP &&
                 !(style & (WS_MINIMIZEBOX | WS_MAXIMIZEBOX)))
            place = 1;
        else if (hit_code != HTCLOSE)
            return {};
        const Rect caption = Caption();
        const int right = caption.right - place * system_metrics.caption_width;
        return {right - system_metrics.caption_width, caption.top, right, caption.bottom};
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

void DrawSign(DeviceContext& context, const Rect& button, int hit_code, bool restore) {
    const int x = button.left + (button.width() - 9) / 2;
    const int y = button.top + (button.height() - 9) / 2;
    const BrushHandle ink = CreateSolidBrush(context.text_colour());
    if (hit_code == HTHELP) {
        context.SetTransparent(true);
        context.SelectFont(GetCaptionFont());
        context.DrawText("?", button, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    } else if (hit_code == HTMINBUTTON) {
        context.FillRect({x, y + 7, x + 9, y + 8}, ink);
    } else if (hit_code == HTMAXBUTTON) {
        context.FrameRect(restore ? Rect{x, y + 2, x + 7, y + 9} : Rect{x, y, x + 9, y + 9}, ink);
        if (restore) {
            context.FillRect({x + 2, y, x + 9, y + 1}, ink);
            context.FillRect({x + 8, y, x + 9, y + 7}, ink);
        }
    } else {
        context.SelectPen({Pen::solid, 1, context.text_colour()});
        const Point falling[] = {{x, y}, {x + 8, y + 8}};
        const Point rising[] = {{x, y + 8}, {x + 8, y}};
        context.Polyline(falling);
        context.Polyline(rising);
    }
}

void DrawCaption(DeviceContext& context, WindowHandle window, const Frame& frame, int pressed) {
    const bool active = GetActiveWindow() == window;
    const Rect caption = frame.Caption();
    context.FillRect(caption, GetSysColor(active ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION));
    context.SetTextColor(GetSysColor(active ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT));
    int right = caption.right;
    for (const int hit_code : caption_buttons) {
        const Rect button = frame.Button(hit_code);
        if (button.empty())
            continue;
        if (hit_code == pressed)
            context.FillRect(button, GetSysColor(COLOR_BTNSHADOW));
        DrawSign(context, button, hit_code, frame.style & WS_MAXIMIZE);
        right = std::min(right, button.left);
    }
    context.SetTransparent(true);
    context.SelectFont(GetCaptionFont());
    context.DrawText(GetWindowText(window),
                     {caption.left + 6, caption.top, right - 4, caption.bottom},
                     DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

void PaintFrameParts(WindowHandle window, int pressed) {
    const Frame frame(window);
    const WindowContext context = GetWindowDC(window);
    if (!context)
        return;
    const Rect client = GetClientRect(window);
    const Point offset = ClientToScreen(window, Point()) - GetWindowRect(window).corner();
    context->ExcludeClipRect(Move(client, offset));
    context->FillRect(frame.rect, GetSysColor(COLOR_BTNFACE));
    if (frame.border > 0)
        context->FrameRect(frame.rect, CreateSolidBrush(GetSysColor(COLOR_WINDOWFRAME)));
    if (HasCaption(frame.style))
        DrawCaption(*context, window, frame, pressed);
    for (const int bar : {SB_HORZ, SB_VERT})
        if (const Rect rect = frame.ScrollBar(bar); !rect.empty())
            DrawScrollBar(*context, rect, bar, GetScrollInfo(window, bar),
                          IsScrollBarEnabled(window, bar));
}

// Follows a pressed caption button; true when it is released on itself.
bool FollowButton(WindowHandle window, int hit_code) {
    const auto is_over = [&](Point point) {
        return Frame(window).Button(hit_code).Contains(point - GetWindowRect(window).corner());
    };
    SetCapture(window);
    PaintFrameParts(window, hit_code);
    bool over = true;
    Message message;
    while (GetCapture() == window) {
        if (!GetMessage(message)) {
            PostQuitMessage(static_cast<int>(message.wparam));
            return false;
        }
        if (message.message == WM_LBUTTONUP) {
            over = is_over(message.point);
            ReleaseCapture();
            PaintFrameParts(window, 0);
            return over;
        }
        if (message.message != WM_MOUSEMOVE) {
            DispatchMessage(message);
        } else if (is_over(message.point) != over) {
            over = !over;
            PaintFrameParts(window, over ? hit_code : 0);
        }
    }
    PaintFrameParts(window, 0);
    return false;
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
    for (const int hit_code : caption_buttons)
        if (frame.Button(hit_code).Contains(point))
            return hit_code;
    if (frame.Caption().Contains(point))
        return HTCAPTION;
    if (frame.ScrollBar(SB_VERT).Contains(point))
        return HTVSCROLL;
    return frame.ScrollBar(SB_HORZ).Contains(point) ? HTHSCROLL : HTBORDER;
}

void PaintDefaultFrame(WindowHandle window) {
    PaintFrameParts(window, 0);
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
